/*
 * Turns an uploaded PDF into an order or into a conversation for review. The client prepares an
 * upload, brings the bytes into storage and calls processPdfOrderIntake again while the answer is
 * SCAN_PENDING. The time of arrival and the final result are kept in store.values under the
 * upload's id, which ties these calls together. The same id names the document of the order or the
 * file in the review.
 */
import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import type { ServiceImpl } from "@connectrpc/connect";
import { ConversationIntakeStatus } from "#sdk/gen/communications/v1/chat_service_pb";
import type { OrderIntakeService } from "#sdk/gen/communications/v1/chat_services_pb";
import {
  ConversationKind,
  ConversationSchema,
  ConversationScope,
  ConversationStatus,
} from "#sdk/gen/communications/v1/conversations_pb";
import {
  AttachmentType,
  MessageKind,
  MessageReleaseStatus,
  MessageSchema,
} from "#sdk/gen/communications/v1/messages_pb";
import {
  CreateInternalOrderRequestSchema,
  OrderDocumentAttachmentKind,
  OrderDocumentAttachmentSchema,
} from "#sdk/gen/orders/v1/order_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { dispatchKey, newParticipant } from "../chat/chat-people";
import { postMessage } from "../chat/post-message";
import { createInternalOrder } from "../orders/internal-order";
import { callerIn } from "../rpc/caller-context";
import { invalid, notFound } from "../rpc/refusal";
import { momentOf } from "../series/days";
import { emailAttachmentMethods } from "./email-attachments";
import { readPdfTransport } from "./pdf-lines";

/**
 * 20,971,520 bytes, compared with the size that the client announces.
 */
const MAX_BYTES = 20 * 1_048_576;
/** How long a file is checked before anybody reads it. */
const SCAN_MS = 1_500;
/**
 * A reading holds places, day and time but no vehicle, so orders made here get this type.
 */
const USUAL_VEHICLE = "long-van";

type Reading = ReturnType<typeof readPdfTransport>;

/** Reads transport orders that fleets get as PDFs. Two addresses and a pickup time make an order; else somebody has to look. */
export function orderIntakeMethods(backend: Backend): Partial<ServiceImpl<typeof OrderIntakeService>> {
  const { store, storage, clock, accounts } = backend;
  // The first call for an upload sets this, and it starts the wait of SCAN_MS.
  const arrivalKey = (uploadId: string) => `pdf-intake/${uploadId}`;
  // Set once an upload has led to an order or a review, and not while it is still pending.
  const resultKey = (uploadId: string) => `pdf-intake-result/${uploadId}`;

  /** Nobody can come any more at a time that is over. */
  const isAhead = ({ pickupDate, pickupTime }: Reading) =>
    pickupDate !== "" && momentOf(pickupDate, pickupTime) > clock.now();

  /** The driver needs the paper too. */
  function keepFile({ organizationId }: Caller, uploadId: string): string {
    const { fileName = "", contentType = "" } = storage.describe(uploadId) ?? {};
    const kind = OrderDocumentAttachmentKind.SOURCE_DOCUMENT;
    const attachment = create(OrderDocumentAttachmentSchema, { id: uploadId, fileName, kind, contentType });
    // Runs while the order request is built, so the attachment is stored before
    // createInternalOrder gets its id.
    store.orderAttachments.put(uploadId, attachment, `waiting/${organizationId}`);
    return uploadId;
  }

  /** What no order could be made of, for the dispatch desk to look at. */
  function beginReview({ organizationId, name }: Caller, uploadId: string, reading: Reading): string {
    // Derived from the upload, so the same file leads to the same conversation id.
    const id = `intake-${uploadId}`;
    const now = timestampFromDate(clock.now());
    const { fileName = "" } = storage.describe(uploadId) ?? {};
    const displayName = String(accounts.organization.find((row) => row.id === organizationId)?.name ?? "");
    const desk = newParticipant(backend, id, organizationId, { actorKey: dispatchKey(organizationId), displayName });
    // Addresses A, B and C give pickup A, stops [B] and dropoff C. With A alone there is no
    // dropoff, and with none there is no pickup either.
    const [pickup, ...stops] = reading.places.map(({ address }) => ({ address }));
    const dropoff = stops.pop();
    // A time that is over counts as missing, just like one that wasn't found. One address with
    // yesterday's date therefore gives both names.
    const missing = [...(dropoff ? [] : ["dropoff.address"]), ...(isAhead(reading) ? [] : ["requested_pickup_time"])];
    // Lists go into the attributes as JSON, in the form that emailFiles parses, so the upload can
    // be opened through its key. Without a pickup, the extraction and the missing fields are left
    // out and the reason says that this is no transport order.
    const conversation = create(ConversationSchema, {
      id,
      organizationId,
      kind: ConversationKind.ORDER,
      scope: ConversationScope.EMAIL_ORDER_REVIEW,
      state: ConversationStatus.ACTIVE,
      subject: fileName,
      participants: [desk],
      attributes: {
        "email_intake.reason": pickup ? "incomplete" : "not_transport_order",
        "email_intake.subject": fileName,
        "email_intake.attachments": JSON.stringify([fileName]),
        "email_intake.attachment_keys": JSON.stringify([uploadId]),
        ...(pickup && {
          "email_intake.extraction": JSON.stringify({
            ...{ pickup, stops, dropoff },
            requested_pickup_date: reading.pickupDate,
            requested_pickup_time: reading.pickupTime,
          }),
          "email_intake.missing_fields": JSON.stringify(missing),
        }),
      },
      createdAt: now,
      updatedAt: now,
    });
    store.conversations.put(id, conversation, organizationId);
    const { id: participantId, role, actorKey } = desk;
    // The message is posted as the desk's participant but shows the name of the person who
    // uploaded the file.
    const message = create(MessageSchema, {
      id: `${id}-1`,
      type: MessageKind.ATTACHMENT,
      actor: { participantId, role, actorKey, displayName: name },
      attachments: [
        {
          id: uploadId,
          fileName,
          mimeType: "application/pdf",
          sizeBytes: BigInt(storage.read(uploadId)?.byteLength ?? 0),
          bucketKey: uploadId,
          type: AttachmentType.DOCUMENT,
          moderationState: MessageReleaseStatus.RELEASED,
        },
      ],
    });
    postMessage(backend, conversation, desk, message);
    return id;
  }

  return {
    preparePdfOrderIntakeUpload: ({ organizationId, fileName, sizeBytes, checksumSha256 }, context) => {
      // Called for its check alone; the upload itself is prepared without the caller.
      callerIn(context, organizationId);
      // The size is a bigint and the limit a number, which JavaScript compares by value without
      // conversion. Exactly 20 MiB still passes; zero is refused.
      if (sizeBytes <= 0n || sizeBytes > MAX_BYTES) throw invalid("the file has a size that is not taken");
      const announced = { fileName, contentType: "application/pdf", sizeBytes, checksumSha256 };
      const { uploadId, uploadUrl, headers } = storage.prepareUpload(announced);
      return { uploadId, uploadUrl, headers };
    },

    processPdfOrderIntake: ({ organizationId, uploadId }, context) => {
      const caller = callerIn(context, organizationId);
      const bytes = storage.read(uploadId);
      if (!bytes) throw notFound("upload");
      const done = store.values.get(resultKey(uploadId));
      // Repeating the call after the end returns the first result, so one upload doesn't become
      // two orders.
      if (done) return done as { outcome: ConversationIntakeStatus; orderId?: string; conversationId?: string };

      const now = clock.now();
      // Later calls keep the first arrival; otherwise the wait would start again with each of
      // them.
      const arrivedAt = Number(store.values.get(arrivalKey(uploadId)) ?? now.getTime());
      store.values.set(arrivalKey(uploadId), arrivedAt);
      // The first call is always pending, as its arrival is now. With an arrival at 10,000 ms, a
      // call at 11,499 still waits and one at 11,500 reads the file.
      if (now.getTime() < arrivedAt + SCAN_MS) return { outcome: ConversationIntakeStatus.SCAN_PENDING };

      const reading = readPdfTransport(bytes);
      const [pickup, ...stops] = reading.places;
      const dropoff = stops.pop();
      let result: { outcome: ConversationIntakeStatus; orderId?: string; conversationId?: string };
      // All three are needed: two addresses and a pickup still to come. A complete paper with a
      // past time goes to review.
      if (pickup && dropoff && isAhead(reading)) {
        const request = create(CreateInternalOrderRequestSchema, {
          pickup,
          stops,
          dropoff,
          vehicleTypeId: USUAL_VEHICLE,
          scheduledTime: momentOf(reading.pickupDate, reading.pickupTime).toISOString(),
          documentAttachmentUploadIds: [keepFile(caller, uploadId)],
        });
        const { order } = createInternalOrder(backend, caller, request);
        result = { outcome: ConversationIntakeStatus.ORDER_CREATED, orderId: order.id };
      } else {
        result = {
          outcome: ConversationIntakeStatus.NEEDS_REVIEW,
          conversationId: beginReview(caller, uploadId, reading),
        };
      }
      // Stored last, so if making the order or review throws, no result is kept and the next call
      // tries again.
      store.values.set(resultKey(uploadId), result);
      return result;
    },

    ...emailAttachmentMethods(backend),
  };
}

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
import { CreateInternalOrderRequestSchema } from "#sdk/gen/orders/v1/order_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { dispatchKey, newParticipant } from "../chat/chat-people";
import { postMessage } from "../chat/post-message";
import { createInternalOrder } from "../orders/internal-order";
import { callerIn } from "../rpc/caller-context";
import { invalid, notFound } from "../rpc/refusal";
import { emailAttachmentMethods } from "./email-attachments";
import { pdfPlaces } from "./pdf-lines";

const MAX_BYTES = 20 * 1_048_576;
/** How long a file is checked before anybody reads it. */
const SCAN_MS = 1_500;
const USUAL_VEHICLE = "long-van";
const PICKUP_IN_MS = 24 * 3_600_000;

/** Reads transport orders that fleets get as PDFs. Two addresses in it make an order; with fewer, somebody has to look. */
export function orderIntakeMethods(backend: Backend): Partial<ServiceImpl<typeof OrderIntakeService>> {
  const { store, storage, clock, accounts } = backend;
  const arrivalKey = (uploadId: string) => `pdf-intake/${uploadId}`;
  const resultKey = (uploadId: string) => `pdf-intake-result/${uploadId}`;

  /** What no order could be made of, for the dispatch desk to look at. */
  function beginReview({ organizationId, name }: Caller, uploadId: string, addresses: readonly string[]): string {
    const id = `intake-${uploadId}`;
    const now = timestampFromDate(clock.now());
    const { fileName = "" } = storage.describe(uploadId) ?? {};
    const displayName = String(accounts.organization.find((row) => row.id === organizationId)?.name ?? "");
    const desk = newParticipant(backend, id, organizationId, { actorKey: dispatchKey(organizationId), displayName });
    const [pickup] = addresses;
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
          "email_intake.extraction": JSON.stringify({ pickup: { address: pickup } }),
          "email_intake.missing_fields": JSON.stringify(["dropoff.address"]),
        }),
      },
      createdAt: now,
      updatedAt: now,
    });
    store.conversations.put(id, conversation, organizationId);
    const { id: participantId, role, actorKey } = desk;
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
      callerIn(context, organizationId);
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
      if (done) return done as { outcome: ConversationIntakeStatus; orderId?: string; conversationId?: string };

      const now = clock.now();
      const arrivedAt = Number(store.values.get(arrivalKey(uploadId)) ?? now.getTime());
      store.values.set(arrivalKey(uploadId), arrivedAt);
      if (now.getTime() < arrivedAt + SCAN_MS) return { outcome: ConversationIntakeStatus.SCAN_PENDING };

      const places = pdfPlaces(bytes);
      const [pickup, ...stops] = places;
      const dropoff = stops.pop();
      let result: { outcome: ConversationIntakeStatus; orderId?: string; conversationId?: string };
      if (pickup && dropoff) {
        const request = create(CreateInternalOrderRequestSchema, {
          pickup,
          stops,
          dropoff,
          vehicleTypeId: USUAL_VEHICLE,
          scheduledTime: new Date(now.getTime() + PICKUP_IN_MS).toISOString(),
        });
        const { order } = createInternalOrder(backend, caller, request);
        result = { outcome: ConversationIntakeStatus.ORDER_CREATED, orderId: order.id };
      } else {
        const addresses = places.map(({ address }) => address);
        const conversationId = beginReview(caller, uploadId, addresses);
        result = { outcome: ConversationIntakeStatus.NEEDS_REVIEW, conversationId };
      }
      store.values.set(resultKey(uploadId), result);
      return result;
    },

    ...emailAttachmentMethods(backend),
  };
}

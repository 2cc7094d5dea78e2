/*
 * Collects the proof for each stop of an order, either from a signed-in caller or through an
 * invitation link. Files are announced first and get an upload id; a submission then names these
 * ids, and submit checks them against the policy, completes the checkpoint, signs the consignment
 * notes and saves the record. Both ways share submit and differ in how they find the order and in
 * whom they name as the driver. A checkpoint that has been submitted or waived takes no further
 * proof. The fleet can also set the policy, waive a stop or invite somebody.
 */
import { clone, create } from "@bufbuild/protobuf";
import { timestampDate, timestampFromDate } from "@bufbuild/protobuf/wkt";
import { Code, ConnectError, type ServiceImpl } from "@connectrpc/connect";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { DispatchEventType } from "#sdk/gen/dispatch/v1/dispatch_pb";
import {
  AssignmentKind,
  type Order,
  OrderDocumentAttachmentKind,
  OrderIssueReporter,
  OrderIssueType,
  type OrderService,
  ProofOfDeliveryAgeVerificationSchema,
  type ProofOfDeliveryArtifact,
  ProofOfDeliveryArtifactKind,
  ProofOfDeliveryArtifactSchema,
  ProofOfDeliveryCheckpointKind,
  type ProofOfDeliveryCheckpointRecord,
  ProofOfDeliveryCheckpointStatus,
  ProofOfDeliveryRecordSchema,
  ProofOfDeliveryWaiverActor,
  ProofOfDeliveryWaiverReason,
  type SubmitProofOfDeliveryCheckpointRequest,
  type SubmitProofOfDeliveryCheckpointWithInviteRequest,
} from "#sdk/gen/orders/v1/order_pb";
import type { ProofOfDeliveryPolicy } from "#sdk/gen/vehicles/v1/vehicles_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { conditionOf, signNotesAtStop } from "../consignments";
import { carrierOf } from "../consignments/notes";
import { writeOrderPaper } from "../documents/order-paper";
import { dispatchersOf } from "../notifications/order-notices";
import { exportProof } from "../proof-export/destinations";
import { callerOf, callerWith, hasPermission } from "../rpc/caller-context";
import { forbidden, invalid, notFound, refusal } from "../rpc/refusal";
import { fieldsOf } from "../store/fields-of";
import { openSupportCase } from "../support/support-cases";
import { isCarriedBy, isDriver, isOwnOrder } from "./order-access";
import { byCaller, changeOrder, findOrder, type Happening } from "./order-changes";
import { finishOutsideOrder } from "./order-execution";
import { prepareUpload } from "./order-files";
import { raiseIssue } from "./order-issues";
import { orderPlaces } from "./order-route";
import { assertOpen, ownInternalOrder } from "./own-order";
import { createProofInvite, findCheckpoint, startProof } from "./proof";
import { withPictures } from "./proof-pictures";
import { saveProof, waiveProof } from "./proof-waiver";

/**
 * Both requests carry the same proof. The one with an invitation can also say that the note was
 * not read, which submit looks for with "in".
 */
type Submission = SubmitProofOfDeliveryCheckpointRequest | SubmitProofOfDeliveryCheckpointWithInviteRequest;
/**
 * Names the stop. A request or the fields of an invitation can serve as one.
 */
type Target = Parameters<typeof findCheckpoint>[1];

/** Photos, signatures and scans that show that the goods were handed over. */
export function proofMethods(backend: Backend): Partial<ServiceImpl<typeof OrderService>> {
  const { store, clock } = backend;
  // The record is started when it is first needed, so a mere read may be what creates it.
  const recordOf = (order: Order) => store.proofs.get(order.id) ?? startProof(backend, order);

  // A submission sends upload ids and nothing else about its files. Their kind, names and source
  // are therefore kept under the id here, and artifactOf reads them back.
  function prepareArtifact(kind: ProofOfDeliveryArtifactKind, fileName: string, contentType: string, source: string) {
    const upload = prepareUpload(backend, fileName, contentType);
    store.values.set(`proof-upload/${upload.uploadId}`, { kind, fileName, contentType, source });
    return upload;
  }

  /** Only who drives the order, and the fleet that looks after it, bring its proof. */
  function provenOrder(caller: Caller, orderId: string): Order {
    const order = findOrder(backend, caller, orderId);
    // The permission alone is not enough: the caller's organization must also carry the order or
    // have placed it.
    const isDispatcher =
      hasPermission(caller, "fleetControl") && (isCarriedBy(order, caller) || isOwnOrder(order, caller));
    if (!isDriver(order, caller) && !isDispatcher) throw forbidden("somebody else drives this order");
    assertOpen(order);
    return order;
  }

  /** `reporter` is whom the support team asks when something has arrived damaged. */
  function submit(
    order: Order,
    target: Target,
    submission: Submission,
    actor: Happening["actor"],
    reporter: Caller | undefined,
  ) {
    // The checks and changes work on a copy. If one of them throws, the stored record stays as it
    // was; saveProof puts the copy in its place.
    const record = clone(ProofOfDeliveryRecordSchema, recordOf(order));
    const checkpoint = findCheckpoint(record, target);
    assertOpenCheckpoint(checkpoint);
    const { recipientName, barcodeValue, packageEvidence, cargoDescription, leftAtDoor, lineReceipts } = submission;
    const artifacts = submission.uploadIds.map((uploadId, index) => artifactOf(backend, uploadId, index));
    // Just the files of this submission count towards the policy, not those that the checkpoint
    // may hold already.
    assertComplete(record.policy, checkpoint.kind, submission, artifacts);
    // Every field listed is overwritten, also with an empty value. Age details are kept only if
    // the age was verified.
    Object.assign(checkpoint, {
      recipientName,
      barcodeValue,
      packageEvidence,
      cargoDescription,
      leftAtDoor,
      lineReceipts,
      ageVerification: submission.ageVerificationVerified
        ? create(ProofOfDeliveryAgeVerificationSchema, {
            verified: true,
            minimumAge: submission.ageVerificationMinimumAge,
            note: submission.ageVerificationNote,
          })
        : undefined,
    });
    checkpoint.artifacts.push(...artifacts);
    // From this moment assertOpenCheckpoint refuses another submission for the stop.
    checkpoint.submittedAt = timestampFromDate(clock.now());
    checkpoint.status = ProofOfDeliveryCheckpointStatus.COMPLETE;
    const waypoint = order.routeWaypoints[checkpoint.waypointIndex];
    const artifactKinds = artifacts.map(({ kind }) => kind);
    const kind = DispatchEventType.POD_SUBMITTED;
    // A driver who comes by invitation has a label but no user id, so driverUserId stays empty for
    // him.
    const handover = {
      waypointId: checkpoint.waypointId,
      driverName: actor?.label ?? "",
      driverUserId: actor?.id ?? "",
      partyName: recipientName,
      isSigned: artifactKinds.includes(ProofOfDeliveryArtifactKind.SIGNATURE),
      leftAtDoor,
      photoCount: artifactKinds.filter((artifact) => artifact === ProofOfDeliveryArtifactKind.PHOTO).length,
      lineReceipts,
    };
    // With the note unread, the consignment notes at the stop are left unsigned, but the proof
    // itself is still exported and saved.
    const isNoteUnread = "noteUnread" in submission && submission.noteUnread;
    if (!isNoteUnread) signNotesAtStop(backend, order, handover);
    exportProof(backend, carrierOf(order), order.id, checkpoint.waypointId);
    const saved = saveProof(backend, order, record, { kind, actor, waypoint, recipientName, artifactKinds });
    // This has to follow signNotesAtStop: reportCondition looks at the reservations in the notes,
    // and before the signing they could not show this handover.
    reportCondition(order.id, lineReceipts, actor, reporter);
    return saved;
  }

  /** What has arrived damaged or incomplete is read in the consignment note; without one, among the order's issues. */
  function reportCondition(
    orderId: string,
    lines: Submission["lineReceipts"],
    actor: Happening["actor"],
    reporter: Caller | undefined,
  ): void {
    const note = conditionOf(lines);
    const acceptances = store.consignments.list(orderId).flatMap((held) => held.currentRevision?.acceptances ?? []);
    const order = store.orders.get(orderId);
    // A reservation in any acceptance of the order's current notes is enough to raise no issue, as
    // the condition is on record there.
    if (!order || !note || acceptances.some(({ reservations }) => reservations.length > 0)) return;
    // One damaged line decides the type. Lines with 0 and 2000 damaged give CARGO_DAMAGED; if all
    // have 0, what is left to report is missing cargo.
    const isDamaged = lines.some(({ damagedQuantityMilli }) => damagedQuantityMilli > 0n);
    const issueType = isDamaged ? OrderIssueType.CARGO_DAMAGED : OrderIssueType.CARGO_MISSING;
    const issue = raiseIssue(backend, order, { issueType, note, reporter: OrderIssueReporter.DRIVER }, actor);
    // Without a reporter the issue is still raised, but no support case is opened.
    if (reporter) openSupportCase(backend, issue, reporter);
  }

  // Finds an invitation by its token and brings its expired flag up to date. An unknown token and
  // an order that is gone give the same answer.
  function invitation(inviteToken: string) {
    const invite = store.proofInvites.list().find((entry) => entry.inviteToken === inviteToken);
    const order = store.orders.get(invite?.orderId ?? "");
    if (!invite || !order) throw notFound("link");
    // The flag is worked out anew at each lookup. A link has run out at the exact moment of its
    // expiry, and one without an expiry does not run out.
    invite.expired = !!invite.expiresAt && timestampDate(invite.expiresAt) <= clock.now();
    return { invite, order, target: { ...fieldsOf(invite) } };
  }

  // The three methods that take an invitation token begin with this, so an expired or revoked link
  // stops them before they change an order or prepare an upload.
  function openInvitation(inviteToken: string) {
    const opened = invitation(inviteToken);
    if (opened.invite.expired || opened.invite.revoked)
      throw new ConnectError("the link has run out", Code.PermissionDenied);
    return opened;
  }

  return {
    getOrderProofOfDelivery: ({ orderId }, context) => ({
      proofOfDelivery: withPictures(backend, recordOf(findOrder(backend, callerOf(context), orderId))),
    }),

    updateOrderProofOfDeliveryPolicy: ({ orderId, policy }, context) => {
      const [, order] = ownInternalOrder(backend, context, orderId);
      // startProof gets the draft, so what it changes on the order becomes part of this change.
      // Returning undefined records no event.
      changeOrder(backend, order, "", (draft) => {
        startProof(backend, draft, policy);
        return undefined;
      });
      return { proofOfDelivery: withPictures(backend, recordOf(order)) };
    },

    waiveProofOfDeliveryCheckpoint: (request, context) => {
      const [caller, order] = ownInternalOrder(backend, context, request.orderId);
      const { reason, note } = request;
      const { UNSPECIFIED, OTHER } = ProofOfDeliveryWaiverReason;
      // The reason OTHER says nothing by itself, so it needs a note that is more than blanks. The
      // other reasons stand without one.
      if (reason === UNSPECIFIED || (reason === OTHER && !note.trim())) throw invalid("say why the proof is missing");
      const actor = ProofOfDeliveryWaiverActor.FLEET_DISPATCH;
      const proofOfDelivery = waiveProof(backend, order, request, { actor, reason, note }, byCaller(caller));
      return { proofOfDelivery };
    },

    prepareProofOfDeliveryUpload: (request, context) => {
      // Called for its refusal alone; the order it returns is not needed here.
      provenOrder(callerOf(context), request.orderId);
      const { artifactKind, fileName, contentType, sourceDocumentAttachmentId } = request;
      return prepareArtifact(artifactKind, fileName, contentType, sourceDocumentAttachmentId);
    },

    submitProofOfDeliveryCheckpoint: (request, context) => {
      const caller = callerOf(context);
      const order = provenOrder(caller, request.orderId);
      // The request is both the target and the submission. The signed-in caller is the driver on
      // record and also the one whom support asks about damage.
      return { proofOfDelivery: submit(order, request, request, byCaller(caller), caller) };
    },

    createProofOfDeliveryUploadInvite: (request, context) => {
      const caller = callerWith(context, "fleetControl");
      const order = findOrder(backend, caller, request.orderId);
      // The proof can still be asked for once the goods are delivered.
      const isDelivered = order.status === OrderStatus.COMPLETED && isOwnOrder(order, caller);
      // ownInternalOrder refuses finished orders, which is why a delivered order of the caller's
      // own organization goes around it. A cancelled one is still refused.
      if (!isDelivered) ownInternalOrder(backend, context, order.id);
      return { invite: createProofInvite(backend, caller, order, fieldsOf(request)) };
    },

    listProofOfDeliveryUploadInvites: ({ orderId, limit }, context) => {
      const order = findOrder(backend, callerOf(context), orderId);
      // The list is reversed before it is cut, so the limit keeps its last entries. Of 12
      // invitations, a request with limit 0 gets the 12th down to the 3rd.
      return {
        invites: store.proofInvites
          .list(order.id)
          .reverse()
          .slice(0, limit || 10)
          // Only the recipient may use a link.
          .map((invite) => ({ ...fieldsOf(invite), inviteToken: "", url: "" })),
      };
    },

    verifyProofOfDeliveryUploadInvite: async ({ inviteToken }) => {
      const { invite, order, target } = openInvitation(inviteToken);
      // Set before the takeover below, which uses the same time as its acknowledgedAt.
      invite.lastAccessedAt = timestampFromDate(clock.now());
      // Whoever drives without an account takes the order over by opening it.
      if (order.assignment?.externalAssignee && !order.assignment.acknowledgedBy) {
        // The invitation's id stands in for a user id, as this driver has no account. Opening the
        // link again keeps the first acknowledgement, because acknowledgedBy is then set.
        changeOrder(backend, order, "", ({ assignment }) => {
          if (assignment) {
            Object.assign(assignment, { acknowledgedBy: invite.id, acknowledgedAt: invite.lastAccessedAt });
          }
          return undefined;
        });
      }
      // A link that is still valid is refused here once its stop has been proven or waived.
      const checkpoint = findCheckpoint(recordOf(order), target);
      assertOpenCheckpoint(checkpoint);
      // The position in the list ties three sources together: the place, its entry in
      // waypointDetails and its entry in routeWaypoints. Where details are missing, the contact
      // and the note stay undefined.
      const waypoints = orderPlaces(order).map(({ address }, index) => {
        const details = order.waypointDetails.find(({ waypointIndex }) => waypointIndex === index);
        const { kind, waypointId } = order.routeWaypoints[index] ?? {};
        const contact = { contactName: details?.contact?.name, contactPhone: details?.contact?.phone };
        return { kind, waypointIndex: index, waypointId, address, ...contact, handoffNote: details?.details };
      });
      const shipment = order.shipmentDetails;
      // Without an internal reference, the last six characters of the order's id serve as one, so
      // an id ending in "9f3a1c" shows as "9F3A1C". Line numbers of the shipment start at 1.
      // Execution details are sent only with an invitation that covers them.
      return {
        invite,
        orderContext: {
          orderReference: order.internalReference || order.id.slice(-6).toUpperCase(),
          status: order.status,
          waypoints,
          scheduledAt: order.scheduledTime ? timestampFromDate(new Date(order.scheduledTime)) : undefined,
          targetWaypoint: waypoints[checkpoint.waypointIndex],
          fleetContact: fleetContact(backend, order),
          deliveryNoteAttachments: await deliveryNotes(backend, order),
          shipment: shipment && {
            ...fieldsOf(shipment),
            lineCount: shipment.lines.length,
            lines: shipment.lines.map(({ lineId, description, quantityMilli, unitCode }, index) => {
              return { lineId, lineNumber: index + 1, description, orderedQuantityMilli: quantityMilli, unitCode };
            }),
          },
          proofOfDeliveryPolicy: recordOf(order).policy,
          execution: invite.orderExecution
            ? {
                assignmentAcknowledged: !!order.assignment?.acknowledgedAt,
                routeProgress: store.routeProgress.get(order.id),
              }
            : undefined,
        },
      };
    },

    prepareProofOfDeliveryUploadWithInvite: (request) => {
      // The link takes the place of a signed-in caller. Unlike prepareProofOfDeliveryUpload, this
      // does not ask whether the order is still open, so files can follow after the delivery.
      openInvitation(request.inviteToken);
      const { artifactKind, fileName, contentType, sourceDocumentAttachmentId } = request;
      return prepareArtifact(artifactKind, fileName, contentType, sourceDocumentAttachmentId);
    },

    submitProofOfDeliveryCheckpointWithInvite: (request) => {
      const { order, target, invite } = openInvitation(request.inviteToken);
      // The proof may follow after the delivery.
      if (order.status !== OrderStatus.COMPLETED) assertOpen(order);
      // Whoever made the invitation is sought among the carrier's dispatchers. If he is not among
      // them, the submission still works, but damage opens no support case.
      const inviter = dispatchersOf(backend.accounts, carrierOf(order)).find(
        ({ userId }) => userId === invite.createdByUserId,
      );
      const driver = { label: invite.recipientName };
      // submit changes a copy, so the checkpoint is looked up again in the record that it returns;
      // one read earlier would still have the old status.
      const { status, waypointIndex } = findCheckpoint(submit(order, target, request, driver, inviter), target);
      const isOutside = order.assignment?.kind === AssignmentKind.EXTERNAL_DRIVER;
      const isLast = waypointIndex === order.routeWaypoints.at(-1)?.index;
      // For an external driver, the proof at the last stop also finishes the order. One that
      // follows after the delivery finds the order COMPLETED and does not finish it twice.
      if (isOutside && isLast && order.status !== OrderStatus.COMPLETED) finishOutsideOrder(backend, order.id, driver);
      return { status };
    },
  };
}

function assertOpenCheckpoint({ submittedAt, waiver }: ProofOfDeliveryCheckpointRecord): void {
  // A waiver closes a stop just as a submission does.
  if (!submittedAt && !waiver) return;
  throw refusal(Code.FailedPrecondition, "PROOF_OF_DELIVERY_ALREADY_SUBMITTED", "the stop has its proof already");
}

/** The stop's rules hold whatever a screen has asked for. */
function assertComplete(
  policy: ProofOfDeliveryPolicy | undefined,
  kind: ProofOfDeliveryCheckpointKind,
  { recipientName, leftAtDoor }: Submission,
  artifacts: readonly ProofOfDeliveryArtifact[],
): void {
  // Without a policy, or with one that is switched off, a submission without any files is enough.
  if (!policy || policy.disabled) return;
  const isPickup = kind === ProofOfDeliveryCheckpointKind.PICKUP;
  const { PHOTO, SIGNATURE } = ProofOfDeliveryArtifactKind;
  const count = (wanted: ProofOfDeliveryArtifactKind) =>
    artifacts.filter((artifact) => artifact.kind === wanted).length;
  // Leaving goods at the door counts at a drop-off whose policy allows it. At a pickup, or where
  // it is not allowed, the flag is ignored and the usual rules apply.
  const isHandedOver = isPickup || !(leftAtDoor && policy.dropoffLeftAtDoorAllowed);
  const minimumPhotos = isPickup ? policy.pickupMinPhotoCount : policy.dropoffMinPhotoCount;
  const needsSignature = isPickup ? policy.pickupSignatureRequired : policy.dropoffSignatureRequired;
  const needsName = isPickup ? policy.pickupSenderNameRequired : policy.dropoffRecipientNameRequired;
  // At the door nobody can sign or give a name, so both are dropped and at least one photo is
  // needed instead. A minimum of 0 becomes 1 there, while a minimum of 2 stays 2. In a personal
  // handover a name made of blanks counts as missing.
  const isMissing =
    count(PHOTO) < (isHandedOver ? minimumPhotos : Math.max(1, minimumPhotos)) ||
    (isHandedOver && needsSignature && count(SIGNATURE) === 0) ||
    (isHandedOver && needsName && !recipientName.trim());
  if (isMissing) throw refusal(Code.FailedPrecondition, "PROOF_OF_DELIVERY_INCOMPLETE", "the proof is not complete");
}

/**
 * The organization that the order is assigned to comes first; without one, it is the organization
 * that placed the order. An unknown organization gives no contact.
 */
function fleetContact({ store, accounts }: Backend, order: Order) {
  const id = order.assignment?.organizationId || order.organizationId;
  const fleet = accounts.organization.find((row) => row.id === id);
  const phone = store.fleetSettings.get(id) ? "+4922155501000" : "";
  return fleet && { name: String(fleet.name), logoUrl: String(fleet.logo ?? ""), phone };
}

async function deliveryNotes({ store, storage }: Backend, order: Order) {
  const notes = store.orderAttachments
    .list(order.id)
    .filter(({ kind }) => kind === OrderDocumentAttachmentKind.DELIVERY_NOTE);
  for (const note of notes) {
    // The paper is written when a link first needs it. Later openings find it in the storage and
    // use it again.
    if (!storage.describe(note.id)) storage.write(note, await writeOrderPaper("Lieferschein", order));
    const file = storage.download(note.id);
    // The download link and its expiry are replaced at every opening, since an earlier link may
    // have run out.
    if (file) Object.assign(note, { downloadUrl: file.url, downloadUrlExpiresAt: timestampFromDate(file.expiresAt) });
  }
  return notes;
}

function artifactOf({ store, storage, clock }: Backend, uploadId: string, index: number): ProofOfDeliveryArtifact {
  const upload = store.values.get(`proof-upload/${uploadId}`) as Record<string, string | number> | undefined;
  // An announced upload is not enough: the storage must also have a download for it. An unknown id
  // and a file that never arrived get the same refusal.
  if (!upload || !storage.download(uploadId)) throw notFound("upload");
  // The order of the upload ids becomes the display order, starting at 0. capturedAt is the time
  // of the submission by the backend's clock, not a time taken from the file.
  return create(ProofOfDeliveryArtifactSchema, {
    artifactId: uploadId,
    kind: Number(upload.kind),
    downloadUrl: storage.download(uploadId)?.url,
    contentType: String(upload.contentType),
    fileName: String(upload.fileName),
    displayOrder: index,
    capturedAt: timestampFromDate(clock.now()),
    sourceDocumentAttachmentId: String(upload.source),
  });
}

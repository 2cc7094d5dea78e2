/*
 * Holds the rules by which consignment notes come into being, change and are signed. An order is
 * split into carriages, and each carriage without a live note can get one. After creation, edits,
 * signatures and closing go through changeNote, which checks the version, applies the change to a
 * copy and writes both the note and its current revision. The store thus has each revision twice,
 * inside its note and by itself, and the two must be written together. Progress of papers and
 * seals is not stored but worked out from the clock on reading.
 */
import { createHash, randomUUID } from "node:crypto";
import { clone, create, type MessageInitShape, toBinary } from "@bufbuild/protobuf";
import { timestampDate, timestampFromDate } from "@bufbuild/protobuf/wkt";
import { Code } from "@connectrpc/connect";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import {
  type Consignment,
  type ConsignmentAcceptance,
  ConsignmentAcceptanceSchema,
  type ConsignmentContents,
  ConsignmentContentsSchema,
  ConsignmentDeliveryDeclarationSchema,
  ConsignmentFormat,
  ConsignmentPartyRole,
  type ConsignmentRevision,
  ConsignmentRevisionSchema,
  ConsignmentSchema,
  ConsignmentSignatureDecision,
  ConsignmentStatus,
} from "#sdk/gen/documents/v1/consignments_pb";
import { DocumentRenderStatus } from "#sdk/gen/documents/v1/documents_pb";
import { CarrierEngagementState, type Order } from "#sdk/gen/orders/v1/order_pb";
import type { Backend } from "../backend";
import { carrierIds, isOfFleet } from "../orders/order-access";
import { isLoadingStop } from "../orders/order-route";
import { refusal } from "../rpc/refusal";
import { type Carriage, noteContents } from "./note-contents";

const RENDER_MS = 3000;
const SEAL_MS = 5000;
const PROCEDURE_VERSION = "trovela-cmr-1";

const { DRAFT, ISSUED, CANCELLED, AWAITING_SENDER, DELIVERED, DELIVERED_WITHOUT_CONSIGNEE } = ConsignmentStatus;
const { SENDER, CARRIER, CONSIGNEE } = ConsignmentPartyRole;

/** The fleet that carries an order, whose notes they are. A partner who was only asked does not carry it yet. */
export function carrierOf(order: Order): string {
  const { carrierEngagement: offer, organizationId } = order;
  // While an offer is open, the partner asked is passed over, so the order's own fleet remains the
  // carrier if it has one.
  const askedId = offer?.state === CarrierEngagementState.OFFERED ? offer.carrierOrganizationId : undefined;
  const own = isOfFleet(order) ? organizationId : "";
  return carrierIds(order).find((id) => id !== askedId) ?? own;
}

/** The goods go from each loading stop to those after it; an order without stops in between is one carriage. */
export function carriagesOf(order: Order): Carriage[] {
  // Remembers the latest loading stop. With loading at positions 0 and 2 of four, the result is 0
  // to 1 and 2 to 3; a loading stop itself returns an empty list and so adds no carriage.
  let from = 0;
  return order.routeWaypoints.flatMap((waypoint, index) => {
    if (!isLoadingStop(order, waypoint)) return { from, to: index };
    from = index;
    return [];
  });
}

/**
 * Compares waypoint ids, not positions, so the order passed in must be the one whose ids the
 * contents carry.
 */
export const isSameCarriage = (contents: ConsignmentContents | undefined, order: Order, { from, to }: Carriage) =>
  contents?.pickupWaypointId === order.routeWaypoints[from]?.waypointId &&
  contents?.deliveryWaypointId === order.routeWaypoints[to]?.waypointId;

/** The carriages that have no note, or whose note was cancelled. */
export function openCarriages({ store }: Backend, order: Order): Carriage[] {
  // A finished or cancelled order needs no further notes, even if a carriage never had one.
  if ([OrderStatus.CANCELLED, OrderStatus.COMPLETED].includes(order.status)) return [];
  const notes = store.consignments.list(order.id).filter(({ state }) => state !== CANCELLED);
  return carriagesOf(order).filter(
    (carriage) => !notes.some((note) => isSameCarriage(note.currentRevision?.contents, order, carriage)),
  );
}

/**
 * A missing time counts as age 0, so whatever waits for it is not ready yet.
 */
const ageOf = ({ clock }: Backend, time: Parameters<typeof timestampDate>[0] | undefined) =>
  time ? clock.now().getTime() - timestampDate(time).getTime() : 0;

/** A version as it is now: papers and seals take a moment. */
export function revisionNow(backend: Backend, stored: ConsignmentRevision, isDraft: boolean): ConsignmentRevision {
  // Works on a copy, since the states set below hold just for this moment and must not reach the
  // store.
  const revision = clone(ConsignmentRevisionSchema, stored);
  const { UNSPECIFIED, RENDERING, FINAL } = DocumentRenderStatus;
  const isWritten = ageOf(backend, revision.createdAt) >= RENDER_MS;
  // A draft has no paper. Afterwards the version renders for 3000 ms from its creation and is then
  // final.
  revision.archiveState = isDraft ? UNSPECIFIED : isWritten ? FINAL : RENDERING;
  for (const acceptance of revision.acceptances) {
    acceptance.evidenceSealed = ageOf(backend, acceptance.acceptedAt) >= SEAL_MS;
  }
  return revision;
}

export function noteNow(backend: Backend, stored: Consignment): Consignment {
  const note = clone(ConsignmentSchema, stored);
  note.currentRevision = note.currentRevision && revisionNow(backend, note.currentRevision, note.state === DRAFT);
  return note;
}

export function createNote(backend: Backend, order: Order, carriage: Carriage, mode: ConsignmentFormat): Consignment {
  const { store, clock } = backend;
  const id = randomUUID();
  const organizationId = carrierOf(order);
  // The number follows from how many notes there are: with six in the store, the next one gets
  // 00007.
  const number = String(store.consignments.size + 1).padStart(5, "0");
  // A mode of 0, which is unspecified, becomes electronic. The state has to be set here already,
  // because addRevision reads it to decide on id and number.
  const note = create(ConsignmentSchema, {
    id,
    organizationId,
    orderId: order.id,
    documentNumber: `FB-${clock.now().getFullYear()}-${number}`,
    mode: mode || ConsignmentFormat.ELECTRONIC,
    state: DRAFT,
    version: 1n,
  });
  addRevision(backend, note, noteContents(backend, order, organizationId, carriage), "");
  return store.consignments.put(id, note, order.id);
}

/** Fleets can have a note for each new order. */
export function createWantedNotes(backend: Backend, order: Order): void {
  // The preference is stored as the number of a mode. None, or 0, means that the fleet wants no
  // notes made by themselves.
  const mode = Number(backend.store.values.get(`consignment-preference/${carrierOf(order)}`) ?? 0);
  if (mode) for (const carriage of openCarriages(backend, order)) createNote(backend, order, carriage, mode);
}

/** Stands for what people sign. By which ids the order knows the stops is none of it. */
function digestOf(contents: ConsignmentContents): string {
  // Emptying the ids before hashing lets a note move to a changed route without losing its hash.
  const signed = { ...contents, pickupWaypointId: "", deliveryWaypointId: "" };
  return createHash("sha256").update(toBinary(ConsignmentContentsSchema, signed)).digest("hex");
}

/** Contents that change are a new version, which nobody has signed. */
export function addRevision(
  { store, clock }: Backend,
  note: Consignment,
  contents: ConsignmentContents,
  amendmentReason: string,
): void {
  // As long as the note is a draft, its revision keeps id and number 1 and is overwritten. Later
  // contents get a new id and the next number, and the former revision stays in the store. The
  // state at the time of the call decides, so a caller that also changes the state must mind the
  // order.
  const former = note.currentRevision;
  const isDraft = note.state === DRAFT;
  const revision = create(ConsignmentRevisionSchema, {
    id: isDraft && former ? former.id : randomUUID(),
    number: isDraft ? 1 : (former?.number ?? 0) + 1,
    createdAt: timestampFromDate(clock.now()),
    contents,
    sha256: digestOf(contents),
    procedureVersion: PROCEDURE_VERSION,
    amendmentReason,
  });
  note.currentRevision = revision;
  // Stored by itself under the note's id, so that earlier versions can still be found once the
  // note has moved on.
  store.consignmentRevisions.put(revision.id, revision, note.id);
}

/** The one way in which a note changes. The change works on a copy, so that a refusal half-way changes nothing. */
export function changeNote(
  { store }: Pick<Backend, "store">,
  note: Consignment,
  expectedVersion: bigint,
  change: (draft: Consignment) => void,
): Consignment {
  // An expected version of 0n means that the caller does not mind which version it changes.
  if (expectedVersion && expectedVersion !== note.version) {
    throw refusal(Code.Aborted, "REVISION_CHANGED", "the consignment note has changed");
  }
  const draft = clone(ConsignmentSchema, note);
  // If the change throws, neither the version nor the store has been touched yet.
  change(draft);
  draft.version += 1n;
  const revision = draft.currentRevision;
  // The revision is written again because a change may have altered it, for instance by adding a
  // signature.
  if (revision) store.consignmentRevisions.put(revision.id, revision, draft.id);
  return store.consignments.put(draft.id, draft, draft.orderId);
}

export type Signature = MessageInitShape<typeof ConsignmentAcceptanceSchema> & { role: ConsignmentPartyRole };

/** Takes a party's word on the current version, in the order in which goods change hands. */
export function signNote(
  backend: Pick<Backend, "store" | "clock">,
  note: Consignment,
  signature: Signature,
): Consignment {
  const { role } = signature;
  const acceptances = note.currentRevision?.acceptances ?? [];
  const hasSigned = (wanted: ConsignmentPartyRole) => acceptances.some((acceptance) => acceptance.role === wanted);
  // Sender and carrier may sign in either order while the note is open. Paper notes take no
  // signatures here.
  const isOpen = [ISSUED, AWAITING_SENDER].includes(note.state) && note.mode === ConsignmentFormat.ELECTRONIC;
  // A party signs a version once. Any earlier acceptance of the role counts, whatever its decision
  // was.
  if (!isOpen || hasSigned(role)) {
    throw refusal(Code.FailedPrecondition, "SIGNATURE_NOT_DUE", "nobody has to sign here now");
  }
  if (role === CONSIGNEE && !hasSigned(CARRIER)) {
    throw refusal(Code.FailedPrecondition, "GOODS_NOT_TAKEN_OVER", "the carrier has yet to take over the goods");
  }
  return changeNote(backend, note, 0n, (draft) => {
    const acceptance = create(ConsignmentAcceptanceSchema, signature) as ConsignmentAcceptance;
    // Set after creating the message, so the platform's clock prevails over a time given in the
    // signature.
    acceptance.acceptedAt = timestampFromDate(backend.clock.now());
    draft.currentRevision?.acceptances.push(acceptance);
    // Another decision is recorded but does not move the note on.
    if (acceptance.decision !== ConsignmentSignatureDecision.ACCEPT) return;
    // The sender's word opens the note for transport and the consignee's ends it. The carrier's
    // changes no state, but is what the consignee's check looks for.
    if (role === SENDER) draft.state = ISSUED;
    if (role === CONSIGNEE) draft.state = DELIVERED;
  });
}

type Declaration = MessageInitShape<typeof ConsignmentDeliveryDeclarationSchema>;

/** Closes a note for whose goods nobody has signed, on the carrier's word. */
export const declareDelivered = (
  backend: Pick<Backend, "store" | "clock">,
  note: Consignment,
  expectedVersion: bigint,
  declaration: Declaration,
): Consignment =>
  changeNote(backend, note, expectedVersion, (draft) => {
    // No state is checked on the way, so whether a note may be closed like this is for the caller
    // to decide.
    draft.state = DELIVERED_WITHOUT_CONSIGNEE;
    draft.deliveryDeclaration = create(ConsignmentDeliveryDeclarationSchema, declaration);
    // As with signatures, the time comes from the platform's clock and replaces one given in the
    // declaration.
    draft.deliveryDeclaration.declaredAt = timestampFromDate(backend.clock.now());
  });

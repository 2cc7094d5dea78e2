import {
  type Consignment,
  ConsignmentFormat,
  ConsignmentPartyRole,
  ConsignmentStatus,
} from "#sdk/gen/documents/v1/consignments_pb";
import { type ConsignmentStage, consignmentStage } from "./stage";

export type NoteAction =
  | "issue"
  | "signAsSender"
  | "sendToSender"
  | "sendToConsignee"
  | "pdf"
  | "edit"
  | "shareCopy"
  | "versions"
  | "switchToPaper"
  | "declare"
  | "cancelNote";

type Viewer = {
  /** Dispatches for the company that carries the goods. */
  isCarrier: boolean;
  /** Belongs to the company that has ordered the transport. */
  isSender: boolean;
};

export const stageOfNote = ({ state, mode, currentRevision }: Consignment): ConsignmentStage =>
  consignmentStage(state, mode, currentRevision?.acceptances ?? []);

/** Whether somebody is about to sign, on a device of his own. */
export const awaitsSignature = (note: Consignment): boolean =>
  ["sender", "pickup", "transit"].includes(stageOfNote(note));

/** How often a note is read meanwhile. */
export const SIGNATURE_CHECK_MS = 15_000;

const OPEN: readonly ConsignmentStage[] = ["sender", "pickup", "transit", "refused", "paper"];

/** What somebody can do with a note now, the next step first. */
export function noteActions(note: Consignment, { isCarrier, isSender }: Viewer): NoteAction[] {
  const stage = stageOfNote(note);
  const isOpen = OPEN.includes(stage);
  const isElectronic = note.mode === ConsignmentFormat.ELECTRONIC && isOpen;
  const has = (role: ConsignmentPartyRole) =>
    note.currentRevision?.acceptances.some((acceptance) => acceptance.role === role) ?? false;
  const awaitsSender = isElectronic && !has(ConsignmentPartyRole.SENDER);
  const awaitsConsignee = isElectronic && has(ConsignmentPartyRole.CARRIER) && !has(ConsignmentPartyRole.CONSIGNEE);
  const isDraft = note.state === ConsignmentStatus.DRAFT;
  const offers: [NoteAction, boolean][] = [
    ["issue", isDraft && isCarrier],
    ["signAsSender", awaitsSender && isSender],
    ["sendToSender", awaitsSender && isCarrier],
    ["sendToConsignee", awaitsConsignee && isCarrier],
    ["pdf", !isDraft],
    ["edit", isCarrier && (isDraft || isOpen)],
    ["shareCopy", !isDraft && stage !== "cancelled" && stage !== "replaced"],
    ["versions", !isDraft],
    ["switchToPaper", isElectronic && isCarrier],
    ["declare", isCarrier && isOpen],
    ["cancelNote", isCarrier && (isDraft || isOpen)],
  ];
  return offers.flatMap(([action, isOffered]) => (isOffered ? [action] : []));
}

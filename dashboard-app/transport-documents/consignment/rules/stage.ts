/*
 * Reduces a note's status, format and signatures to one stage, by checks whose order decides
 * between competing answers. It also fixes the signing order of the three roles and gives each a
 * text key.
 */
import {
  ConsignmentFormat,
  ConsignmentPartyRole,
  ConsignmentSignatureDecision,
  ConsignmentStatus,
} from "#sdk/gen/documents/v1/consignments_pb";

/** Where a note stands, as people say it; keys of `consignments.status`. */
export type ConsignmentStage =
  | "cancelled"
  | "replaced"
  | "delivered"
  | "deliveredWithoutConsignee"
  | "draft"
  | "refused"
  | "paper"
  | "sender"
  | "transit"
  | "pickup";

type Signature = { role: ConsignmentPartyRole; decision: ConsignmentSignatureDecision };

const SETTLED: Partial<Record<ConsignmentStatus, ConsignmentStage>> = {
  [ConsignmentStatus.CANCELLED]: "cancelled",
  [ConsignmentStatus.REPLACED_BY_PAPER]: "replaced",
  [ConsignmentStatus.DELIVERED]: "delivered",
  [ConsignmentStatus.DELIVERED_WITHOUT_CONSIGNEE]: "deliveredWithoutConsignee",
  [ConsignmentStatus.DRAFT]: "draft",
};

export function consignmentStage(
  state: ConsignmentStatus,
  mode: ConsignmentFormat,
  signatures: readonly Signature[],
): ConsignmentStage {
  // Statuses in this table win over signatures: a cancelled note that somebody refused is
  // "cancelled", not "refused". Statuses absent from it go on to the checks below.
  const settled = SETTLED[state];
  if (settled) return settled;
  // One refusal by whichever role is enough, and it comes before the format, so a refused paper
  // note is "refused".
  if (signatures.some(({ decision }) => decision === ConsignmentSignatureDecision.REFUSE)) return "refused";
  if (mode === ConsignmentFormat.PAPER) return "paper";
  if (state === ConsignmentStatus.AWAITING_SENDER) return "sender";
  // The carrier signs when it takes the goods over.
  return signatures.some(({ role }) => role === ConsignmentPartyRole.CARRIER) ? "transit" : "pickup";
}

/** In which order the three sign. */
export const CONSIGNMENT_ROLE_ORDER = [
  ConsignmentPartyRole.SENDER,
  ConsignmentPartyRole.CARRIER,
  ConsignmentPartyRole.CONSIGNEE,
] as const;

export function consignmentRoleKey(role: ConsignmentPartyRole): "sender" | "carrier" | "consignee" {
  if (role === ConsignmentPartyRole.CONSIGNEE) return "consignee";
  // Every role besides consignee and carrier, an unspecified one included, ends up as "sender".
  return role === ConsignmentPartyRole.CARRIER ? "carrier" : "sender";
}

/*
 * Judges a printed revision by the note's state first and its revision number second: revision 1
 * of 2 is "superseded", yet "cancelled" once the note is cancelled, and 2 of 2 is "authentic".
 */
import { ConsignmentStatus, type VerifyConsignmentDocumentResponse } from "#sdk/gen/documents/v1/consignments_pb";

export type ConsignmentVerdict = "authentic" | "superseded" | "cancelled" | "replaced";

/** What a printed note is worth today. */
export function consignmentVerdict({
  state,
  revisionNumber,
  latestRevisionNumber,
}: Pick<VerifyConsignmentDocumentResponse, "state" | "revisionNumber" | "latestRevisionNumber">): ConsignmentVerdict {
  if (state === ConsignmentStatus.CANCELLED) return "cancelled";
  if (state === ConsignmentStatus.REPLACED_BY_PAPER) return "replaced";
  return latestRevisionNumber > revisionNumber ? "superseded" : "authentic";
}

import type { GetConsignmentReviewResponse } from "#sdk/gen/documents/v1/consignments_pb";
import { isRevisionEvidenceSealed, revisionHasParty } from "./note-facts";

const QUICK_FETCHES = 20;
const QUICK_MS = 3000;
const SLOW_MS = 15_000;

/** When a review is asked for again: until the evidence of what was signed is sealed. */
export function reviewPollingMs(review: GetConsignmentReviewResponse | undefined, fetches: number): number | false {
  const revision = review?.consignment?.currentRevision;
  if (!revision || isRevisionEvidenceSealed(revision)) return false;
  if (!review.readOnly && !revisionHasParty(revision, review.role)) return false;
  return fetches <= QUICK_FETCHES ? QUICK_MS : SLOW_MS;
}

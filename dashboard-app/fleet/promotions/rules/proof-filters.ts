import { PromotionProofStatus } from "#sdk/gen/promotions/v1/promotions_pb";

/** By which states the sent photos can be sifted. */
export const PROOF_STATUS_OPTIONS = ["all", "approved", "pending", "rejected", "overdue"] as const;
export type ProofStatusOption = (typeof PROOF_STATUS_OPTIONS)[number];

export const PROOF_STATUS_OF: Record<ProofStatusOption, PromotionProofStatus> = {
  all: PromotionProofStatus.UNSPECIFIED,
  approved: PromotionProofStatus.APPROVED,
  pending: PromotionProofStatus.PENDING,
  rejected: PromotionProofStatus.REJECTED,
  overdue: PromotionProofStatus.OVERDUE,
};

export type ProofFilters = {
  /** Empty for all months, and so for the others. */
  month: string;
  status: ProofStatusOption;
  submittedBy: string;
  vehicleId: string;
};

export const NO_PROOF_FILTERS: ProofFilters = { month: "", status: "all", submittedBy: "", vehicleId: "" };

import type { PayoutDestinationDraft, PayoutDestinationViewStatus } from "#app/billing/payout-destinations";
import { isValidIban, normalizeIban } from "#app/plans-payments/iban";
import type { BadgeProps } from "#ui/foundation";

export const EMPTY_BANK_FORM: PayoutDestinationDraft = { accountHolderName: "", iban: "", bic: "" };

export const PAYOUT_DESTINATION_BADGES: Record<PayoutDestinationViewStatus, BadgeProps["variant"]> = {
  draft: "outline",
  pending_review: "warning",
  waiting: "info",
  verified: "success",
  rejected: "destructive",
  superseded: "outline",
  review_required: "warning",
};

/** Banks outside Germany may ask for their own code beside the IBAN. */
export const asksForBic = (iban: string): boolean => /^(?!DE)[A-Z]{2}/.test(normalizeIban(iban));

export type BankFormField = "holder" | "iban" | "ownership" | "bank_proof";

type BankFormState = {
  draft: PayoutDestinationDraft;
  isOwnershipConfirmed: boolean;
  /** Undefined where the proof is not asked for along with the details. */
  proof: File | null | undefined;
};

/** What still keeps bank details from being saved, in the order of the form. */
export function bankFormGaps({ draft, isOwnershipConfirmed, proof }: BankFormState): BankFormField[] {
  const gaps: BankFormField[] = [];
  if (!draft.accountHolderName.trim()) gaps.push("holder");
  if (!isValidIban(draft.iban)) gaps.push("iban");
  if (proof === null) gaps.push("bank_proof");
  if (!isOwnershipConfirmed) gaps.push("ownership");
  return gaps;
}

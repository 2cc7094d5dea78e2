/*
 * Picks the one notice that fits a year's turnover, or null when there is nothing to say. The
 * order of the checks is the priority: an open document review comes before any status, then the
 * warnings, and last the exceeded limit, which alone is critical and can offer the switch to
 * standard VAT.
 */
import type { SmallBusinessTurnover } from "./tax-profile";

/** What a small business should know of its turnover. */
export type SmallBusinessNotice = {
  status: "document_review" | "exceeded" | "details_required" | "approaching_limit" | "ends_next_year";
  tone: "warning" | "critical";
  year: number;
  /**
   * The turnover of `year`, which can be the previous year.
   */
  netCents: number;
  limitCents: number;
  currentYearLimitCents: number;
  canSwitchToStandard: boolean;
  businessStartedOn: string;
  needsBusinessStartDate: boolean;
  unresolvedDocumentCount: number;
  /** In its first year a business has the lower limit at once. */
  foundingYear: boolean;
};

export function smallBusinessTurnoverNotice(
  turnover: SmallBusinessTurnover | null,
  canSwitch: boolean,
): SmallBusinessNotice | null {
  if (!turnover) return null;
  const { status, year, businessStartedOn, unresolvedDocumentCount, currentYearLimitCents } = turnover;
  const common = {
    businessStartedOn,
    unresolvedDocumentCount,
    currentYearLimitCents,
    needsBusinessStartDate: status === "details_required" && !businessStartedOn,
    foundingYear: currentYearLimitCents === turnover.previousYearLimitCents,
  };
  const thisYear = { year, netCents: turnover.currentYearNetCents, limitCents: currentYearLimitCents };
  const calm = { tone: "warning", canSwitchToStandard: false } as const;

  if (turnover.documentReviewRequired) return { ...common, ...thisYear, ...calm, status: "document_review" };
  if (status === "within_limits") return null;
  if (status !== "exceeded") {
    // Warnings hold this year's turnover against the previous year's limit, so `limitCents` must
    // come after the spread: 900,000 is shown against 2,500,000, not 10,000,000.
    return { ...common, ...thisYear, ...calm, status, limitCents: turnover.previousYearLimitCents };
  }
  // Exactly at the limit is not over it; the notice then speaks of this year.
  const wasLastYear = turnover.previousYearNetCents > turnover.previousYearLimitCents;
  const lastYear = {
    year: year - 1,
    netCents: turnover.previousYearNetCents,
    limitCents: turnover.previousYearLimitCents,
  };
  return {
    ...common,
    ...(wasLastYear ? lastYear : thisYear),
    status,
    tone: "critical",
    canSwitchToStandard: canSwitch,
  };
}

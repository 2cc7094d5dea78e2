export type PlanBilling = "monthly" | "annual";

export type PlanPrice = { perMonthCents: number; annualCents: number; annualSavingCents: number };

type PlanAmounts = { monthlyAmountCents: number; annualAmountCents: number | bigint };

/** What a plan costs by the month, and what a year's payment saves against twelve months. */
export function planPrice({ monthlyAmountCents, annualAmountCents }: PlanAmounts, billing: PlanBilling): PlanPrice {
  const annualCents = Number(annualAmountCents);
  if (billing === "monthly" || annualCents <= 0) {
    return { perMonthCents: monthlyAmountCents, annualCents: 0, annualSavingCents: 0 };
  }
  return {
    perMonthCents: Math.round(annualCents / 12),
    annualCents,
    annualSavingCents: Math.max(0, monthlyAmountCents * 12 - annualCents),
  };
}

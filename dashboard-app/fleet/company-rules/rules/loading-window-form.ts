/*
 * Checks a typed loading window and turns it into the stored rule. `loadingWindowProblem` has to
 * answer null first, since `toLoadingWindow` takes the times as they are and gives a missing
 * customer an empty name.
 */
import type { CustomerChoice } from "#app/fleet/partners";
import { type LoadingWindowRule, WEEKDAYS } from "#sdk/forms";

export type Weekday = (typeof WEEKDAYS)[number];
export type LoadingWindowForm = {
  customer: CustomerChoice | null;
  site: string;
  weekdays: Weekday[];
  from: string;
  to: string;
  note: string;
};

/**
 * Insists on two digits for the hour, which lets the times be compared as text.
 */
const TIME = /^(?:[01]\d|2[0-3]):[0-5]\d$/;

/** What keeps a window from being saved; the order of the times has words of its own. */
export function loadingWindowProblem({ customer, weekdays, from, to }: LoadingWindowForm) {
  const areTimes = TIME.test(from) && TIME.test(to);
  // Equal times are refused too, so a window cannot be empty or run past midnight.
  if (areTimes && from >= to) return "endBeforeStart";
  return areTimes && customer?.name.trim() && weekdays.length > 0 ? null : "incomplete";
}

export const toLoadingWindow = ({ customer, ...form }: LoadingWindowForm): LoadingWindowRule => ({
  customerName: customer?.name.trim() ?? "",
  crmAccountId: customer?.crmAccountId ?? null,
  site: form.site.trim() || null,
  weekdays: WEEKDAYS.filter((day) => form.weekdays.includes(day)),
  from: form.from,
  to: form.to,
  note: form.note.trim() || null,
});

/*
 * Lists what is missing or wrong in a draft as issue codes. Each check gives a code or false, and
 * the false ones are filtered out at the end. The date and the time add at most one code each.
 */
import { z } from "zod";
import { isIntakeDate, isIntakeTime } from "#app/order-creation/email-review";

import { type IntakeArrival, intakeWindowsFromDraft } from "./intake-draft-windows";
import type { IntakeFields, IntakeIssue, IntakeStop } from "./intake-route";

const email = z.email();

/** An address for comparing: without spaces, marks and capitals. */
export const normalizeIntakeAddress = (text: string): string =>
  text
    .normalize("NFKC")
    .toLowerCase()
    .replace(/[^\p{L}\p{N}]/gu, "");

/** What a draft lacks. `today` is written like its dates. */
export function intakeDraftIssues(
  fields: IntakeFields,
  today: string,
  stops: readonly IntakeStop[] = [],
  windows: readonly IntakeArrival[] = intakeWindowsFromDraft(fields, stops),
): IntakeIssue[] {
  const { pickupAddress, dropoffAddress, pickupDate, pickupTime, customerEmail, customerPhone } = fields;
  // The first match wins: empty, then malformed, then past. Comparing as text works because dates
  // are written year first: "2026-09-30" sorts before "2026-10-01".
  const dateIssue = !pickupDate
    ? "pickupDate"
    : isIntakeDate(pickupDate)
      ? pickupDate < today && "pastDate"
      : "invalidDate";
  const timeIssue = !pickupTime ? "pickupTime" : !isIntakeTime(pickupTime) && "invalidTime";
  // Without the check for an empty pickup, two missing addresses would also count as the same.
  const isSameAddress =
    pickupAddress !== "" && normalizeIntakeAddress(pickupAddress) === normalizeIntakeAddress(dropoffAddress);
  const issues: (IntakeIssue | false)[] = [
    !pickupAddress && "pickupAddress",
    !dropoffAddress && "dropoffAddress",
    stops.some(({ address }) => !address) && "stopAddress",
    !customerEmail && !customerPhone && "customerContact",
    dateIssue,
    timeIssue,
    customerEmail !== "" && !email.safeParse(customerEmail).success && "invalidEmail",
    isSameAddress && "sameAddress",
    windows.includes(null) && "invalidTimeWindow",
  ];
  return issues.filter((issue) => issue !== false);
}

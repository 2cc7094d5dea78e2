/*
 * Finds the moment at which the month after the start of billing begins in the contract's time
 * zone.
 */
import { TMS_TIME_ZONE } from "#app/plans-payments/contract";
import { formatZonedDateKey, zonedDateAndTimeToUtc } from "#app/runtime";

/** Invoices are written when a month is over. */
export function firstInvoiceDay(billedFrom: Date): Date | null {
  const [year = 0, month = 0] = formatZonedDateKey(billedFrom, TMS_TIME_ZONE).split("-").map(Number);
  // The month from the key counts from 1 but Date.UTC counts from 0, so passing it unchanged means
  // the next month; 12 rolls over into January of the next year.
  const next = new Date(Date.UTC(year, month, 1)).toISOString().slice(0, 10);
  return zonedDateAndTimeToUtc(next, "00:00", TMS_TIME_ZONE);
}

/*
 * Gives formatters for amounts, calendar days and points in time, rebuilt only when the locale
 * changes.
 */
import { timestampDate } from "@bufbuild/protobuf/wkt";
import { useMemo } from "react";
import { dateFormats, formatMoney } from "#app/runtime";
import type { FleetInvoice } from "#sdk/gen/payments/v1/fleet_invoice_pb";
import { useLocale } from "#ui/environment";

/** Amounts and days as the user reads them; "—" where there is none. */
export function useInvoiceFormats() {
  const locale = useLocale();
  return useMemo(() => {
    // Days are read as midnight UTC and must be printed in UTC too, or 2026-03-31 would show as
    // the 30th west of it.
    const days = dateFormats(locale, "UTC").date;
    const instants = dateFormats(locale).date;
    return {
      // An empty currency also falls back to euros.
      money: (cents: bigint, currency = "EUR") => formatMoney(cents, currency || "EUR", locale),
      /** A day such as "2026-03-31". */
      day: (day = "") => {
        // An empty or malformed day gives an invalid date, hence the dash.
        const date = new Date(`${day}T00:00:00Z`);
        return Number.isNaN(date.getTime()) ? "—" : days(date);
      },
      instant: (time: FleetInvoice["issuedAt"]) => (time ? instants(timestampDate(time)) : "—"),
    };
  }, [locale]);
}

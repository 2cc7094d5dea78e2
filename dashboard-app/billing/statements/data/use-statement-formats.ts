/*
 * Hands out a memoised set of formatters, made anew when the locale changes.
 */
import { useMemo } from "react";
import { dateFormats, formatMoney } from "#app/runtime";
import { useLocale } from "#ui/environment";

/** Amounts, days and billing periods as the user reads them. */
export function useStatementFormats() {
  const locale = useLocale();
  return useMemo(() => {
    const { date } = dateFormats(locale);
    // Months are read and printed in UTC; in a local zone west of Greenwich, "2026-03" would come
    // out as February.
    const months = new Intl.DateTimeFormat(locale, { month: "long", year: "numeric", timeZone: "UTC" });
    return {
      money: (cents: number, currency: string) => formatMoney(cents, currency.toUpperCase() || "EUR", locale),
      day: (time: string | null) => (time ? date(new Date(time)) : "—"),
      period: (period: string) => {
        const month = new Date(`${period}-01T00:00:00Z`);
        // Formatting an invalid date throws, so such a text is shown unchanged.
        return Number.isNaN(month.getTime()) ? period : months.format(month);
      },
    };
  }, [locale]);
}

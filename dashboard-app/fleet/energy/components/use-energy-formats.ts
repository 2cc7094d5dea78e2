import { DISPLAY_TIME_ZONE, formatMoney } from "#app/runtime";
import { useLocale } from "#ui/environment";

/** Amounts of energy and money as the user's language writes them. */
export function useEnergyFormats() {
  const locale = useLocale();
  const number = (value: number, digits = 0) => value.toLocaleString(locale, { maximumFractionDigits: digits });
  return {
    number,
    money: (cents: number, currency = "EUR") => formatMoney(cents, currency, locale),
    /** "—" while no distance is known. */
    perKm: (cents: number | null) => (cents === null ? "—" : formatMoney(cents, "EUR", locale)),
    date: (date: Date | null) =>
      date?.toLocaleDateString(locale, { dateStyle: "medium", timeZone: DISPLAY_TIME_ZONE }) ?? "—",
    dateTime: (date: Date | null) =>
      date?.toLocaleString(locale, { dateStyle: "short", timeStyle: "short", timeZone: DISPLAY_TIME_ZONE }) ?? "—",
  };
}

import { dateFormats, formatMoney } from "#app/runtime";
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
    date: (date: Date | null) => (date ? dateFormats(locale).date(date) : "—"),
    moment: (date: Date | null) => (date ? dateFormats(locale).moment(date) : "—"),
  };
}

import { formatDateParts } from "#app/runtime";

type DateField = "year" | "month" | "day";

const NOT_PART_OF_A_TYPED_DATE = /[^\d\s./-]/g;
/** Bulgarians write "31.10.2026 г." */
const WORD_FOR_YEAR = /\s*[гр]\.?$/;

const formats = new Map<string, { format: Intl.DateTimeFormat; order: DateField[] }>();

function numericDate(locale: string) {
  let known = formats.get(locale);
  if (!known) {
    const format = new Intl.DateTimeFormat(locale, {
      calendar: "gregory",
      numberingSystem: "latn",
      timeZone: "UTC",
      day: "2-digit",
      month: "2-digit",
      year: "numeric",
    });
    const order = format
      .formatToParts(Date.UTC(2026, 9, 31))
      .map((part) => part.type)
      .filter((type): type is DateField => type === "year" || type === "month" || type === "day");
    known = { format, order };
    formats.set(locale, known);
  }
  return known;
}

/** A date as its field shows it: "31.10.2026" in German, "10/31/2026" in English. */
export function formatLocalDate(dateKey: string, locale: string): string {
  // Some languages add a word or marks of direction, which nobody types.
  return numericDate(locale).format.format(Date.parse(dateKey)).replace(NOT_PART_OF_A_TYPED_DATE, "").trim();
}

/** What a user typed as a date, written "2026-10-31"; null for what no calendar shows. */
export function parseLocalDate(text: string, locale: string, fallbackYear: number): string | null {
  const typed = text.trim().replace(WORD_FOR_YEAR, "");
  const isoDate = /^(\d{4})-(\d{1,2})-(\d{1,2})$/.exec(typed);
  if (isoDate) return dateKeyOf(Number(isoDate[1]), Number(isoDate[2]), Number(isoDate[3]));
  if (typed.search(NOT_PART_OF_A_TYPED_DATE) >= 0) return null;

  const numbers = (typed.match(/\d+/g) ?? []).map(Number);
  if (numbers.length !== 2 && numbers.length !== 3) return null;
  const order = numericDate(locale).order.filter((field) => numbers.length === 3 || field !== "year");
  const read = (field: DateField) => numbers[order.indexOf(field)] ?? fallbackYear;
  const year = read("year");
  return dateKeyOf(year < 100 ? 2000 + year : year, read("month"), read("day"));
}

function dateKeyOf(year: number, month: number, day: number): string | null {
  const dateKey = formatDateParts({ year, month, day });
  const time = /^\d{4}-\d{2}-\d{2}$/.test(dateKey) ? Date.parse(dateKey) : Number.NaN;
  // Some engines read 31 April as 1 May.
  return !Number.isNaN(time) && new Date(time).toISOString().startsWith(dateKey) ? dateKey : null;
}

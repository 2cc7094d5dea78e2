import { isValid, parse } from "date-fns";
import { de } from "date-fns/locale/de";
import { enUS } from "date-fns/locale/en-US";
import { localDateKey } from "#app/runtime";

const MIN_AGE_YEARS = 18;
const USUAL_AGE_YEARS = 30;
const DIGITS = "ddMMyyyy";
const LAST_RESORTS = [DIGITS, "MMddyyyy", "yyyyMMdd"];

const GERMAN_PATTERNS = [
  "dd.MM.yyyy",
  "d.M.yyyy",
  "dd/MM/yyyy",
  "d/M/yyyy",
  "dd-MM-yyyy",
  "d-M-yyyy",
  "yyyy-MM-dd",
  ...LAST_RESORTS,
];
const PATTERNS = [
  "dd.MM.yyyy",
  "d.M.yyyy",
  "MMMM d, yyyy",
  "MMM d, yyyy",
  "MM/dd/yyyy",
  "M/d/yyyy",
  "MM-dd-yyyy",
  "M-d-yyyy",
  "yyyy-MM-dd",
  "dd-MM-yyyy",
  "d-M-yyyy",
  "dd/MM/yyyy",
  "d/M/yyyy",
  ...LAST_RESORTS,
];

const read = (text: string, pattern: string, locale = enUS): Date | null => {
  const date = parse(text, pattern, new Date(2000, 0), { locale });
  return isValid(date) && localDateKey(date) >= "1000" ? date : null;
};

/** A day in whatever form somebody writes it. */
export function parseDateInput(text: string, language: string): Date | null {
  const typed = text.trim();
  if (!typed) return null;
  // First, for its eight digits would also make a day in another order.
  if (/^\d{4}-\d{2}-\d{2}$/.test(typed)) return read(typed, "yyyy-MM-dd");
  const digits = typed.replace(/\D/g, "");
  const date = digits.length === 8 ? read(digits, DIGITS) : null;
  if (date) return date;
  const isGerman = language.startsWith("de");
  for (const pattern of isGerman ? GERMAN_PATTERNS : PATTERNS) {
    const found = read(typed, pattern, isGerman ? de : enUS);
    if (found) return found;
  }
  return null;
}

/** Typed digits as a day, "3112200" as "31.12.200". */
export function maskDateDigits(text: string): string {
  const digits = text.replace(/\D/g, "").slice(0, 8);
  return [digits.slice(0, 2), digits.slice(2, 4), digits.slice(4)].filter(Boolean).join(".");
}

/** A stored day as it is typed; empty for none. */
export function birthdayText(isoDate: string | undefined): string {
  const [, year, month, day] = /^(\d{4})-(\d{2})-(\d{2})$/.exec(isoDate ?? "") ?? [];
  return year ? `${day}.${month}.${year}` : "";
}

/** The birthdays of people who may drive. */
export function birthdayLimits(now: Date): { earliest: string; latest: string; usual: string } {
  // biome-ignore lint/plugin: people grow older by their own calendar
  const yearsAgo = (years: number) => localDateKey(new Date(now.getFullYear() - years, now.getMonth(), now.getDate()));
  return { earliest: "1900-01-01", latest: yearsAgo(MIN_AGE_YEARS), usual: yearsAgo(USUAL_AGE_YEARS) };
}

/** The day that eight typed digits mean, if somebody born on it may drive. */
export function readBirthday(text: string, now: Date): string | null {
  if (text.replace(/\D/g, "").length !== 8) return null;
  const date = parseDateInput(text, "de");
  const { earliest, latest } = birthdayLimits(now);
  const day = date && localDateKey(date);
  return day && day >= earliest && day <= latest ? day : null;
}

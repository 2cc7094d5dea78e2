/** Every language the dashboard speaks; English is the default. */
export const SUPPORTED_LOCALES = Object.freeze([
  "en",
  "de",
  "tr",
  "pl",
  "ro",
  "bg",
  "uk",
  "ru",
  "ar",
  "hr",
  "sr-Latn",
  "bs",
  "lt",
  "lv",
  "et",
] as const);

export type Locale = (typeof SUPPORTED_LOCALES)[number];

export const DEFAULT_LOCALE: Locale = "en";

/**
 * Sorts a copy, because the frozen list cannot be sorted in place. The order goes by code, so the
 * default does not come first.
 */
const sortedLocales: readonly Locale[] = Object.freeze([...SUPPORTED_LOCALES].sort());

export function getSupportedLocales(): readonly Locale[] {
  // Callers share this one frozen array.
  return sortedLocales;
}

export function isSupportedLocale(value: unknown): value is Locale {
  return SUPPORTED_LOCALES.some((locale) => locale === value);
}

export function assertLocale(value: unknown): Locale {
  if (isSupportedLocale(value)) return value;
  // String() can also print a symbol, on which a bare template would throw.
  throw new Error(`Unknown locale "${String(value)}"`);
}

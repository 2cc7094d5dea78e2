import { COUNTRY_CODES, isKnownCountryCode } from "#sdk/forms";

export { isKnownCountryCode };

export type CountryOption = { code: string; name: string };

/** Where most of our customers are: shown before all others. */
const COMMON_COUNTRY_CODES = ["DE", "AT", "CH", "PL", "CZ", "NL", "BE", "LU", "FR", "DK"];

/** The code of a country in capitals, or nothing for what is none. */
export function normalizeCountryCode(text: string | null | undefined): string | undefined {
  const code = (text ?? "").trim().toUpperCase();
  return isKnownCountryCode(code) ? code : undefined;
}

export function countryName(code: string, locale: string): string {
  try {
    return new Intl.DisplayNames(locale, { type: "region" }).of(code) ?? code;
  } catch {
    return code;
  }
}

/** All countries by name in the user's language, the common ones apart. */
export function countryOptions(locale: string): { common: CountryOption[]; others: CountryOption[] } {
  const names = new Intl.DisplayNames(locale, { type: "region" });
  const option = (code: string) => ({ code, name: names.of(code) ?? code });
  const { compare } = new Intl.Collator(locale);
  return {
    common: COMMON_COUNTRY_CODES.map(option),
    others: COUNTRY_CODES.filter((code) => !COMMON_COUNTRY_CODES.includes(code))
      .map(option)
      .sort((a, b) => compare(a.name, b.name)),
  };
}

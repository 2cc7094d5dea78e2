import { COUNTRY_CODES, isKnownCountryCode } from "../forms/country-codes";

/** Where most customers and fleets are; these head every list of countries. */
const PREFERRED_COUNTRY_CODES = ["DE", "AT", "CH", "NL", "US", "GB"];

export type CountryOption = { code: string; name: string };

export const isCountryCode = isKnownCountryCode;

export function getCountryName(code: string, locale: string): string {
  return countryNames(locale).of(code) ?? code;
}

/** All countries with their names in a language: the preferred ones in their order, the others by name. */
export function getCountryOptions(locale: string): { preferred: CountryOption[]; others: CountryOption[] } {
  const names = countryNames(locale);
  const option = (code: string) => ({ code, name: names.of(code) ?? code });
  const byName = new Intl.Collator(locale);
  return {
    preferred: PREFERRED_COUNTRY_CODES.map(option),
    others: COUNTRY_CODES.filter((code) => !PREFERRED_COUNTRY_CODES.includes(code))
      .map(option)
      .sort((a, b) => byName.compare(a.name, b.name)),
  };
}

function countryNames(locale: string): Intl.DisplayNames {
  return new Intl.DisplayNames(locale, { type: "region" });
}

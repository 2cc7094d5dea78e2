import { isCountryCode } from "#sdk/countries";

export { type CountryOption, getCountryName, getCountryOptions, isCountryCode } from "#sdk/countries";

/** The code of a country in capitals, or nothing for what is none. */
export function normalizeCountryCode(text: string | null | undefined): string | undefined {
  const code = (text ?? "").trim().toUpperCase();
  return isCountryCode(code) ? code : undefined;
}

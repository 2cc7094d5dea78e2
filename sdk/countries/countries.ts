/** ISO 3166-1 codes of all countries. Their names come from the platform, in every language. */
const COUNTRY_CODES = (
  "AD AE AF AG AI AL AM AO AQ AR AS AT AU AW AX AZ BA BB BD BE BF BG BH BI BJ BL BM BN BO BQ BR BS BT BV BW BY BZ " +
  "CA CC CD CF CG CH CI CK CL CM CN CO CR CU CV CW CX CY CZ DE DJ DK DM DO DZ EC EE EG EH ER ES ET FI FJ FK FM FO FR " +
  "GA GB GD GE GF GG GH GI GL GM GN GP GQ GR GS GT GU GW GY HK HM HN HR HT HU ID IE IL IM IN IO IQ IR IS IT JE JM JO JP " +
  "KE KG KH KI KM KN KP KR KW KY KZ LA LB LC LI LK LR LS LT LU LV LY MA MC MD ME MF MG MH MK ML MM MN MO MP MQ MR MS MT " +
  "MU MV MW MX MY MZ NA NC NE NF NG NI NL NO NP NR NU NZ OM PA PE PF PG PH PK PL PM PN PR PS PT PW PY QA RE RO RS RU RW " +
  "SA SB SC SD SE SG SH SI SJ SK SL SM SN SO SR SS ST SV SX SY SZ TC TD TF TG TH TJ TK TL TM TN TO TR TT TV TW TZ " +
  "UA UG UM US UY UZ VA VC VE VG VI VN VU WF WS YE YT ZA ZM ZW"
).split(" ");

/** Where most customers and fleets are; these head every list of countries. */
export const PREFERRED_COUNTRY_CODES: readonly string[] = ["DE", "AT", "CH", "NL", "US", "GB"];

const knownCodes = new Set(COUNTRY_CODES);

export type CountryOption = { code: string; name: string };

export function isCountryCode(value: string): boolean {
  return knownCodes.has(value);
}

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

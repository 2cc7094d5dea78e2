/** What stands on plates for the country that issued them. */
const PLATE_SIGNS: Readonly<Record<string, string>> = {
  DE: "D",
  AT: "A",
  CH: "CH",
  PL: "PL",
  CZ: "CZ",
  NL: "NL",
  BE: "B",
  FR: "F",
  AL: "AL",
  BA: "BIH",
  BG: "BG",
  BY: "BY",
  CY: "CY",
  DK: "DK",
  EE: "EST",
  ES: "E",
  FI: "FIN",
  GB: "UK",
  GR: "GR",
  HR: "HR",
  HU: "H",
  IE: "IRL",
  IS: "IS",
  IT: "I",
  LI: "FL",
  LT: "LT",
  LU: "L",
  LV: "LV",
  MD: "MD",
  ME: "MNE",
  MK: "NMK",
  MT: "M",
  NO: "N",
  PT: "P",
  RO: "RO",
  RS: "SRB",
  SE: "S",
  SI: "SLO",
  SK: "SK",
  TR: "TR",
  UA: "UA",
};

const EU = new Set("AT BE BG CY CZ DE DK EE ES FI FR GR HR HU IE IT LT LU LV MT NL PL PT RO SE SI SK".split(" "));

/** Where most vehicles of our fleets are registered. */
export const COMMON_PLATE_COUNTRIES: readonly string[] = Object.keys(PLATE_SIGNS).slice(0, 8);
export const OTHER_PLATE_COUNTRIES: readonly string[] = Object.keys(PLATE_SIGNS).slice(8);

/** Plates without a country are German. */
export const plateCountryOf = (country: string | null | undefined): string => country?.trim().toUpperCase() || "DE";

export const plateSign = (country: string): string => PLATE_SIGNS[country] ?? country;

export const hasEuropeanBand = (country: string): boolean => EU.has(country);

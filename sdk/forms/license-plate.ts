const MAX_INPUT_LENGTH = 64;
const MAX_PLATE_LENGTH = 16;
const MIN_FOREIGN_PLATE_LENGTH = 3;

export type GermanPlateParts = {
  /** Where the vehicle is registered, for example "B" or "MÜ". */
  district: string;
  letters: string;
  digits: string;
  /** "E" for electric, "H" for historic vehicles. */
  suffix?: "E" | "H";
};

export type LicensePlateValidation = {
  isValid: boolean;
  normalized: string;
  display: string;
  reason?: "required" | "too_long" | "format";
};

export type LicensePlateOptions = {
  /** Two-letter code of the country that issued the plate. */
  country?: string;
  /** `DE` admits German plates only; the others read a plate as German first and then as any other. */
  region?: "DE" | "EU" | "DE-first";
};

/** Brings what people type into capitals, single blanks and plain hyphens. */
export function normalizeLicensePlateInput(input: string): string {
  return input
    .slice(0, MAX_INPUT_LENGTH)
    .trim()
    .toUpperCase()
    .replace(/[\u2010-\u2014\u2212]/g, "-")
    .replace(/[^A-Z0-9ÄÖÜ\- ]/g, "")
    .replace(/ +/g, " ")
    .replace(/ ?- ?/g, "-")
    .replace(/-+/g, "-")
    .trim();
}

/** Empty for German plates, the code in capitals for other countries, null for what is no country code. */
export function normalizePlateCountry(country?: string | null): string | null {
  const code = (country ?? "").toUpperCase();
  if (code === "" || code === "DE") return "";
  return /^[A-Z]{2}$/.test(code) ? code : null;
}

const separatedPlates = [
  /^([A-ZÄÖÜ]{1,3})-([A-Z]{1,2})[- ]?([1-9]\d{0,3}) ?([EH])?$/,
  /^([A-ZÄÖÜ]{1,3}) ([A-Z]{1,2}) ([1-9]\d{0,3}) ?([EH])?$/,
  /^([A-ZÄÖÜ]{1,3})-([A-Z]{1,2})-([1-9]\d{0,3})-?([EH])?$/,
];
const compactPlate = /^([A-ZÄÖÜ]{2,5})([1-9]\d{0,3})([EH])?$/;

/** Reads a German plate in any usual spelling, or gives null. */
export function parseGermanPlate(input: string): GermanPlateParts | null {
  const plate = normalizeLicensePlateInput(input);
  for (const pattern of separatedPlates) {
    const match = pattern.exec(plate);
    if (match) return toParts(match[1], match[2], match[3], match[4]);
  }
  if (plate.includes("-")) return null;

  const match = compactPlate.exec(plate.replaceAll(" ", ""));
  const letters = match?.[1];
  if (!match || !letters) return null;
  // Nothing tells where the district ends: "BAB 1" is far more often B-AB 1 than BA-B 1.
  for (const count of letters.length > 2 ? [2, 1] : [1]) {
    const parts = toParts(letters.slice(0, -count), letters.slice(-count), match[2], match[3]);
    if (formatGermanPlate(parts)) return parts;
  }
  return null;
}

function toParts(district = "", letters = "", digits = "", suffix?: string): GermanPlateParts {
  const parts: GermanPlateParts = { district, letters, digits };
  if (suffix === "E" || suffix === "H") parts.suffix = suffix;
  return parts;
}

/** The official spelling, such as "B-AB 123" or "M-XY 45E"; empty when the parts make no plate. */
export function formatGermanPlate({ district, letters, digits, suffix }: GermanPlateParts): string {
  const isPlate =
    /^[A-ZÄÖÜ]{1,3}$/.test(district) &&
    /^[A-Z]{1,2}$/.test(letters) &&
    /^[1-9]\d{0,3}$/.test(digits) &&
    (suffix === undefined || suffix === "E" || suffix === "H");
  return isPlate ? `${district}-${letters} ${digits}${suffix ?? ""}` : "";
}

/** The text to show and to store for a plate. */
export function displayLicensePlate(input: string, country?: string | null): string {
  const plate = normalizeLicensePlateInput(input);
  if (normalizePlateCountry(country)) return plate.replace(/^[- ]+|[- ]+$/g, "");
  const german = parseGermanPlate(plate);
  return german ? formatGermanPlate(german) : plate;
}

const foreignPlate = /^[A-Z0-9ÄÖÜ]+(?:[ -][A-Z0-9ÄÖÜ]+)*$/;
const looksGerman = /^[A-ZÄÖÜ]{1,3}[ -]+[A-ZÄÖÜ]{1,2}[ -]*\d{1,4}(?:[ -]?[A-ZÄÖÜ])?$/;

/** Checks a plate. A locale may stand for the options: German speakers are held to German plates. */
export function validateLicensePlate(
  input: string,
  options: string | LicensePlateOptions = {},
): LicensePlateValidation {
  const { country, region = "DE-first" } = typeof options === "string" ? optionsForLocale(options) : options;
  const plate = displayLicensePlate(input, country);
  const refuse = (reason: LicensePlateValidation["reason"]) => ({
    isValid: false,
    normalized: plate,
    display: plate,
    reason,
  });

  if (!plate) return refuse("required");
  if (plate.length > MAX_PLATE_LENGTH) return refuse("too_long");
  const issuer = normalizePlateCountry(country);
  if (issuer === null) return refuse("format");
  const isGerman = issuer === "" && parseGermanPlate(plate) !== null;
  // A plate that is German by its shape but breaks the rules is a slip, not a foreign plate.
  const mustBeGerman = issuer === "" && (region === "DE" || looksGerman.test(plate));
  const isForeign = plate.length >= MIN_FOREIGN_PLATE_LENGTH && foreignPlate.test(plate);
  if (!isGerman && (mustBeGerman || !isForeign)) return refuse("format");
  return { isValid: true, normalized: plate, display: plate };
}

function optionsForLocale(locale: string): LicensePlateOptions {
  return { region: locale.toLowerCase().startsWith("de") ? "DE" : "EU" };
}

/**
 * Reads a visitor's choices out of a path and gives null at the first check that fails, so a
 * caller gets all four fields or nothing. The path must match the pattern of its account type
 * before its query is parsed.
 */
export type EarningsCalculatorReturn = {
  accountType: "driver" | "fleet";
  city: string;
  vehicleTypeId: string;
  vehicleName: string;
};

const MAX_PATH_LENGTH = 2000;
const MAX_CITY_LENGTH = 100;
const MAX_VEHICLE_NAME_LENGTH = 120;

/**
 * Takes "de", "de-AT" or "sr-Latn". As a language must follow the first slash, a path that begins
 * with "//" never matches.
 */
const LOCALE_SEGMENT = "[a-z]{2}(?:-[A-Z][a-z]{3})?(?:-[A-Z]{2})?";
const RETURN_PATHS = {
  driver: new RegExp(`^/${LOCALE_SEGMENT}/driver/jobs\\?`),
  fleet: new RegExp(`^/${LOCALE_SEGMENT}/fleet/dispatch\\?`),
};

/**
 * The length counts surrounding spaces too, and the text is later returned with them.
 */
const isShortText = (text: string | null, maxLength: number): text is string =>
  text !== null && text.trim() !== "" && text.length <= maxLength;

/** What a visitor of the public earnings calculator chose there, read from the path that leads them in. */
export function parseEarningsCalculatorReturn(
  path: string | null | undefined,
  accountType: string,
): EarningsCalculatorReturn | null {
  if (accountType !== "driver" && accountType !== "fleet") return null;
  if (!path || path.length > MAX_PATH_LENGTH || path.includes("#") || !RETURN_PATHS[accountType].test(path))
    return null;
  const query = new URLSearchParams(path.slice(path.indexOf("?")));
  const city = query.get("workCity");
  const vehicleTypeId = query.get("vehicleTypeId") ?? "";
  const vehicleName = query.get("vehicleName");
  if (query.get("source") !== "earnings-calculator" || !/^[A-Za-z0-9_-]{1,100}$/.test(vehicleTypeId)) return null;
  if (!isShortText(city, MAX_CITY_LENGTH) || !isShortText(vehicleName, MAX_VEHICLE_NAME_LENGTH)) return null;
  return { accountType, city, vehicleTypeId, vehicleName };
}

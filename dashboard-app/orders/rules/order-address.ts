import { normalizeDisplayAddress } from "#app/runtime";

const GERMANY = /,\s*(?:Germany|Deutschland)\s*$/i;

/** German addresses need no country here; a missing one shows as a dash. */
export function stripCountrySuffix(address: string | undefined): string {
  return address?.replace(GERMANY, "").trim() || "-";
}

/** Street and number, or the name of the place. */
export function shortAddress(address: string | undefined): string {
  const stripped = stripCountrySuffix(address);
  return stripped.split(",")[0]?.trim() || stripped;
}

/** An address as stop lists show it; a missing one shows as a dash. */
export function displayAddress(address: string | undefined): string {
  return normalizeDisplayAddress(address ?? "") || "—";
}

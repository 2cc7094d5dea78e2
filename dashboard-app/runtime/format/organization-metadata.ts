export type OrganizationAddress = { street: string; city: string; postalCode: string; country: string };

export function isPlainObject(value: unknown): value is Record<string, unknown> {
  return typeof value === "object" && value !== null && !Array.isArray(value);
}

const textOf = (value: unknown) => (typeof value === "string" ? value : "");

/** A text without the space around it; empty for anything else. */
export const trimmedText = (value: unknown): string => textOf(value).trim();

/** An object, or the object that a JSON text holds; empty when there is none. */
export function parseJsonObject(value: unknown): Record<string, unknown> {
  if (isPlainObject(value)) return value;
  if (typeof value !== "string") return {};
  try {
    const parsed: unknown = JSON.parse(value);
    return isPlainObject(parsed) ? parsed : {};
  } catch {
    return {};
  }
}

/** The address in an organization's metadata; fields that are missing read empty. */
export function readMetadataAddress(metadata: unknown): OrganizationAddress {
  const { address } = parseJsonObject(metadata);
  const { street, city, postalCode, country } = isPlainObject(address) ? address : {};
  return { street: textOf(street), city: textOf(city), postalCode: textOf(postalCode), country: textOf(country) };
}

export const readMetadataPhone = (metadata: unknown): string => textOf(parseJsonObject(metadata).phone);
export const readMetadataVat = (metadata: unknown): string => textOf(parseJsonObject(metadata).vat);

/** A colour such as "#1d4ed8", else empty. */
export function normalizeBrandColor(value: unknown): string {
  const color = textOf(value).trim().toLowerCase();
  return /^#[0-9a-f]{6}$/.test(color) ? color : "";
}

export const readMetadataBrandColor = (metadata: unknown): string =>
  normalizeBrandColor(parseJsonObject(metadata).brandColor);

export function trimAddressFields({ street, city, postalCode, country }: OrganizationAddress): OrganizationAddress {
  return { street: street.trim(), city: city.trim(), postalCode: postalCode.trim(), country: country.trim() };
}

export function hasAnyAddressField({ street, city, postalCode, country }: OrganizationAddress): boolean {
  return [street, city, postalCode, country].some((field) => field !== "");
}

/** Whether two values say the same as JSON; none counts as an empty object. */
export function sameJson(a: unknown, b: unknown): boolean {
  return JSON.stringify(a ?? {}) === JSON.stringify(b ?? {});
}

export function toIdText(value: unknown): string | undefined {
  if (typeof value === "string") return value;
  return typeof value === "number" ? String(value) : undefined;
}

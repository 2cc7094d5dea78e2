import { isPlainObject, parseJsonObject, readMetadataAddress, trimmedText } from "#app/runtime";

/** To whom an organization's invoices are addressed. */
export type BillingDetails = { name: string; street: string; postalCode: string; city: string; country: string };
export type BillingDetailsField = keyof BillingDetails;

export const BILLING_DETAILS_FIELDS = ["name", "street", "postalCode", "city", "country"] as const;

const KEY = "billingDetails";

const detailsOf = (record: Record<string, unknown>): BillingDetails => ({
  name: trimmedText(record.name),
  street: trimmedText(record.street),
  postalCode: trimmedText(record.postalCode),
  city: trimmedText(record.city),
  country: trimmedText(record.country),
});

/** The details that are stored; a record without a name goes by the organization's own. */
export function readBillingDetails(metadata: unknown, organizationName: string): BillingDetails | null {
  const stored = parseJsonObject(metadata)[KEY];
  if (!isPlainObject(stored)) return null;
  const details = detailsOf(stored);
  if (Object.values(details).every((value) => !value)) return null;
  return { ...details, name: details.name || organizationName };
}

/** What the form begins with: the stored details, else the organization's own address. */
export function initialBillingDetails(metadata: unknown, organizationName: string): BillingDetails {
  const stored = readBillingDetails(metadata, organizationName);
  if (stored) return stored;
  const { billingAddress } = parseJsonObject(metadata);
  const address = isPlainObject(billingAddress) ? billingAddress : readMetadataAddress(metadata);
  const details = detailsOf({ ...address, name: organizationName });
  return { ...details, country: details.country || "DE" };
}

/** To whom the platform addresses invoices: without details, to the organization where it is. */
export function invoiceRecipient(metadata: unknown, organizationName: string): BillingDetails | null {
  const details = initialBillingDetails(metadata, organizationName);
  const isKnown = readBillingDetails(metadata, organizationName) || missingBillingDetails(details).length === 0;
  return isKnown ? details : null;
}

export const missingBillingDetails = (details: BillingDetails): BillingDetailsField[] =>
  BILLING_DETAILS_FIELDS.filter((field) => !details[field].trim());

/** An organization's free data with other billing details in them, or with none. */
export function withBillingDetails(metadata: unknown, details: BillingDetails | null): Record<string, unknown> {
  const { [KEY]: _, ...others } = parseJsonObject(metadata);
  return details ? { ...others, [KEY]: detailsOf(details) } : others;
}

import { BUSINESS_ORGANIZATION_SCHEMA } from "#app/onboarding/form-fields";
import { isPlainObject } from "#app/runtime";

export type PostalAddress = { street: string; postalCode: string; city: string; country: string };

const schema = BUSINESS_ORGANIZATION_SCHEMA();

/** The address for invoices in an organization's record, if it is whole. */
export function parseBillingAddress(record: Record<string, unknown>): PostalAddress | undefined {
  const { billingAddress } = record;
  if (!isPlainObject(billingAddress)) return undefined;
  const { street, postalCode, city, country } = billingAddress;
  // An address follows the same rules as a company's own; only the name is not part of it.
  const { data } = schema.safeParse({ name: "Billing", street, postalCode, city, country });
  return data && { street: data.street, postalCode: data.postalCode, city: data.city, country: data.country };
}

/** An address in one line, with its country's name or code. */
export const addressLine = ({ street, postalCode, city }: PostalAddress, country: string): string =>
  `${street}, ${postalCode} ${city}, ${country}`;

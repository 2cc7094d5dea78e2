/*
 * Maps the generated billing detail enum to string codes and sorts missing codes by where the
 * fleet enters them. A field first goes through the code table; the codes that result are then
 * split into company details, the billing email and a remainder.
 */
import { BillingDetailField } from "#sdk/gen/payments/v1/payments_common_pb";

const CODES = {
  [BillingDetailField.LEGAL_NAME]: "legal_name",
  [BillingDetailField.ADDRESS_LINE1]: "address_line1",
  [BillingDetailField.POSTAL_CODE]: "postal_code",
  [BillingDetailField.CITY]: "city",
  [BillingDetailField.COUNTRY_CODE]: "country_code",
  [BillingDetailField.VERIFIED_BILLING_EMAIL]: "verified_billing_email",
  [BillingDetailField.LEITWEG_ID]: "leitweg_id",
  [BillingDetailField.ELECTRONIC_ADDRESS]: "electronic_address",
  [BillingDetailField.ELECTRONIC_ADDRESS_SCHEME]: "electronic_address_scheme",
} as const;

export type BillingDetailCode = (typeof CODES)[keyof typeof CODES] | "unknown";

export const TMS_COMPANY_FIELD_CODES: readonly BillingDetailCode[] = [
  "legal_name",
  "address_line1",
  "postal_code",
  "city",
  "country_code",
];

/**
 * An enum value without an entry in the table becomes "unknown" instead of undefined, so callers
 * can count on getting a code.
 */
export const billingDetailCode = (field: BillingDetailField): BillingDetailCode =>
  CODES[field as keyof typeof CODES] ?? "unknown";

/** What is missing, by the place where it is entered. */
export function splitBillingDetails(missing: readonly BillingDetailCode[]) {
  const company = missing.filter((code) => TMS_COMPANY_FIELD_CODES.includes(code));
  const isEmailMissing = missing.includes("verified_billing_email");
  // The remainder is found by exclusion, so "unknown" ends up here too: ["city", "leitweg_id",
  // "unknown"] gives company ["city"] and format ["leitweg_id", "unknown"].
  const format = missing.filter((code) => !company.includes(code) && code !== "verified_billing_email");
  return { company, isEmailMissing, format };
}

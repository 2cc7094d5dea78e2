/*
 * Turns the billing readiness of a business into translation keys for a notice. Missing fields are
 * mapped to label keys, and the text key depends on whether there are such fields and whether the
 * viewer may manage billing.
 */
import { BillingReadinessStatus, BillingDetailField as Field } from "#sdk/gen/payments/v1/payments_common_pb";

const FIELD_KEYS = {
  [Field.LEGAL_NAME]: "legal_name",
  [Field.ADDRESS_LINE1]: "address_line1",
  [Field.POSTAL_CODE]: "postal_code",
  [Field.CITY]: "city",
  [Field.COUNTRY_CODE]: "country_code",
  [Field.VERIFIED_BILLING_EMAIL]: "verified_billing_email",
  [Field.LEITWEG_ID]: "leitweg_id",
  [Field.ELECTRONIC_ADDRESS]: "electronic_address",
  [Field.ELECTRONIC_ADDRESS_SCHEME]: "electronic_address_scheme",
  [Field.UNSPECIFIED]: "unknown",
} as const satisfies Record<Field, string>;

/** Keys of `dashboardOrderConfirm.billingReadiness`. */
export const billingFieldLabelKey = (field: Field) => `fields.${FIELD_KEYS[field] ?? "unknown"}` as const;

export type BillingReadinessNotice = {
  textKey: "description" | "memberDescription" | "descriptionGeneric" | "memberDescriptionGeneric";
  /**
   * Empty exactly when textKey is one of the two generic ones.
   */
  fieldKeys: ReturnType<typeof billingFieldLabelKey>[];
};

/** What a business still has to add before the platform can invoice it, as the viewer may hear it. */
export function billingReadinessNotice(
  readiness: { state: BillingReadinessStatus; missingFields: readonly Field[] } | null | undefined,
  { canManage }: { canManage: boolean },
): BillingReadinessNotice | null {
  // Missing readiness data yields no notice either, so nothing is claimed before the state is
  // known.
  if (readiness?.state !== BillingReadinessStatus.INCOMPLETE) return null;
  // Codes without a label share "fields.unknown"; the Set reduces several of them to one entry.
  const fieldKeys = [...new Set(readiness.missingFields.map(billingFieldLabelKey))];
  if (fieldKeys.length > 0) return { textKey: canManage ? "description" : "memberDescription", fieldKeys };
  return { textKey: canManage ? "descriptionGeneric" : "memberDescriptionGeneric", fieldKeys };
}

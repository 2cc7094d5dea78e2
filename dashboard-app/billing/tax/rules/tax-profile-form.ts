import { isPlainObject, parseJsonObject } from "#app/runtime";
import type { TaxProfile, TaxTreatment } from "./tax-profile";

/** Tax details as somebody fills them in. A company has a tax number, a VAT ID, or both. */
export type TaxProfileForm = {
  hasTaxNumber: boolean;
  taxNumber: string;
  hasVatId: boolean;
  vatId: string;
  taxTreatment: TaxTreatment;
  taxExemptionReason: string;
};

export const EMPTY_TAX_PROFILE_FORM: TaxProfileForm = {
  hasTaxNumber: false,
  taxNumber: "",
  hasVatId: false,
  vatId: "",
  taxTreatment: "standard",
  taxExemptionReason: "",
};

export type TaxProfileIssue =
  | "identifier_choice_required"
  | "tax_number_required"
  | "vat_id_required"
  | "vat_id_format"
  | "exemption_reason_required"
  | "mandate_required"
  | "mandate_unavailable";

export const normalizeVatId = (text: string): string => text.replace(/[\s.-]/g, "").toUpperCase();

/** A country code, then the number of that country. */
const VAT_ID = /^[A-Z]{2}[0-9A-Z+*]{2,13}$/;

export function validateTaxProfileForm(form: TaxProfileForm): TaxProfileIssue[] {
  const issues: TaxProfileIssue[] = [];
  const vatId = normalizeVatId(form.vatId);
  if (!form.hasTaxNumber && !form.hasVatId) issues.push("identifier_choice_required");
  if (form.hasTaxNumber && !form.taxNumber.trim()) issues.push("tax_number_required");
  if (form.hasVatId && !vatId) issues.push("vat_id_required");
  if (form.hasVatId && vatId && !VAT_ID.test(vatId)) issues.push("vat_id_format");
  if (form.taxTreatment === "exempt" && !form.taxExemptionReason.trim()) issues.push("exemption_reason_required");
  return issues;
}

export const formOfTaxProfile = (profile: TaxProfile): TaxProfileForm => ({
  hasTaxNumber: profile.taxNumber !== "",
  taxNumber: profile.taxNumber,
  hasVatId: profile.vatId !== "",
  vatId: profile.vatId,
  taxTreatment: profile.taxTreatment,
  taxExemptionReason: profile.taxExemptionReason,
});

/** What is sent: nothing of what is not ticked. */
export const taxProfileValues = (form: TaxProfileForm) => ({
  taxNumber: form.hasTaxNumber ? form.taxNumber.trim() : "",
  vatId: form.hasVatId ? normalizeVatId(form.vatId) : "",
  taxTreatment: form.taxTreatment,
  taxExemptionReason: form.taxTreatment === "exempt" ? form.taxExemptionReason.trim() : "",
});

/** Whether the stored details are those of the form. */
export const isStored = (form: TaxProfileForm, profile: TaxProfile | null | undefined): boolean =>
  JSON.stringify(profile && taxProfileValues(formOfTaxProfile(profile))) === JSON.stringify(taxProfileValues(form));

function firstText(fields: Record<string, unknown>, names: readonly string[]): string {
  for (const name of names) {
    const value = fields[name];
    if (typeof value === "string" && value.trim()) return value.trim();
  }
  return "";
}

type InitialIdentifiers = {
  profile: TaxProfile | null;
  /** What an organization says of itself elsewhere. */
  metadata: unknown;
  fallbackVatId?: string | undefined;
};

/** What the form begins with: the saved details, else the numbers that the organization has given elsewhere. */
export function resolveInitialTaxIdentifiers({ profile, metadata, fallbackVatId = "" }: InitialIdentifiers) {
  if (profile) return formOfTaxProfile(profile);
  const fields = parseJsonObject(metadata);
  const tax = isPlainObject(fields.tax) ? fields.tax : {};
  const taxNumber = firstText(tax, ["taxNumber"]) || firstText(fields, ["taxNumber", "steuerNumber", "steuernummer"]);
  const vatId =
    fallbackVatId.trim() ||
    firstText(tax, ["vatId"]) ||
    firstText(fields, ["vatId", "vat", "vatNumber", "vatIdentificationNumber"]);
  return { ...EMPTY_TAX_PROFILE_FORM, hasTaxNumber: taxNumber !== "", taxNumber, hasVatId: vatId !== "", vatId };
}

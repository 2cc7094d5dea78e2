/*
 * Translates between stored e-invoice preferences and the form that edits them. Stored values
 * become a form, the public sector switch adjusts it, and validation turns it back into values to
 * store or a single error. A Leitweg-ID and the XRechnung format go together for public buyers
 * throughout.
 */
import type { OrganizationEInvoicePreferences } from "#sdk/gen/payments/v1/invoicing_pb";
import { EInvoiceFormat } from "#sdk/gen/payments/v1/payments_common_pb";
import { parseLeitwegId } from "./leitweg-id";

const { AUTOMATIC, ZUGFERD, XRECHNUNG } = EInvoiceFormat;

export type EInvoiceForm = {
  formatPreference: EInvoiceFormat;
  /**
   * Not stored on its own: it is derived from the Leitweg-ID on loading.
   */
  publicSector: boolean;
  leitwegId: string;
  buyerReference: string;
};

type Preferences = Pick<OrganizationEInvoicePreferences, "formatPreference" | "leitwegId" | "buyerReference">;
export type EInvoiceFormError = "leitweg_required" | "leitweg_invalid" | "buyer_reference_required";
/**
 * The never fields make the two cases exclusive, so checking error is enough to narrow to values.
 */
export type EInvoiceFormResult = { values: Preferences; error?: never } | { values?: never; error: EInvoiceFormError };

/**
 * Unspecified or unfamiliar formats fall back to automatic.
 */
const knownFormat = (format: EInvoiceFormat) => (format === ZUGFERD || format === XRECHNUNG ? format : AUTOMATIC);

/** Whoever has a valid Leitweg-ID is a public buyer, and gets XRechnung. */
export function eInvoiceFormFromPreferences(stored: Preferences): EInvoiceForm {
  // An invalid stored id is shown as it was written, with the switch off; a valid one appears
  // normalized.
  const { normalized, isValid } = parseLeitwegId(stored.leitwegId);
  return {
    publicSector: isValid,
    formatPreference: isValid ? XRECHNUNG : knownFormat(stored.formatPreference),
    leitwegId: isValid ? normalized : stored.leitwegId,
    buyerReference: stored.buyerReference,
  };
}

/**
 * Switching off resets the format to automatic and drops the id, whatever was chosen before.
 */
export const withPublicSector = (form: EInvoiceForm, publicSector: boolean): EInvoiceForm =>
  publicSector
    ? { ...form, publicSector, formatPreference: XRECHNUNG }
    : { ...form, publicSector, formatPreference: AUTOMATIC, leitwegId: "" };

/** XRechnung is data alone and names the buyer by a reference. */
export const isStructuredDelivery = ({ publicSector, formatPreference }: EInvoiceForm): boolean =>
  publicSector || formatPreference === XRECHNUNG;

export const deliveredFormat = (form: EInvoiceForm): "xrechnung_xml" | "zugferd_pdf" =>
  isStructuredDelivery(form) ? "xrechnung_xml" : "zugferd_pdf";

/** What is to be stored, or the first thing that is wrong. */
export function validateLeitwegId(form: EInvoiceForm): EInvoiceFormResult {
  const buyerReference = form.buyerReference.trim();
  const { normalized, isValid, reason } = parseLeitwegId(form.leitwegId);
  if (form.publicSector) {
    // An empty id gets its own error; every other problem is reported as invalid.
    if (!isValid) return { error: reason === "required" ? "leitweg_required" : "leitweg_invalid" };
    return { values: { buyerReference, formatPreference: XRECHNUNG, leitwegId: normalized } };
  }
  // The reference is already trimmed, so blanks alone do not satisfy this.
  if (form.formatPreference === XRECHNUNG && !buyerReference) return { error: "buyer_reference_required" };
  return { values: { buyerReference, formatPreference: knownFormat(form.formatPreference), leitwegId: "" } };
}

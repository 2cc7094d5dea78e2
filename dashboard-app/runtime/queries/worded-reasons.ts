/*
 * Finds refusal reasons in a message that carries them only as text. The message is searched
 * twice: without its prefixes it is held against the known sentences, and as a whole it is
 * searched for names with underscores. The result is a plain list of strings, sentences first, and
 * it is not checked against the known reasons, so it may hold other names too.
 */
import type { RefusalReason } from "#sdk/errors";

/** How the platform words refusals to which it adds no reason. */
const SENTENCES: Partial<Record<RefusalReason, RegExp>> = {
  CANCELLATION_FEE_CHANGED: /^cancellation fee changed/,
  FLEET_VEHICLE_BOOKING_CONFLICT: /^fleet vehicle unavailable$/,
  INVOICE_CUSTOMER_INCOMPLETE: /^(?:customer:|customer billing email is required$)/,
  INVOICE_CUSTOMER_MISSING: /^select a CRM customer$/,
  INVOICE_CUSTOMER_UNAVAILABLE: /^(?:CRM customer is unavailable|select an active CRM customer from this workspace)$/,
  INVOICE_DUE_DATE_INVALID: /^due date (?:cannot precede issue date|is required)$/,
  INVOICE_EMPTY: /^add a customer or an invoice line before saving$/,
  INVOICE_ISSUER_BANK_MISSING: /^issuer bank details are required$/,
  INVOICE_ISSUER_BILLING_MISSING: /^issuer billing email and bank details are required$/,
  INVOICE_ISSUER_EMAIL_MISSING: /^issuer billing email is required$/,
  INVOICE_ISSUER_INCOMPLETE: /^(?:issuer:|issuer tax number|complete the document issuer)/,
  INVOICE_ISSUER_TAX_INCOMPLETE: /^complete the organization tax profile/,
  INVOICE_NUMBER_PREFIX_MISSING: /^configure an invoice number prefix$/,
  INVOICE_SERVICE_NOT_OVER: /^service period must be completed before invoicing$/,
  INVOICE_SERVICE_PERIOD_INVALID: /^(?:invalid service period|service start date is required)$/,
  INVOICE_STANDARDS_FAILED: /^invoice standards validation failed$/,
  NOT_FOUND: /not found/i,
  ORDER_DOCUMENT_ATTACHMENT_UPLOAD_UNAVAILABLE: /document attachment upload is unavailable/i,
  SUPPLIER_DETAILS_INCOMPLETE: /verified supplier (?:address is incomplete|name and email are required)/,
};

/** Marks before the platform's own words: "[failed_precondition] REASON: ". */
const PREFIXES = /^(?:\[[a-z_]+\]\s*)?(?:[A-Z_]+:\s+)?/;
/**
 * Needs at least one underscore, so ordinary words don't match. Capitals don't matter, and a find
 * keeps its own: "[failed_precondition] INVOICE_EMPTY: x" gives "failed_precondition" and
 * "INVOICE_EMPTY".
 */
const REASON_NAME = /[a-z]+(?:_[a-z]+)+/gi;

/** Reasons that stand in the platform's words alone: by their names, or as a sentence. Nobody else compares words. */
export function reasonsInWords(message: string): string[] {
  // Many of the sentences are anchored at the start, so a prefix left standing would hide them.
  // Both parts of the prefix are optional; a bare message stays as it is, apart from outer spaces.
  const sentence = message.replace(PREFIXES, "").trim();
  // More than one form may fit, and each adds its reason in the order of the table. "[not_found]
  // order not found" gives "NOT_FOUND" here, and the search for names adds "not_found".
  const worded = Object.entries(SENTENCES).flatMap(([reason, form]) => (form.test(sentence) ? reason : []));
  // `match` gives null, not an empty list, when it finds nothing.
  return [...worded, ...(message.match(REASON_NAME) ?? [])];
}

/*
 * Turns whatever was thrown into a text for the user. Errors from a call are looked up by their
 * reason, then by their code; errors thrown in the app itself are looked up by their message. What
 * no table knows ends in a general text or in the error's own message.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { byReason } from "#app/runtime";
import type { RefusalReason } from "#sdk/errors";
import type { useTranslations } from "#ui/environment";

export type InvoiceTranslator = ReturnType<typeof useTranslations<"fleetInvoices">>;
/**
 * Ties the tables below to existing translations, so a misspelled key does not compile.
 */
type Key = Parameters<InvoiceTranslator>[0];

/**
 * These must equal the thrown messages character for character. If the wording in
 * parseInvoiceAmount changes without this table, the user sees the English text.
 */
const OWN_MESSAGES: Record<string, Key> = {
  "Invalid quantity": "invalidQuantity",
  "Enter a non-negative amount with up to two decimal places.": "invalidAmount",
  "Quantity and unit price are out of range": "errors.details",
  "Invoice total is out of range": "errors.details",
  "At most 500 invoice lines are allowed": "errors.details",
  "One VAT category must use one exemption reason": "errors.details",
};

const REASONS: Partial<Record<RefusalReason, Key>> = {
  INVOICE_CUSTOMER_INCOMPLETE: "errors.customerDetails",
  INVOICE_CUSTOMER_MISSING: "selectCustomer",
  INVOICE_CUSTOMER_UNAVAILABLE: "errors.customerUnavailable",
  INVOICE_DUE_DATE_INVALID: "errors.dueDate",
  INVOICE_EMPTY: "errors.emptyDraft",
  INVOICE_ISSUER_BANK_MISSING: "errors.issuerBank",
  INVOICE_ISSUER_BILLING_MISSING: "errors.issuerBilling",
  INVOICE_ISSUER_EMAIL_MISSING: "errors.issuerEmail",
  INVOICE_ISSUER_INCOMPLETE: "errors.issuerDetails",
  INVOICE_ISSUER_TAX_INCOMPLETE: "errors.issuerTax",
  INVOICE_NUMBER_PREFIX_MISSING: "errors.numberPrefix",
  INVOICE_SERVICE_NOT_OVER: "errors.futureService",
  INVOICE_SERVICE_PERIOD_INVALID: "errors.servicePeriod",
  INVOICE_STANDARDS_FAILED: "errors.standards",
};

/**
 * Used when no reason matches. A code tells just the kind of failure, so several share one text.
 */
const CODES: Partial<Record<Code, Key>> = {
  [Code.Aborted]: "errors.conflict",
  [Code.Unavailable]: "errors.unavailable",
  [Code.DeadlineExceeded]: "errors.unavailable",
  [Code.PermissionDenied]: "errors.access",
  [Code.Unauthenticated]: "errors.access",
  [Code.InvalidArgument]: "errors.details",
  [Code.FailedPrecondition]: "errors.details",
};

/** Says what went wrong, and where it can what to do about it. */
export function mapFleetInvoiceError(error: unknown, t: InvoiceTranslator): string {
  if (!(error instanceof ConnectError)) {
    if (!(error instanceof Error)) return t("error");
    const key = OWN_MESSAGES[error.message];
    // An unlisted message is passed through unchanged. The CSV import relies on this, as it throws
    // texts that are already translated.
    return key ? t(key) : error.message;
  }
  return t(byReason(error, REASONS) ?? CODES[error.code] ?? "error");
}

import { Code, ConnectError } from "@connectrpc/connect";
import type { useTranslations } from "#ui/environment";

export type InvoiceTranslator = ReturnType<typeof useTranslations<"fleetInvoices">>;
type Key = Parameters<InvoiceTranslator>[0];

const OWN_MESSAGES: Record<string, Key> = {
  "Invalid quantity": "invalidQuantity",
  "Enter a non-negative amount with up to two decimal places.": "invalidAmount",
  "Quantity and unit price are out of range": "errors.details",
  "Invoice total is out of range": "errors.details",
  "At most 500 invoice lines are allowed": "errors.details",
  "One VAT category must use one exemption reason": "errors.details",
};

/** What the platform says, and the text for it; a message ending in "…" is only a beginning. */
const SERVER_MESSAGES: [message: string, key: Key][] = [
  ["issuer bank details are required", "errors.issuerBank"],
  ["issuer billing email is required", "errors.issuerEmail"],
  ["issuer billing email and bank details are required", "errors.issuerBilling"],
  ["complete the organization tax profile…", "errors.issuerTax"],
  ["issuer:…", "errors.issuerDetails"],
  ["issuer tax number…", "errors.issuerDetails"],
  ["complete the document issuer…", "errors.issuerDetails"],
  ["configure an invoice number prefix", "errors.numberPrefix"],
  ["add a customer or an invoice line before saving", "errors.emptyDraft"],
  ["CRM customer is unavailable", "errors.customerUnavailable"],
  ["select an active CRM customer from this workspace", "errors.customerUnavailable"],
  ["customer:…", "errors.customerDetails"],
  ["customer billing email is required", "errors.customerDetails"],
  ["select a CRM customer", "selectCustomer"],
  ["invalid service period", "errors.servicePeriod"],
  ["service start date is required", "errors.servicePeriod"],
  ["service period must be completed before invoicing", "errors.futureService"],
  ["due date cannot precede issue date", "errors.dueDate"],
  ["due date is required", "errors.dueDate"],
  ["invoice standards validation failed", "errors.standards"],
];

const CODES: Partial<Record<Code, Key>> = {
  [Code.Aborted]: "errors.conflict",
  [Code.Unavailable]: "errors.unavailable",
  [Code.DeadlineExceeded]: "errors.unavailable",
  [Code.PermissionDenied]: "errors.access",
  [Code.Unauthenticated]: "errors.access",
  [Code.InvalidArgument]: "errors.details",
  [Code.FailedPrecondition]: "errors.details",
};

/** Marks that a server puts before its own words: "[failed_precondition] REASON: ". */
const PREFIXES = /^(?:\[[a-z_]+\]\s*)?(?:[A-Z_]+:\s+)?/;

/** Says what went wrong, and where it can what to do about it. */
export function mapFleetInvoiceError(error: unknown, t: InvoiceTranslator): string {
  if (!(error instanceof ConnectError)) {
    if (!(error instanceof Error)) return t("error");
    const key = OWN_MESSAGES[error.message];
    return key ? t(key) : error.message;
  }
  const message = error.rawMessage.replace(PREFIXES, "").trim();
  const known = SERVER_MESSAGES.find(([text]) =>
    text.endsWith("…") ? message.startsWith(text.slice(0, -1)) : message === text,
  );
  return t(known?.[1] ?? CODES[error.code] ?? "error");
}

/*
 * Decides whether a draft may be saved and whether it may be issued. Saving is lenient: checkDraft
 * asks for a customer or a line, a usable account and lines that can be totalled. Issuing is
 * strict and is judged twice, by issueProblems, which collects what it finds for a preview, and by
 * assertIssuable, which throws at the first hit. Both build on setupOf and brokenRules but spell
 * out their customer and date rules separately, so a change to one has to be weighed in the other.
 */
import { Code } from "@connectrpc/connect";
import type { RefusalReason } from "#sdk/errors";
import { CrmRecordStatus } from "#sdk/gen/crm/v1/crm_pb";
import {
  type FleetInvoiceCustomer,
  type FleetInvoiceDraft,
  FleetInvoiceIssueProblem,
  FleetInvoiceSetupRequirement,
  FleetInvoiceTaxCheck,
} from "#sdk/gen/payments/v1/fleet_invoice_pb";
import { EInvoiceFormat } from "#sdk/gen/payments/v1/payments_common_pb";
import { computeInvoiceTotals } from "#sdk/invoicing";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { invalid, refusal } from "../rpc/refusal";
import { issuerOf } from "./document-issuer";
import { settingsOf, unready } from "./invoice-records";

const Problem = FleetInvoiceIssueProblem;
const Requirement = FleetInvoiceSetupRequirement;

/** What a fleet lacks before it can issue invoices. */
export function setupOf(backend: Backend, caller: Pick<Caller, "organizationId">) {
  const issuer = issuerOf(backend, caller.organizationId);
  const { payeeIban, payeeName } = settingsOf(backend, caller.organizationId);
  // Either number is enough.
  const hasTaxNumber = Boolean(issuer.vatId || issuer.taxNumber);
  const { MISSING, UNCHECKED, VAT_REJECTED, PASSED } = FleetInvoiceTaxCheck;
  const vatCheck = backend.store.verificationCases.get(caller.organizationId)?.vatValidationResult?.status;
  // Only the two named results count against the fleet; no verification case, or another status,
  // ends in PASSED. The chain relies on UNCHECKED and VAT_REJECTED being non-zero enum values,
  // since a zero would fall through to the next branch.
  const checked = (vatCheck === "unavailable" && UNCHECKED) || (vatCheck === "invalid" && VAT_REJECTED) || PASSED;
  // A missing number outranks the result of the check, so TAX and VERIFICATION are never required
  // together.
  const taxCheck = hasTaxNumber ? checked : MISSING;
  // A missing contact email is left out of COMPANY because it has a requirement of its own;
  // otherwise one gap would be reported twice.
  const requirements = [
    issuer.missingFields.some((field) => field !== "contact_email") && Requirement.COMPANY,
    !issuer.contactEmail && Requirement.EMAIL,
    !hasTaxNumber && Requirement.TAX,
    taxCheck !== MISSING && taxCheck !== PASSED && Requirement.VERIFICATION,
    !(payeeIban && payeeName) && Requirement.BANK,
  ].filter((requirement) => requirement !== false);
  return { requirements, taxCheck };
}

/** Refuses a draft that nobody could go on with. It may still lack what the customer will need. */
export function checkDraft(
  { store }: Backend,
  caller: Caller,
  draft: FleetInvoiceDraft | undefined,
): FleetInvoiceDraft {
  // Either part alone is enough: a customer without lines can be saved, and so can lines without a
  // customer.
  if (!draft || (!draft.customer?.crmAccountId && draft.lines.length === 0)) {
    throw refusal(Code.InvalidArgument, "INVOICE_EMPTY", "add a customer or an invoice line before saving");
  }
  const accountId = draft.customer?.crmAccountId ?? "";
  const account = store.crmAccounts.get(accountId);
  // An unknown account, one of another organization and an archived one all get the same answer.
  const isKnown = account?.organizationId === caller.organizationId && account.status !== CrmRecordStatus.ARCHIVED;
  // Applies only when an account is named, as a draft may be saved before its customer is chosen.
  if (accountId && !isKnown) throw unready("CRM customer is unavailable", "INVOICE_CUSTOMER_UNAVAILABLE");
  const { servicePeriodStart: start, servicePeriodEnd: end } = draft;
  // Compared only when both days are given. A period of a single day, with equal start and end, is
  // valid.
  if (start && end && end < start) {
    throw refusal(Code.InvalidArgument, "INVOICE_SERVICE_PERIOD_INVALID", "invalid service period");
  }
  // Called for its refusal, not its result: lines that cannot be totalled stop here, so a draft
  // that has passed can have its gross reckoned later.
  totalsOf(draft);
  return draft;
}

export function totalsOf(draft: FleetInvoiceDraft) {
  try {
    return computeInvoiceTotals(draft.lines);
  } catch (error) {
    // Turns a failure of the calculation into a refusal that the client can read, instead of an
    // internal error.
    throw invalid(error instanceof Error ? error.message : "the lines are invalid");
  }
}

/**
 * The second address line is optional; the other parts must all be filled.
 */
const isAddressComplete = ({ legalName, address }: FleetInvoiceCustomer) =>
  Boolean(legalName && address?.line1 && address.postalCode && address.city && address.countryCode);

/** The rules of the e-invoice standard that a draft breaks. */
export function brokenRules({ lines }: FleetInvoiceDraft): string[] {
  // Descriptions and exemption reasons made of blanks count as missing. The reason is demanded
  // only on lines of tax category E.
  return [
    lines.length === 0 && "BR-16",
    lines.some(({ description }) => !description.trim()) && "BR-25",
    lines.some((line) => line.vatCategoryCode === "E" && !line.vatExemptionReason.trim()) && "BR-E-10",
  ].filter((rule) => rule !== false);
}

/** Everything that keeps a draft from being issued today. */
export function issueProblems(backend: Backend, caller: Caller, draft: FleetInvoiceDraft, today: string) {
  const { customer } = draft;
  // Reports several problems side by side. A service period that ends today and a due date of
  // today are both accepted.
  return [
    setupOf(backend, caller).requirements.length > 0 && Problem.SETUP_INCOMPLETE,
    !(customer && isAddressComplete(customer)) && Problem.CUSTOMER_ADDRESS_INCOMPLETE,
    !customer?.email && Problem.CUSTOMER_EMAIL_MISSING,
    customer?.format === EInvoiceFormat.XRECHNUNG && !customer.buyerReference && Problem.XRECHNUNG_DETAILS_MISSING,
    draft.servicePeriodEnd > today && Problem.SERVICE_DATE_IN_FUTURE,
    Boolean(draft.dueDate) && draft.dueDate < today && Problem.DUE_DATE_PASSED,
    brokenRules(draft).length > 0 && Problem.STANDARDS_FAILED,
  ].filter((problem) => problem !== false);
}

/** Refuses to issue a draft, with the first thing that is wrong. */
export function assertIssuable(backend: Backend, caller: Caller, draft: FleetInvoiceDraft, today: string): void {
  const { requirements } = setupOf(backend, caller);
  const lacks = (requirement: FleetInvoiceSetupRequirement) => requirements.includes(requirement);
  const { customer, servicePeriodStart, servicePeriodEnd, dueDate } = draft;
  const lacksIdentity = lacks(Requirement.TAX) || lacks(Requirement.VERIFICATION);
  const lacksReference = customer?.format === EInvoiceFormat.XRECHNUNG && !customer.buyerReference;
  // The order decides what the user is told first. The row for email and bank together must lead:
  // if both are lacking, either single row would match as well and hide half of the problem. All
  // conditions are evaluated up front, so each has to bear a missing customer. Without an end day,
  // the start day decides whether the service is over.
  const problems: [isThere: boolean, reason: RefusalReason, message: string][] = [
    [
      lacks(Requirement.EMAIL) && lacks(Requirement.BANK),
      "INVOICE_ISSUER_BILLING_MISSING",
      "issuer billing email and bank details are required",
    ],
    [lacks(Requirement.BANK), "INVOICE_ISSUER_BANK_MISSING", "issuer bank details are required"],
    [lacks(Requirement.EMAIL), "INVOICE_ISSUER_EMAIL_MISSING", "issuer billing email is required"],
    [lacksIdentity, "INVOICE_ISSUER_TAX_INCOMPLETE", "complete the organization tax profile before issuing invoices"],
    [lacks(Requirement.COMPANY), "INVOICE_ISSUER_INCOMPLETE", "complete the document issuer details"],
    [!customer?.crmAccountId, "INVOICE_CUSTOMER_MISSING", "select a CRM customer"],
    [
      customer !== undefined && !isAddressComplete(customer),
      "INVOICE_CUSTOMER_INCOMPLETE",
      "customer: the address is incomplete",
    ],
    [!customer?.email, "INVOICE_CUSTOMER_INCOMPLETE", "customer billing email is required"],
    [lacksReference, "INVOICE_CUSTOMER_INCOMPLETE", "customer: buyer reference"],
    [!servicePeriodStart, "INVOICE_SERVICE_PERIOD_INVALID", "service start date is required"],
    [
      (servicePeriodEnd || servicePeriodStart) > today,
      "INVOICE_SERVICE_NOT_OVER",
      "service period must be completed before invoicing",
    ],
    [!dueDate, "INVOICE_DUE_DATE_INVALID", "due date is required"],
    [dueDate < today, "INVOICE_DUE_DATE_INVALID", "due date cannot precede issue date"],
    [brokenRules(draft).length > 0, "INVOICE_STANDARDS_FAILED", "invoice standards validation failed"],
  ];
  // When no row matches, the empty array leaves message undefined and the function returns
  // quietly.
  const [, reason, message] = problems.find(([isThere]) => isThere) ?? [];
  if (message) throw unready(message, reason);
}

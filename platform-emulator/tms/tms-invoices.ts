/*
 * Lists a fleet's contract invoices, takes payments for them and answers for the payment
 * provider's form. No timer runs: invoicesOf settles what has fallen due by the clock each time
 * invoices are read, so the RPC methods go through it before they look at a status. An attempt is
 * kept in store.values under the invoice id, and a second entry leads from the payment id back to
 * the invoice for answerTmsPayment. Both ways of settling an invoice, by time and by confirmation,
 * end in charge.
 */
import { randomBytes, randomUUID } from "node:crypto";
import { timestampDate, timestampFromDate } from "@bufbuild/protobuf/wkt";
import { Code, type HandlerContext, type ServiceImpl } from "@connectrpc/connect";
import type { FleetBillingService } from "#sdk/gen/payments/v1/fleet_billing_pb";
import {
  type TmsInvoice,
  TmsInvoiceStatus,
  TmsPaymentAttemptStatus,
  TmsPaymentMethodType,
} from "#sdk/gen/payments/v1/tms_contract_pb";
import type { Backend } from "../backend";
import { callerWith } from "../rpc/caller-context";
import { notFound, refusal } from "../rpc/refusal";
import { contractOf } from "./tms-contract-service";
import { addDays } from "./tms-months";

const { PAID, OPEN, COLLECTING, ACTION_REQUIRED, FAILED, OVERDUE, CREDITED } = TmsInvoiceStatus;
const { REQUIRES_ACTION, PROCESSING, DECLINED, SCHEDULED } = TmsPaymentAttemptStatus;
/**
 * COLLECTING counts as unpaid, since the money is still on its way and the full gross amount stays
 * outstanding.
 */
const UNPAID = [OPEN, COLLECTING, ACTION_REQUIRED, FAILED, OVERDUE];

/** How long a card takes to pay. */
const CARD_MS = 4_000;
const BANK_DAYS = 3;

type Attempt = { intentId: string; clientSecret: string; startedAt: string; isCard: boolean };

const attemptKey = (invoiceId: string) => `tms-payment/${invoiceId}`;
const intentKey = (intentId: string) => `tms-payment-intent/${intentId}`;
/** How often an invoice was collected; more than once is a fault. */
export const chargesKey = (invoiceId: string) => `tms-charges/${invoiceId}`;

export const isTmsInvoiceUnpaid = ({ status }: TmsInvoice) => UNPAID.includes(status);

/**
 * Marks the given invoice object as paid and counts the collection. Callers check the status
 * first, because charge itself would count a paid invoice again.
 */
function charge({ store }: Backend, invoice: TmsInvoice): void {
  store.values.set(chargesKey(invoice.id), Number(store.values.get(chargesKey(invoice.id)) ?? 0) + 1);
  invoice.status = PAID;
  invoice.collectionAt = undefined;
}

/** The invoices of a fleet as they stand now, the newest first. */
export function invoicesOf(backend: Backend, organizationId: string): TmsInvoice[] {
  const { store, clock } = backend;
  const now = clock.now();
  const invoices = store.tmsInvoices.list(organizationId);
  for (const invoice of invoices) {
    const attempt = store.values.get(attemptKey(invoice.id)) as Attempt | undefined;
    // Only these two are settled by the passing of time. ACTION_REQUIRED, for one, waits until the
    // payer confirms through answerTmsPayment.
    if (invoice.status !== COLLECTING && invoice.status !== OPEN) continue;
    // A set collection date wins over a card attempt. An attempt begun at 12:00:00 pays on the
    // first read at or after 12:00:04; with neither, the invoice stays as it is.
    const paysAt = invoice.collectionAt
      ? timestampDate(invoice.collectionAt).getTime()
      : attempt && Date.parse(attempt.startedAt) + CARD_MS;
    if (paysAt && paysAt <= now.getTime()) charge(backend, invoice);
  }
  // Seconds are bigint and sort needs a number, hence the conversion. An invoice without a start
  // counts as 0 and sorts behind the dated ones.
  return invoices.sort((one, other) => Number((other.periodStart?.seconds ?? 0n) - (one.periodStart?.seconds ?? 0n)));
}

/** What fleets were billed for their contracts, and how they pay by hand. */
export function tmsInvoiceMethods(backend: Backend): Partial<ServiceImpl<typeof FleetBillingService>> {
  const { store, clock } = backend;

  // Runs invoicesOf, so the status it hands back is already settled for the current time. An id
  // that is not among the organization's invoices is refused as not found.
  function find(context: HandlerContext, organizationId: string, invoiceId: string): TmsInvoice {
    const caller = callerWith(context, "fleetBilling", organizationId);
    const invoice = invoicesOf(backend, caller.organizationId).find(({ id }) => id === invoiceId);
    if (!invoice) throw notFound("invoice");
    return invoice;
  }

  return {
    listTmsInvoices: ({ organizationId }, context) => ({
      invoices: invoicesOf(backend, callerWith(context, "fleetBilling", organizationId).organizationId),
    }),

    getTmsInvoicePayment: ({ organizationId, invoiceId }, context) => {
      const invoice = find(context, organizationId, invoiceId);
      const attempt = store.values.get(attemptKey(invoiceId)) as Attempt | undefined;
      // The secret is handed out only while the payer has to confirm; at other times the field is
      // an empty string.
      const isWaiting = invoice.status === ACTION_REQUIRED;
      return {
        outstandingCents: isTmsInvoiceUnpaid(invoice) ? invoice.grossCents : 0n,
        currency: invoice.currency,
        invoiceNumber: invoice.number,
        clientSecret: (isWaiting && attempt?.clientSecret) || "",
        status: invoice.lastPaymentStatus,
      };
    },

    payTmsInvoice: ({ organizationId, invoiceId }, context) => {
      const invoice = find(context, organizationId, invoiceId);
      // What is paid or being collected is not charged a second time.
      if ([PAID, CREDITED, COLLECTING].includes(invoice.status)) {
        return { status: PROCESSING, ...(invoice.collectionAt && { collectionAt: invoice.collectionAt }) };
      }
      const contract = contractOf(backend, callerWith(context, "fleetBilling").organizationId);
      const method = contract?.paymentMethod;
      if (!method?.active) {
        throw refusal(Code.FailedPrecondition, "PAYMENT_METHOD_REQUIRED", "a payment method is missing");
      }
      if (method.method === TmsPaymentMethodType.SEPA_DEBIT) {
        // The debit is only scheduled here; invoicesOf makes it PAID when a read falls on or after
        // the collection date.
        invoice.status = COLLECTING;
        invoice.lastPaymentStatus = SCHEDULED;
        invoice.collectionAt = timestampFromDate(addDays(clock.now(), BANK_DAYS));
        return { status: SCHEDULED, collectionAt: invoice.collectionAt };
      }
      // The card's last digits choose the outcome: 0002 is declined before an attempt is stored
      // and leaves the invoice's status alone, 3220 asks the payer to confirm, and other cards go
      // to COLLECTING.
      if (method.last4 === "0002") {
        invoice.lastPaymentStatus = DECLINED;
        return { status: DECLINED };
      }
      const { clientSecret } = beginAttempt(backend, invoice);
      const asksPayer = method.last4 === "3220";
      invoice.status = asksPayer ? ACTION_REQUIRED : COLLECTING;
      invoice.lastPaymentStatus = asksPayer ? REQUIRES_ACTION : PROCESSING;
      return asksPayer ? { status: REQUIRES_ACTION, clientSecret } : { status: PROCESSING };
    },
  };
}

/** Begins a payment that the provider's form may have to confirm. */
export function beginAttempt({ store, clock }: Pick<Backend, "store" | "clock">, { id }: TmsInvoice): Attempt {
  // Taking the dashes out leaves hexadecimal digits only, the form that the path pattern in
  // answerTmsPayment accepts.
  const intentId = `pi_tms${randomUUID().replaceAll("-", "")}`;
  const clientSecret = `${intentId}_secret_${randomBytes(12).toString("hex")}`;
  const attempt: Attempt = { intentId, clientSecret, startedAt: clock.now().toISOString(), isCard: true };
  store.values.set(attemptKey(id), attempt);
  store.values.set(intentKey(intentId), id);
  return attempt;
}

/** What the provider's form does with a payment: `GET /pay/<payment>` reads it, `POST` with `action` "pay" confirms it. */
export async function answerTmsPayment(backend: Backend, request: Request): Promise<Response | null> {
  const { store } = backend;
  const [, intentId = ""] = /^\/pay\/(pi_tms[0-9a-f]+)$/.exec(new URL(request.url).pathname) ?? [];
  const invoice = store.tmsInvoices.get(String(store.values.get(intentKey(intentId)) ?? ""));
  if (!invoice) return null;
  const isPaying = request.method === "POST" && new URLSearchParams(await request.text()).get("action") === "pay";
  // A repeated confirmation finds the invoice paid and only reports it, so the payment is not
  // counted twice.
  if (isPaying && isTmsInvoiceUnpaid(invoice)) charge(backend, invoice);
  return Response.json({ id: intentId, status: invoice.status === PAID ? "succeeded" : "requires_action" });
}

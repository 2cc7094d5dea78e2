/*
 * Builds what the user sees around batches of invoices, reminders and payments: the rows to
 * approve beforehand and the lines that tell the outcome afterwards. The three approval builders
 * work alike: they check the input, look up every entry in the index, and return undefined for the
 * whole batch if one entry is missing or incomplete. Rows are numbered from 1 in the order of the
 * input, and totalOf adds them up if they share a currency. After the run, buildBatchResult reads
 * the tool's output through linesOf and drops a list that would say nothing new.
 */
import { z } from "zod";
import { formatMoney } from "#app/runtime";
import {
  type AgentInvoice,
  type AgentInvoicePreview,
  agentInvoiceRunSchema,
  agentPaymentRunSchema,
  agentReminderRunSchema,
} from "#sdk/agent";
import { toolErrorKey } from "../tools/activity";
import { formatAgentDateTime } from "../tools/agent-phrase";
import type { AgentEntityIndex } from "../tools/entity-index";

type Amount = { cents: number; currency: string };

const DEFAULT_CURRENCY = "EUR";

/** The sum of a batch; none where it would mix currencies. */
function totalOf(amounts: readonly Amount[], locale: string): string | undefined {
  // The first entry sets the currency that the others must match. An empty list has no first entry
  // and so no total.
  const [first] = amounts;
  if (!first || amounts.some(({ currency }) => currency !== first.currency)) return undefined;
  return formatMoney(
    amounts.reduce((sum, { cents }) => sum + cents, 0),
    first.currency,
    locale,
  );
}

/**
 * Formats a date without a time. The callers treat an empty result as a date that is missing or
 * cannot be read.
 */
const day = (date: string | null | undefined, locale: string) => formatAgentDateTime(date, undefined, locale);

export type InvoiceApprovalMode = "draft" | "issue" | "issue_and_send";
export type LeftOut =
  { kind: "unpriced"; orderRef: string } | { kind: "customer"; customerName: string; problem: string };

/**
 * An empty batch fails here, so the builder does not offer a card without rows.
 */
const invoicesInput = z.object({
  invoices: z.array(z.object({ previewId: z.string() })).min(1),
  send: z.boolean().nullish(),
});

/** Invoices that are to be drafted or issued. A batch is offered whole or not at all. */
export function buildInvoiceApprovalView(tool: string, input: unknown, index: AgentEntityIndex, locale: string) {
  // `data` is undefined when the check fails, which leads to the same refusal as an unknown
  // preview.
  const checked = invoicesInput.safeParse(input).data;
  const found = checked?.invoices.map(({ previewId }) => index.invoicePreviews.get(previewId));
  // The lookup leaves undefined in the place of an unknown preview, and one such gap is enough to
  // refuse the batch: ["p1", "p3"] without a p3 gives no view at all.
  if (!checked || !found || found.includes(undefined)) return undefined;
  // Removes nothing after the check above; it narrows the type for the compiler.
  const previews = found.filter((preview): preview is AgentInvoicePreview => preview !== undefined);
  // Only an explicit false holds back the sending; null or a missing value means issue and send.
  // For drafts `send` plays no part.
  const mode: InvoiceApprovalMode =
    tool === "invoices_create_drafts" ? "draft" : checked.send === false ? "issue" : "issue_and_send";
  const money = (cents: number, currency: string) => formatMoney(cents, currency || DEFAULT_CURRENCY, locale);
  return {
    mode,
    rows: previews.map((preview, at) => {
      const { from, to } = preview.servicePeriod ?? {};
      // The set folds a period that starts and ends on the same day into one date, and the filter
      // drops a missing end, so no dash is left hanging.
      const period = [...new Set([day(from, locale), day(to, locale)])].filter(Boolean).join(" – ");
      return {
        number: at + 1,
        customerName: preview.customerName,
        orderCount: preview.orderCount,
        servicePeriod: period || undefined,
        gross: money(preview.grossCents, preview.currency),
        net: money(preview.netCents, preview.currency),
        tax: money(preview.taxCents, preview.currency),
        recipient: preview.recipient ?? undefined,
        dueOn: day(preview.dueOn, locale),
        problems: preview.problems,
      };
    }),
    total: totalOf(
      previews.map(({ grossCents: cents, currency }) => ({ cents, currency })),
      locale,
    ),
    leftOut: leftOutOf(
      index,
      previews.map(({ previewId }) => previewId),
    ),
  };
}

/** What cannot be billed with this batch: orders without a price, customers without an invoice. */
function leftOutOf({ billableCustomers }: AgentEntityIndex, billed: readonly string[]): LeftOut[] {
  return billableCustomers.flatMap(
    ({ customerName, previewId, problems, unpricedOrderRefs, unavailable }): LeftOut[] => {
      // A customer in this batch is not left out himself, but his orders without a price are. With
      // none of those he adds nothing.
      if (previewId && billed.includes(previewId)) {
        return unpricedOrderRefs.map((orderRef) => ({ kind: "unpriced", orderRef }));
      }
      // Being unavailable goes before the listed problems, of which just the first is told.
      const problem = unavailable ? "unavailable" : problems[0];
      // A customer with a preview that is not in the batch could be billed and was simply not
      // chosen, so he is not listed.
      return problem && !previewId ? [{ kind: "customer", customerName, problem }] : [];
    },
  );
}

type OpenInvoice = AgentInvoice & { number: string; openCents: number };

/**
 * Asks for a number to name the invoice by and an amount to show. It looks at the type of the
 * amount and not its size, so 0 passes.
 */
const isOpen = (invoice: AgentInvoice | undefined): invoice is OpenInvoice =>
  typeof invoice?.number === "string" && invoice.number !== "" && typeof invoice.openCents === "number";

const remindersInput = z.object({ invoiceIds: z.array(z.string()).min(1), note: z.string().nullish() });

export function buildReminderApprovalView(input: unknown, index: AgentEntityIndex, locale: string) {
  const checked = remindersInput.safeParse(input).data;
  const found = checked?.invoiceIds.map((id) => index.invoices.get(id));
  // One invoice without a next reminder level refuses the whole batch, as the row could not say
  // which reminder goes out. A level of 0 counts as none.
  if (!checked || !found?.every((invoice) => isOpen(invoice) && Boolean(invoice.nextReminderLevel))) return undefined;
  // Every invoice has passed isOpen by now, so this drops none and just narrows the type.
  const invoices = found.filter(isOpen);
  const currencyOf = ({ currency }: AgentInvoice) => currency || DEFAULT_CURRENCY;
  return {
    rows: invoices.map((invoice, at) => ({
      number: at + 1,
      invoiceId: invoice.invoiceId,
      invoiceNumber: invoice.number,
      customerName: invoice.customerName ?? undefined,
      open: formatMoney(invoice.openCents, currencyOf(invoice), locale),
      level: invoice.nextReminderLevel ?? 0,
      dueOn: day(invoice.dueOn, locale),
      daysOverdue: invoice.daysOverdue ?? 0,
      lastOn: day(invoice.lastReminderOn, locale),
    })),
    total: totalOf(
      invoices.map((invoice) => ({ cents: invoice.openCents, currency: currencyOf(invoice) })),
      locale,
    ),
    note: checked.note?.trim() || undefined,
  };
}

/**
 * An amount that is given must be above zero, and one bad amount fails the whole input. Leaving it
 * out is allowed and means the full open amount.
 */
const paymentsInput = z.object({
  payments: z
    .array(
      z.object({
        invoiceId: z.string(),
        amountEur: z.number().positive().nullish(),
        paymentDate: z.string().nullish(),
        reference: z.string().nullish(),
      }),
    )
    .min(1),
});

export function buildPaymentApprovalView(input: unknown, index: AgentEntityIndex, locale: string) {
  const payments = paymentsInput.safeParse(input).data?.payments;
  const found = payments?.map(({ invoiceId }) => index.invoices.get(invoiceId));
  if (!payments || !found?.every(isOpen)) return undefined;
  // Without its date a payment would read as received today.
  if (payments.some(({ paymentDate }) => paymentDate?.trim() && !day(paymentDate, locale))) return undefined;
  const rows = payments.map(({ amountEur, paymentDate, reference }, at) => {
    // `found` was mapped from `payments` and not filtered, so the same position belongs to the
    // same payment.
    const invoice = found[at] as OpenInvoice;
    const currency = invoice.currency || DEFAULT_CURRENCY;
    // Compares in whole cents, so that `full` below is exact: 297.5 becomes 29,750 and equals an
    // open amount of 29,750, while 150 becomes 15,000 and counts as a part payment.
    const cents = amountEur == null ? invoice.openCents : Math.round(amountEur * 100);
    // `cents` and `currency` stay in the row so that the rows can go to totalOf as they are.
    return {
      cents,
      currency,
      number: at + 1,
      invoiceNumber: invoice.number,
      customerName: invoice.customerName ?? undefined,
      amount: formatMoney(cents, currency, locale),
      full: cents === invoice.openCents,
      paymentDate: day(paymentDate, locale),
      reference: reference?.trim() || undefined,
      open: formatMoney(invoice.openCents, currency, locale),
    };
  });
  return { rows, total: totalOf(rows, locale) };
}

export type BatchResultLine = {
  outcome: string;
  /** Below `aiAgent`. */
  outcomeKey: string;
  invoiceId?: string;
  subject?: string;
  level?: number;
  amount?: string;
  errorKey?: string;
  state: "done" | "error" | "unknown";
};

/**
 * Anything but "failed" and "unknown" counts as done, also an outcome that is new to this code.
 */
const stateOf = (outcome: string) => (outcome === "failed" ? "error" : outcome === "unknown" ? "unknown" : "done");

/**
 * Turns empty text into undefined, so that a `??` after it moves on to the next source.
 */
const text = (value: string | null | undefined) => value || undefined;

/** What became of each invoice of a batch; nothing where a single line would only repeat the result. */
export function buildBatchResult(
  tool: string,
  output: unknown,
  index: AgentEntityIndex,
  locale: string,
): BatchResultLine[] {
  // A tool without lines and an output that fails its schema both end up as an empty list.
  const lines = linesOf(tool, output, index, locale) ?? [];
  // Both conditions are needed: a single failure stays because it has an error to tell, and two
  // successes stay because there are two invoices to name.
  return lines.length < 2 && lines.every(({ state }) => state === "done") ? [] : lines;
}

function linesOf(
  tool: string,
  output: unknown,
  index: AgentEntityIndex,
  locale: string,
): BatchResultLine[] | undefined {
  // Tests for null and undefined rather than for falsy, so an amount of 0 is still shown.
  const money = (cents: number | null | undefined, currency: string | null | undefined) =>
    cents == null ? undefined : formatMoney(cents, currency || DEFAULT_CURRENCY, locale);
  // The part that all three kinds of line have in common. `errorKey` is left out entirely when
  // there is no error.
  const shared = ({ outcome, error }: { outcome: string; error?: string | null | undefined }) => ({
    outcome,
    state: stateOf(outcome) as BatchResultLine["state"],
    ...(error && { errorKey: toolErrorKey(error) }),
  });

  switch (tool) {
    case "invoices_create_drafts":
    case "invoices_issue_and_send":
      return agentInvoiceRunSchema.safeParse(output).data?.invoices.map((line) => {
        const preview = index.invoicePreviews.get(line.previewId ?? "");
        // "sending" borrows the text of "sent", while `outcome` keeps the real value. The name
        // comes from the run's own output first and from the preview last.
        return {
          ...shared(line),
          outcomeKey: `invoice.outcome.${line.outcome === "sending" ? "sent" : line.outcome}`,
          invoiceId: text(line.invoiceId),
          subject: text(line.number) ?? text(line.customerName) ?? preview?.customerName,
          amount: money(line.grossCents ?? preview?.grossCents, preview?.currency),
        };
      });
    case "invoices_send_reminder":
      return agentReminderRunSchema.safeParse(output).data?.reminders.map((line) => {
        const invoice = index.invoices.get(line.invoiceId);
        // The number in the output goes first, then the one in the index, then the customer's
        // name. A level of 0 or none is left out.
        return {
          ...shared(line),
          outcomeKey: `invoice.reminderOutcome.${line.outcome}`,
          invoiceId: line.invoiceId,
          subject: text(line.number) ?? text(invoice?.number) ?? text(invoice?.customerName),
          ...(line.level && { level: line.level }),
        };
      });
    case "invoices_record_payment":
      return agentPaymentRunSchema.safeParse(output).data?.payments.map((line) => {
        const invoice = index.invoices.get(line.invoiceId);
        // The output gives the amount in cents but the currency is taken from the invoice in the
        // index, with the default where that has none.
        return {
          ...shared(line),
          outcomeKey: `invoice.paymentOutcome.${line.outcome}`,
          invoiceId: line.invoiceId,
          subject: text(line.number) ?? text(invoice?.number),
          amount: money(line.amountCents, invoice?.currency),
        };
      });
    default:
      return undefined;
  }
}

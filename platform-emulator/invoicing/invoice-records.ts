/*
 * Reads, checks and stores fleet invoices and derives what depends on them. A read goes through
 * findInvoice, which checks the owner and works out the reminder block afresh. A write starts at
 * findCurrentInvoice and ends at saveInvoice, which raises the version, so a second write decided
 * on the older one is refused. Settings, amounts owed and document numbers are computed from the
 * store and the clock on demand.
 */
import { create } from "@bufbuild/protobuf";
import { timestampMs } from "@bufbuild/protobuf/wkt";
import { Code, ConnectError } from "@connectrpc/connect";
import type { RefusalReason } from "#sdk/errors";
import { buildFleetInvoicesTopic } from "#sdk/gateway";
import {
  type FleetInvoice,
  FleetInvoiceReminderBlock,
  type FleetInvoiceSettings,
  FleetInvoiceSettingsSchema,
  FleetInvoiceState,
} from "#sdk/gen/payments/v1/fleet_invoice_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { agreementWith } from "../rest/customer-agreements";
import { notFound, refusal } from "../rpc/refusal";
import { dateText } from "../seed/days";

const DAY_MS = 86_400_000;
const DEFAULT_TERM_DAYS = 14;

/** Refuses what can't be done with an invoice as it is. */
export const unready = (message: string, reason?: RefusalReason) =>
  reason ? refusal(Code.FailedPrecondition, reason, message) : new ConnectError(message, Code.FailedPrecondition);

export const outstandingOf = ({ grossTotalCents, paidCents }: FleetInvoice) => grossTotalCents - paidCents;

/**
 * The defaults are built anew on each call and not stored, so a change made to them is lost unless
 * the caller puts it in the store.
 */
export const settingsOf = ({ store }: Backend, organizationId: string): FleetInvoiceSettings =>
  store.fleetInvoiceSettings.get(organizationId) ??
  create(FleetInvoiceSettingsSchema, { paymentTermDays: DEFAULT_TERM_DAYS, reminders: { levels: 3, intervalDays: 7 } });

/** How many days a customer has to pay: what was agreed with him, else the fleet's usual term. */
export const termDaysOf = (backend: Backend, organizationId: string, crmAccountId: string): number =>
  agreementWith(backend.store, organizationId, crmAccountId)?.agreement.paymentTermDays ??
  settingsOf(backend, organizationId).paymentTermDays;

export function findInvoice(backend: Backend, caller: Caller, invoiceId: string): FleetInvoice {
  const invoice = backend.store.fleetInvoices.get(invoiceId);
  // Another organization's invoice gets the same answer as a missing one, so the caller can't tell
  // that the ID exists.
  if (!invoice || backend.store.fleetInvoices.ownerOf(invoiceId) !== caller.organizationId) throw notFound("invoice");
  return withReminderBlock(backend, invoice);
}

/** An invoice for a write that was decided on this version of it. */
export function findCurrentInvoice(backend: Backend, caller: Caller, invoiceId: string, version: bigint): FleetInvoice {
  const invoice = findInvoice(backend, caller, invoiceId);
  if (invoice.version !== version) throw new ConnectError("the invoice has changed", Code.Aborted);
  return invoice;
}

/** Keeps a changed invoice and tells everybody who looks at it. */
export function saveInvoice(backend: Backend, caller: Caller, invoice: FleetInvoice): FleetInvoice {
  // Raises the version on the object passed in, so callers must not do it too. After a save at
  // version 1 the invoice is at 2, and findCurrentInvoice aborts whoever still sends 1.
  invoice.version += 1n;
  backend.store.fleetInvoices.put(invoice.id, invoice, caller.organizationId);
  backend.events.publish(buildFleetInvoicesTopic(caller.organizationId), { data: { invoiceId: invoice.id } });
  return withReminderBlock(backend, invoice);
}

/** Says with the invoice whether its customer can be reminded now: that changes from day to day. */
export function withReminderBlock(backend: Backend, invoice: FleetInvoice): FleetInvoice {
  invoice.reminderBlock = reminderBlockOf(backend, invoice);
  return invoice;
}

/**
 * The first reason that applies wins: a paused invoice at its last level reports PAUSED, not
 * LIMIT.
 */
function reminderBlockOf(backend: Backend, invoice: FleetInvoice): FleetInvoiceReminderBlock {
  const { store, clock } = backend;
  const { levels, intervalDays } = settingsOf(backend, store.fleetInvoices.ownerOf(invoice.id) ?? "").reminders ?? {
    levels: 3,
    intervalDays: 7,
  };
  // Dates compare as text because they start with the year. The comparison is strict, so an
  // invoice due today is not overdue yet.
  const isOverdue =
    invoice.state === FleetInvoiceState.ISSUED &&
    outstandingOf(invoice) > 0n &&
    (invoice.draft?.dueDate ?? "") < dateText(clock.now(), 0);
  const [last] = store.fleetInvoiceReminders.list(invoice.id).slice(-1);
  // Without an earlier reminder the wait counts as endless, so TOO_SOON can't apply.
  const sinceLastMs = last?.sentAt ? clock.now().getTime() - timestampMs(last.sentAt) : Number.POSITIVE_INFINITY;
  if (!isOverdue) return FleetInvoiceReminderBlock.NOT_OVERDUE;
  if (invoice.collectionPaused) return FleetInvoiceReminderBlock.PAUSED;
  if (invoice.reminderLevel >= levels) return FleetInvoiceReminderBlock.LIMIT;
  // With 7 days the limit is 604,800,000 ms: a reminder sent six days and 23 hours ago still
  // blocks the next.
  if (sinceLastMs < intervalDays * DAY_MS) return FleetInvoiceReminderBlock.TOO_SOON;
  if (!invoice.draft?.customer?.email) return FleetInvoiceReminderBlock.EMAIL_MISSING;
  return FleetInvoiceReminderBlock.NONE;
}

const NUMBER = /^RE-(\d{4})-(\d+)$/;

/** The next number of the year: numbers leave no gap. */
export function nextDocumentNumber({ store, clock }: Backend, organizationId: string): string {
  const year = dateText(clock.now(), 0).slice(0, 4);
  // Numbers of other years, and texts that don't match the pattern, count as 0. With RE-2026-0007
  // as the highest of 2026 the next is RE-2026-0008; the first of a year is 0001.
  const used = store.fleetInvoices
    .list(organizationId)
    .map(({ documentNumber }) => NUMBER.exec(documentNumber))
    .map((match) => (match?.[1] === year ? Number(match[2]) : 0));
  return `RE-${year}-${String(Math.max(0, ...used) + 1).padStart(4, "0")}`;
}

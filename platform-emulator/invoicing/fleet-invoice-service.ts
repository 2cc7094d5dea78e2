/*
 * Serves the fleet invoice calls over the backend's shared store, clock, mail delivery and event
 * bus. Every handler first gets its caller through billing, and the lookups, numbers and lists
 * then hang on that caller's organization. A draft is created, imported or edited, then issued;
 * issuing gives it a number, after which payments, collection pauses, reminders or one credit note
 * can follow. Handlers that work on a draft compare expectedVersion through findCurrentInvoice,
 * while the later steps start from the record's state. Helpers such as send change the invoice in
 * memory only, so their callers must finish with saveInvoice.
 */
import { randomUUID } from "node:crypto";
import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { Code, ConnectError, type HandlerContext, type ServiceImpl } from "@connectrpc/connect";
import { buildFleetInvoiceSettingsTopic } from "#sdk/gateway";
import {
  type FleetInvoice,
  FleetInvoiceDeliveryState,
  type FleetInvoiceDraft,
  FleetInvoiceReminderBlock,
  FleetInvoiceReminderSchema,
  type FleetInvoiceReminderText,
  FleetInvoiceSchema,
  type FleetInvoiceService,
  FleetInvoiceState,
} from "#sdk/gen/payments/v1/fleet_invoice_pb";
import { isCalendarDay } from "#sdk/invoicing";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { callerWith } from "../rpc/caller-context";
import { tokenPage } from "../rpc/pages";
import { invalid, refusal } from "../rpc/refusal";
import { dateText } from "../seed/days";
import { fieldsOf } from "../store/fields-of";
import {
  billableOrders,
  billedCents,
  billedTo,
  draftOfOrders,
  ordersOnLines,
  prepaidCents,
  serviceDay,
} from "./billable-orders";
import { issuerOf } from "./document-issuer";
import { assertIssuable, brokenRules, checkDraft, issueProblems, setupOf, totalsOf } from "./invoice-checks";
import { creditPaperId } from "./invoice-documents";
import { writeInvoicePaper } from "./invoice-paper";
import {
  findCurrentInvoice,
  findInvoice,
  nextDocumentNumber,
  outstandingOf,
  saveInvoice,
  settingsOf,
  termDaysOf,
  unready,
  withReminderBlock,
} from "./invoice-records";
import { reminderText } from "./reminder-text";

/**
 * The limit is inclusive: 100 rows are taken, and 101 are refused before a single row is checked.
 */
const MAX_IMPORTED = 100;

/** The invoices that a fleet writes to its own customers: from the draft to the last reminder. */
export function fleetInvoiceMethods(backend: Backend): Partial<ServiceImpl<typeof FleetInvoiceService>> {
  const { store, clock, events, deliver } = backend;
  // The day comes from the backend's clock and is compared as text with the dates on drafts and
  // payments, so both sides must keep a form that sorts by date.
  const today = () => dateText(clock.now(), 0);
  const now = () => timestampFromDate(clock.now());
  // The organization id that scopes the handlers comes from this caller, not from a field of the
  // request.
  const billing = (context: HandlerContext) => callerWith(context, "fleetBilling");
  const senderOf = ({ organizationId }: Caller) => ({
    issuer: issuerOf(backend, organizationId),
    settings: settingsOf(backend, organizationId),
  });

  // Computes the gross from the lines, so it throws when they cannot be totalled. The type of more
  // admits two fields only; that keeps the spread at the end from overwriting the id, the state or
  // the total.
  const newDraft = (draft: FleetInvoiceDraft, more: Pick<Partial<FleetInvoice>, "orderIds" | "importReference"> = {}) =>
    create(FleetInvoiceSchema, {
      id: randomUUID(),
      state: FleetInvoiceState.DRAFT,
      deliveryState: FleetInvoiceDeliveryState.NOT_SENT,
      grossTotalCents: totalsOf(draft).gross,
      draft,
      ...more,
    });

  // Needs the document number to be set already, since the subject and the attachment name are
  // built from it. It marks the invoice as sent but does not store it; the caller has to save
  // afterwards.
  function send(invoice: FleetInvoice): void {
    const { email = "" } = invoice.draft?.customer ?? {};
    // Only a credit note points to another invoice, so a hit here selects the subject that names
    // both numbers.
    const credited = store.fleetInvoices.get(invoice.creditedInvoiceId);
    const subject = credited
      ? `Gutschrift ${invoice.documentNumber} zu Rechnung ${credited.documentNumber}`
      : `Rechnung ${invoice.documentNumber}`;
    deliver({ to: email, kind: "email", subject, text: `Im Anhang: ${invoice.documentNumber}.pdf` });
    invoice.deliveryState = FleetInvoiceDeliveryState.SENT;
  }

  // Lets credit notes through as well, because they copy the state ISSUED from their invoice. A
  // handler that must not accept them needs its own look at creditedInvoiceId, as
  // creditFleetInvoice has.
  function findIssued(caller: Caller, invoiceId: string): FleetInvoice {
    const invoice = findInvoice(backend, caller, invoiceId);
    if (invoice.state !== FleetInvoiceState.ISSUED) throw unready("the invoice is not issued");
    return invoice;
  }

  return {
    listFleetInvoices: (request, context) => {
      const { organizationId } = billing(context);
      const query = request.query.trim().toLowerCase();
      // The reminder block is worked out for each invoice before filtering. A filter whose request
      // field is unset lets everything pass, and so does an empty query, as every text includes
      // it. The status is not a stored field: statusOf derives it for the current day, so an
      // invoice can change its status without being saved.
      const found = store.fleetInvoices
        .list(organizationId)
        .reverse()
        .map((invoice) => withReminderBlock(backend, invoice))
        .filter(({ draft }) => !request.crmAccountId || draft?.customer?.crmAccountId === request.crmAccountId)
        .filter(({ state }) => !request.state || state === request.state)
        .filter((invoice) => !request.status || statusOf(invoice, today()) === request.status)
        .filter(({ documentNumber, draft }) =>
          [documentNumber, draft?.customer?.legalName, draft?.purchaseOrderReference].some((text) =>
            text?.toLowerCase().includes(query),
          ),
        );
      // Paging comes after all the filters, so a page is cut from the matches and not from the
      // whole list.
      const { page, nextPageToken } = tokenPage(found, request);
      return { invoices: page, nextPageToken };
    },

    getFleetInvoice: ({ invoiceId }, context) => ({ invoice: findInvoice(backend, billing(context), invoiceId) }),

    getFleetInvoiceSettings: (_request, context) => {
      const caller = billing(context);
      return { settings: settingsOf(backend, caller.organizationId), setup: setupOf(backend, caller) };
    },

    updateFleetInvoiceSettings: ({ settings, expectedVersion }, context) => {
      const { organizationId } = billing(context);
      if (!settings) throw invalid("the settings are missing");
      const { version } = settingsOf(backend, organizationId);
      // Guards against lost updates. With version 4 stored, a writer expecting 4 succeeds and
      // stores 5; a second writer who still expects 4 is aborted and has to read again.
      if (expectedVersion !== version) throw new ConnectError("the settings have changed", Code.Aborted);
      const { intervalDays = 7 } = settings.reminders ?? {};
      // Both ends are allowed, so 3 and 60 pass. Settings without a reminders part count as 7 here
      // and pass too.
      if (intervalDays < 3 || intervalDays > 60) throw invalid("the interval is out of range");
      // Overwrites whatever version the client put into the settings, so the count moves by one
      // step per update.
      settings.version = version + 1n;
      // The organization is both the key and the owner, which leaves one settings record per
      // fleet. The event follows the write so that a listener who reads at once finds the new
      // settings.
      store.fleetInvoiceSettings.put(organizationId, settings, organizationId);
      events.publish(buildFleetInvoiceSettingsTopic(organizationId), { data: {} });
      return { settings };
    },

    listFleetInvoiceOrders: (request, context) => {
      const { organizationId } = billing(context);
      const { page, nextPageToken } = tokenPage(billableOrders(store, organizationId), request);
      const orders = page.map((order) => {
        // Looked up for the orders of this page only. An order may have no account; it is still
        // listed, without a customer, but createFleetInvoiceFromOrders will refuse it.
        const account = billedTo(backend, organizationId, order);
        return {
          orderId: order.id,
          customerId: account?.id,
          customerName: account?.displayName,
          serviceDate: serviceDay(store, order),
          grossCents: billedCents(store, order, organizationId),
          currency: order.fareTotal?.currency,
        };
      });
      return { orders, nextPageToken };
    },

    createFleetInvoiceFromOrders: ({ orderIds, validateOnly }, context) => {
      const caller = billing(context);
      // Starts from what is billable and not from the requested ids, so an unknown order or one
      // that cannot be billed simply drops out and shows up as a difference in the count below.
      const orders = billableOrders(store, caller.organizationId).filter(({ id }) => orderIds.includes(id));
      // The set makes repeated ids harmless to the count: A, A, B gives 2 and matches two orders
      // found. If B is not billable, 1 stands against 2 and the whole request is refused.
      if (orders.length === 0 || orders.length !== new Set(orderIds).size) throw unready("an order cannot be billed");
      const [account, ...others] = orders.map((order) => billedTo(backend, caller.organizationId, order));
      // One invoice has one customer. A later order without an account compares as undefined and
      // is refused just like one that belongs to somebody else.
      if (!account || others.some((other) => other?.id !== account.id)) {
        throw refusal(Code.InvalidArgument, "INVOICE_CUSTOMER_MISSING", "select a CRM customer");
      }
      const termDays = termDaysOf(backend, caller.organizationId, account.id);
      const draft = draftOfOrders(store, account, orders, { issueDay: today(), termDays });
      const invoice = newDraft(draft, { orderIds });
      // The other fleet becomes a customer in the directory, or its draft could not be changed.
      if (!validateOnly && !store.crmAccounts.get(account.id)) {
        store.crmAccounts.put(account.id, account, caller.organizationId);
      }
      // With validateOnly neither the account nor the invoice is stored, so the id in the answer
      // cannot be looked up later. The problems are reported either way and do not stop a draft
      // from being saved.
      return {
        invoice: validateOnly ? invoice : saveInvoice(backend, caller, invoice),
        issueProblems: issueProblems(backend, caller, draft, today()),
      };
    },

    saveFleetInvoiceDraft: (request, context) => {
      const caller = billing(context);
      const draft = checkDraft(backend, caller, request.draft);
      // Without an id this is a first save, and there is no version to compare.
      if (!request.invoiceId) return { invoice: saveInvoice(backend, caller, newDraft(draft)) };
      const invoice = findCurrentInvoice(backend, caller, request.invoiceId, request.expectedVersion);
      if (invoice.state !== FleetInvoiceState.DRAFT) throw unready("the invoice is issued");
      // The invoice still holds its former draft at this point, while the new lines come as an
      // argument. Moved below the next assignment, the call would see the new draft on both sides.
      invoice.orderIds = ordersOnLines(store, caller.organizationId, invoice, draft.lines);
      invoice.draft = draft;
      // The total is stored beside the draft, so it has to be reckoned again whenever the lines
      // change.
      invoice.grossTotalCents = totalsOf(draft).gross;
      return { invoice: saveInvoice(backend, caller, invoice) };
    },

    importFleetInvoices: ({ rows }, context) => {
      const caller = billing(context);
      if (rows.length > MAX_IMPORTED) throw invalid("too many invoices");
      // All or none: a file that was half taken could not be sent again.
      const drafts = rows.map((row) => ({ row, draft: checkDraft(backend, caller, row.draft) }));
      // Reached only when every row has passed. Saving inside the first pass would leave earlier
      // rows stored when a later one is refused.
      const invoices = drafts.map(({ row, draft }) =>
        saveInvoice(backend, caller, newDraft(draft, { importReference: row.externalReference })),
      );
      return { invoices };
    },

    previewFleetInvoice: async ({ invoiceId, expectedVersion }, context) => {
      const caller = billing(context);
      // The state is not examined, so an issued invoice can be previewed as well as a draft. The
      // version in the answer is the one that issueFleetInvoice expects back.
      const invoice = findCurrentInvoice(backend, caller, invoiceId, expectedVersion);
      if (!invoice.draft) throw invalid("the draft is empty");
      return {
        pdf: await writeInvoicePaper(invoice, {
          ...senderOf(caller),
          prepaidCents: prepaidCents(store, caller.organizationId, invoice),
        }),
        version: invoice.version,
        issueProblems: issueProblems(backend, caller, invoice.draft, today()),
        standardsRules: brokenRules(invoice.draft),
      };
    },

    issueFleetInvoice: ({ invoiceId, expectedVersion }, context) => {
      const caller = billing(context);
      const invoice = findCurrentInvoice(backend, caller, invoiceId, expectedVersion);
      if (invoice.state !== FleetInvoiceState.DRAFT || !invoice.draft) throw unready("the invoice is issued");
      // Must come before the number is drawn: a refused draft should not use up a document number.
      assertIssuable(backend, caller, invoice.draft, today());
      invoice.state = FleetInvoiceState.ISSUED;
      invoice.documentNumber = nextDocumentNumber(backend, caller.organizationId);
      invoice.issuedAt = now();
      // What the customer already paid on the orders counts as paid from the start, so later
      // payments are measured against the rest.
      invoice.paidCents = prepaidCents(store, caller.organizationId, invoice);
      // Stands after the number, which the mail quotes, and before the save, which keeps the
      // delivery state.
      send(invoice);
      return { invoice: saveInvoice(backend, caller, invoice) };
    },

    sendFleetInvoice: ({ invoiceId }, context) => {
      const caller = billing(context);
      const invoice = findInvoice(backend, caller, invoiceId);
      // Turns away drafts only. Unlike findIssued it accepts a credited invoice, whose paper can
      // still be sent again.
      if (invoice.state === FleetInvoiceState.DRAFT) throw unready("the invoice is not issued");
      // Without this check send would fall back to an empty recipient.
      if (!invoice.draft?.customer?.email) {
        throw unready("customer billing email is required", "INVOICE_CUSTOMER_INCOMPLETE");
      }
      send(invoice);
      saveInvoice(backend, caller, invoice);
      return {};
    },

    recordFleetInvoicePayment: ({ invoiceId, amountCents, paymentDate, reference }, context) => {
      const caller = billing(context);
      const invoice = findIssued(caller, invoiceId);
      // Part payments add up, but never beyond what is open: with 10000 cents outstanding, 10000
      // passes and 10001 is refused. A reference of blanks counts as missing.
      const isValid = amountCents > 0n && amountCents <= outstandingOf(invoice) && reference.trim();
      // The date is checked for its form before it is compared as text. Today is allowed, a later
      // day is not.
      if (!isValid || !isCalendarDay(paymentDate) || paymentDate > today()) throw invalid("the payment is invalid");
      invoice.paidCents += amountCents;
      saveInvoice(backend, caller, invoice);
      return {};
    },

    creditFleetInvoice: async ({ invoiceId, reason }, context) => {
      const caller = billing(context);
      const invoice = findIssued(caller, invoiceId);
      // A credit note cannot itself be credited, and findIssued has already turned away an invoice
      // that was credited before.
      if (!reason.trim() || invoice.creditedInvoiceId) throw invalid("the invoice cannot be credited");
      // Copies the invoice and overrides what differs. Gross and paid are both the negated gross,
      // so an invoice of 11900 gives -11900 twice and nothing stays open. The draft keeps its
      // positive lines; the paper turns their sign. The version starts again at 0 because this is
      // a new record.
      const creditNote = create(FleetInvoiceSchema, {
        ...fieldsOf(invoice),
        id: randomUUID(),
        version: 0n,
        documentNumber: nextDocumentNumber(backend, caller.organizationId),
        issuedAt: now(),
        grossTotalCents: -invoice.grossTotalCents,
        paidCents: -invoice.grossTotalCents,
        reminderLevel: 0,
        creditedInvoiceId: invoice.id,
        orderIds: [],
      });
      const { documentNumber } = invoice;
      // The paper is written before either record is saved, so a failure while drawing leaves the
      // invoice uncredited.
      const paper = await writeInvoicePaper(creditNote, senderOf(caller), { documentNumber, reason: reason.trim() });
      const file = { fileName: `${creditNote.documentNumber}.pdf`, contentType: "application/pdf" };
      // Kept now because the reason is not a field of the credit note; a later download reads this
      // file instead of drawing a new one.
      backend.storage.write({ id: creditPaperId(creditNote.id), ...file }, paper);
      send(creditNote);
      // Must stay below the copy above, or the credit note would take over CREDITED instead of
      // ISSUED.
      invoice.state = FleetInvoiceState.CREDITED;
      saveInvoice(backend, caller, invoice);
      return { invoice: saveInvoice(backend, caller, creditNote) };
    },

    setFleetInvoiceCollectionPause: ({ invoiceId, paused, reason }, context) => {
      const caller = billing(context);
      const invoice = findIssued(caller, invoiceId);
      invoice.collectionPaused = paused;
      // Resuming collection clears the reason, whatever the request carries.
      invoice.collectionPauseReason = paused ? reason : "";
      saveInvoice(backend, caller, invoice);
      return {};
    },

    listFleetInvoiceReminders: ({ invoiceId }, context) => ({
      reminders: store.fleetInvoiceReminders.list(findInvoice(backend, billing(context), invoiceId).id).reverse(),
    }),

    previewFleetInvoiceReminder: ({ invoiceId, note }, context) => {
      const caller = billing(context);
      // The reminder block is not consulted, so the text can be read even while sending is
      // refused.
      const invoice = findIssued(caller, invoiceId);
      const { issuer, settings } = senderOf(caller);
      return {
        text: reminderText(invoice, note, { settings, legalName: issuer.legalName }),
        recipient: invoice.draft?.customer?.email,
      };
    },

    sendFleetInvoiceReminder: ({ invoiceId, note }, context) => {
      const caller = billing(context);
      const invoice = findIssued(caller, invoiceId);
      // Repeats on the server what the block tells a client, so that a reminder cannot go out
      // while one applies.
      if (invoice.reminderBlock !== FleetInvoiceReminderBlock.NONE) throw unready("no reminder can be sent now");
      const { issuer, settings } = senderOf(caller);
      // Made before the level goes up, so it is worded from the same level as the preview.
      const text = reminderText(invoice, note, { settings, legalName: issuer.legalName });
      const recipient = invoice.draft?.customer?.email ?? "";
      deliver({ to: recipient, kind: "email", subject: text.subject, text: reminderMail(text) });
      // The record below takes the raised level: the first reminder moves the invoice from 0 to 1
      // and is stored as level 1.
      invoice.reminderLevel += 1;
      const reminder = create(FleetInvoiceReminderSchema, {
        id: randomUUID(),
        level: invoice.reminderLevel,
        recipient,
        note,
        sentAt: now(),
        deliveryState: FleetInvoiceDeliveryState.SENT,
      });
      // Filed under the invoice's id, which is the key that listFleetInvoiceReminders lists by.
      store.fleetInvoiceReminders.put(reminder.id, reminder, invoice.id);
      saveInvoice(backend, caller, invoice);
      return {};
    },
  };
}

/** The same as its preview, in lines. */
const reminderMail = ({ paragraphs, details, closing }: FleetInvoiceReminderText): string =>
  [...paragraphs, details.map(({ label, value }) => `${label}: ${value}`).join("\n"), ...closing].join("\n\n");

/** Where an invoice stands in a bookkeeper's eyes. */
function statusOf(invoice: FleetInvoice, today: string): string {
  if (invoice.state === FleetInvoiceState.DRAFT) return "draft";
  // Has to precede the check for open amounts: a credit note carries equal gross and paid sums and
  // would otherwise pass for paid.
  if (invoice.state === FleetInvoiceState.CREDITED || invoice.creditedInvoiceId) return "credited";
  if (outstandingOf(invoice) <= 0n) return "paid";
  // An invoice due today is not overdue yet. This comes before the check for part payments, so a
  // partly paid invoice past its date reads as overdue.
  if ((invoice.draft?.dueDate ?? "") < today) return "overdue";
  return invoice.paidCents > 0n ? "partial" : "open";
}

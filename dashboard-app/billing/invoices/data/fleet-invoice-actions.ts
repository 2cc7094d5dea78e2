/*
 * Pairs each invoice write with a check that reads the service again and compares what it finds
 * with what was sent. A `send` gets its request id from the caller and passes it on. An
 * `ifUnanswered` is either a function that resolves to the invoice found or to undefined, or an
 * object whose `newIn` fetches candidates that `isIt` judges one by one. Checks of a known invoice
 * read it by id, those without an id search a page of drafts. `preview` stands apart: it writes
 * nothing and refuses an answer that does not fit the version asked for.
 */
import { equals } from "@bufbuild/protobuf";
import type { Client } from "@connectrpc/connect";
import {
  type FleetInvoice,
  FleetInvoiceDeliveryState,
  type FleetInvoiceDraft,
  FleetInvoiceDraftSchema,
  type FleetInvoiceImportRow,
  type FleetInvoiceService,
  FleetInvoiceState,
} from "#sdk/gen/payments/v1/fleet_invoice_pb";

type Invoices = Client<typeof FleetInvoiceService>;
type OfInvoice = { invoiceId: string };
type OfVersion = OfInvoice & { expectedVersion: bigint };

/** `paidCents` is what had been paid before. */
export type InvoicePayment = OfInvoice & {
  amountCents: bigint;
  paymentDate: string;
  reference: string;
  paidCents: bigint;
};
/**
 * Apart from the id, these fields are the state before the sending. They serve the check and are
 * not sent.
 */
type Sending = OfInvoice & Pick<FleetInvoice, "version" | "paidCents" | "reminderLevel">;
/**
 * `reminderLevel` is the level before this reminder, needed by the check alone.
 */
type Reminder = OfInvoice & { reminderLevel: number; note: string };
type Pause = OfInvoice & { paused: boolean; reason: string };
type SavedDraft = OfVersion & { draft: FleetInvoiceDraft };

/**
 * The search for a lost draft reads one page of this size and does not go on to the next.
 */
const DRAFTS_PER_PAGE = 30;

/**
 * Every write to a fleet's invoices, and how these tell whether it took place when its answer got lost. The platform does each
 * once by its request id, also when somebody closes a dialog and opens it again.
 */
export function createFleetInvoiceActions(invoices: Invoices) {
  const read = async (invoiceId: string) => (await invoices.getFleetInvoice({ invoiceId })).invoice;
  const listLatestDrafts = async () => {
    const latest = { state: FleetInvoiceState.DRAFT, pageSize: DRAFTS_PER_PAGE, pageToken: "" };
    return (await invoices.listFleetInvoices(latest)).invoices;
  };

  /** The invoice, if it shows what was sent. */
  const ifIt =
    <Sent extends OfInvoice>(shows: (now: FleetInvoice, sent: Sent) => boolean) =>
    async (sent: Sent) => {
      // Reads at the time of the check, so that the comparison is with the present state and not
      // with what the screen last showed.
      const now = await read(sent.invoiceId);
      return now && shows(now, sent) ? now : undefined;
    };

  return {
    recordPayment: {
      keptAs: "fleet-invoice-payment",
      // `paidCents` is taken out because it serves the check only. With 100 paid before and 500
      // sent, the check holds at 600 or more and fails at 599.
      send: ({ paidCents: _, ...payment }: InvoicePayment, requestId: string) =>
        invoices.recordFleetInvoicePayment({ ...payment, requestId }),
      ifUnanswered: ifIt<InvoicePayment>((now, { paidCents, amountCents }) => now.paidCents >= paidCents + amountCents),
    },

    createFromOrders: {
      keptAs: "fleet-invoice-from-orders",
      // The check for this write compares the number of orders and then looks up each id, so their
      // order does not matter: "b", "a" fits "a", "b", but "a", "c" does not.
      async send(orderIds: string[], requestId: string) {
        const { invoice } = await invoices.createFleetInvoiceFromOrders({ orderIds, requestId });
        return returned(invoice, "The created invoice was not returned.");
      },
      // No order is billed twice.
      ifUnanswered: async (orderIds: string[]) =>
        (await listLatestDrafts()).find(
          (draft) => draft.orderIds.length === orderIds.length && draft.orderIds.every((id) => orderIds.includes(id)),
        ),
    },

    importRows: {
      keptAs: "fleet-invoice-import",
      send: (rows: FleetInvoiceImportRow[], requestId: string) => invoices.importFleetInvoices({ rows, requestId }),
      // All of them are imported or none, so one that is there stands for all.
      ifUnanswered: {
        // The candidates are not narrowed by the rows; `isIt` does the matching.
        newIn: () => listLatestDrafts(),
        isIt: ({ importReference }: FleetInvoice, rows: FleetInvoiceImportRow[]) =>
          rows.some(({ externalReference }) => externalReference === importReference),
      },
    },

    save: {
      async send(sent: SavedDraft, requestId: string) {
        const { invoice } = await invoices.saveFleetInvoiceDraft({ ...sent, requestId });
        return returned(invoice, "The saved invoice was not returned.");
      },
      ifUnanswered: {
        // With an id, that invoice is the only candidate. An empty id means a new invoice, which
        // can only be looked for among the drafts.
        newIn: async ({ invoiceId }: SavedDraft) => {
          const found = invoiceId ? [await read(invoiceId)] : await listLatestDrafts();
          // Reading by id can yield undefined, which must not reach `isIt`.
          return found.filter((invoice) => invoice !== undefined);
        },
        // The drafts are compared as whole messages, so a single differing field means that this
        // is not the saved one. An invoice without a draft does not match.
        isIt: ({ draft }: FleetInvoice, sent: SavedDraft) =>
          draft !== undefined && equals(FleetInvoiceDraftSchema, draft, sent.draft),
        // The invoice and version that the save was based on; a new invoice has none yet.
        held: ({ invoiceId, expectedVersion }: SavedDraft) =>
          invoiceId ? [{ id: invoiceId, version: expectedVersion }] : undefined,
      },
    },

    issue: {
      // For the check, each state other than draft proves the issuing, so an invoice that has been
      // credited since also counts.
      async send(sent: OfVersion, requestId: string) {
        const { invoice } = await invoices.issueFleetInvoice({ ...sent, requestId });
        return returned(invoice, "The issued invoice was not returned.");
      },
      ifUnanswered: ifIt<OfVersion>(({ state }) => state !== FleetInvoiceState.DRAFT),
    },

    /** As the screen shows the invoice: of one that was sent before, only its version tells, unless something else has changed it. */
    send: {
      keptAs: "fleet-invoice-sending",
      // The check needs a later version with nothing else changed: from version 2 with 0 paid,
      // version 3 marked as sent counts. Version 3 with 1 paid does not, as the payment may be
      // what raised the version, and neither does a failed delivery.
      send: ({ invoiceId }: Sending, requestId: string) => invoices.sendFleetInvoice({ invoiceId, requestId }),
      ifUnanswered: ifIt<Sending>(
        (now, { version, paidCents, reminderLevel }) =>
          now.version > version &&
          now.paidCents === paidCents &&
          now.reminderLevel === reminderLevel &&
          [FleetInvoiceDeliveryState.PENDING, FleetInvoiceDeliveryState.SENT].includes(now.deliveryState),
      ),
    },

    remind: {
      keptAs: "fleet-invoice-reminder",
      // The check asks for a higher level than before: sent at level 1, it holds at 2 but not at
      // 1.
      send: ({ invoiceId, note }: Reminder, requestId: string) =>
        invoices.sendFleetInvoiceReminder({ invoiceId, note, requestId }),
      ifUnanswered: ifIt<Reminder>((now, { reminderLevel }) => now.reminderLevel > reminderLevel),
    },

    setReminderPause: {
      // A reason goes along only with a pause; lifting one sends an empty text. The check compares
      // the flag alone, so a changed reason on an invoice that is already paused does not show in
      // it.
      send: ({ invoiceId, paused, reason }: Pause, requestId: string) =>
        invoices.setFleetInvoiceCollectionPause({ invoiceId, paused, reason: paused ? reason : "", requestId }),
      ifUnanswered: ifIt<Pause>((now, { paused }) => now.collectionPaused === paused),
    },

    credit: {
      keptAs: "fleet-invoice-credit",
      async send({ invoiceId, reason }: OfInvoice & { reason: string }, requestId: string) {
        const { invoice } = await invoices.creditFleetInvoice({ invoiceId, reason, requestId });
        return returned(invoice, "The credit note was not returned.");
      },
      // Takes two steps, because the credited invoice proves that the write took place, while its
      // result is another invoice, the credit note.
      async ifUnanswered({ invoiceId }: OfInvoice) {
        const credited = await read(invoiceId);
        // An invoice that could not be read ends here too.
        if (credited?.state !== FleetInvoiceState.CREDITED) return undefined;
        // The customer narrows the list that is searched for the note. Without a draft or customer
        // the id stays empty.
        const { crmAccountId = "" } = credited.draft?.customer ?? {};
        const { invoices: notes } = await invoices.listFleetInvoices({ crmAccountId, status: "credited" });
        // If the note is not in the list, the credited invoice is returned instead, since
        // undefined would say that the credit did not take place.
        return notes.find(({ creditedInvoiceId }) => creditedInvoiceId === invoiceId) ?? credited;
      },
    },

    async preview({ id: invoiceId, version: expectedVersion }: FleetInvoice) {
      const answer = await invoices.previewFleetInvoice({ invoiceId, expectedVersion });
      // The version in the answer must equal the one asked for, or the user would look at a
      // document that differs from the invoice at hand.
      if (answer.pdf.length === 0 || answer.version !== expectedVersion) {
        throw new Error("The invoice preview could not be generated.");
      }
      const { pdf, issueProblems, standardsRules } = answer;
      return { pdf, issueProblems, standardsRules };
    },
  };
}

/**
 * Turns an answer without an invoice into an error, so that callers of these writes can rely on
 * getting one.
 */
function returned(invoice: FleetInvoice | undefined, problem: string): FleetInvoice {
  if (!invoice) throw new Error(problem);
  return invoice;
}

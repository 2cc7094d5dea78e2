import { toJsonString } from "@bufbuild/protobuf";
import type { Client } from "@connectrpc/connect";
import {
  type FleetInvoice,
  type FleetInvoiceDraft,
  FleetInvoiceDraftSchema,
  type FleetInvoiceService,
} from "#sdk/gen/payments/v1/fleet_invoice_pb";

export type InvoicePayment = { invoiceId: string; amountCents: bigint; paymentDate: string; reference: string };
type Invoices = Client<typeof FleetInvoiceService>;

/**
 * Writes to a fleet's invoices so that each takes effect once. What failed, perhaps only with its answer, goes out again under
 * the same id; a screen therefore keeps one of these for as long as it is open.
 */
export function createFleetInvoiceActions(invoices: Invoices, newId: () => string) {
  const ids = new Map<string, string>();

  function requestId(key: string): string {
    const id = ids.get(key) ?? newId();
    ids.set(key, id);
    return id;
  }

  /** For what may be done again in the same words: success ends the attempt. */
  async function once<Answer>(key: string, write: (id: string) => Promise<Answer>): Promise<Answer> {
    const answer = await write(requestId(key));
    ids.delete(key);
    return answer;
  }

  return {
    requestId,

    recordPayment: ({ invoiceId, amountCents, paymentDate, reference }: InvoicePayment) =>
      once(JSON.stringify(["payment", invoiceId, String(amountCents), paymentDate, reference]), (id) =>
        invoices.recordFleetInvoicePayment({ invoiceId, amountCents, paymentDate, reference, requestId: id }),
      ),

    async save(draft: FleetInvoiceDraft, stored?: FleetInvoice): Promise<FleetInvoice> {
      const expectedVersion = stored?.version ?? 0n;
      const key = `save:${toJsonString(FleetInvoiceDraftSchema, draft)}:${expectedVersion}`;
      const request = { invoiceId: stored?.id ?? "", expectedVersion, draft, requestId: requestId(key) };
      const { invoice } = await invoices.saveFleetInvoiceDraft(request);
      if (!invoice) throw new Error("The saved invoice was not returned.");
      return invoice;
    },

    async preview({ id: invoiceId, version: expectedVersion }: FleetInvoice) {
      const answer = await invoices.previewFleetInvoice({ invoiceId, expectedVersion });
      if (answer.pdf.length === 0 || answer.version !== expectedVersion) {
        throw new Error("The invoice preview could not be generated.");
      }
      const { pdf, issueProblems, standardsRules } = answer;
      return { pdf, issueProblems, standardsRules };
    },

    async issue({ id: invoiceId, version: expectedVersion }: FleetInvoice): Promise<FleetInvoice> {
      const request = { invoiceId, expectedVersion, requestId: requestId(`issue:${invoiceId}:${expectedVersion}`) };
      const { invoice } = await invoices.issueFleetInvoice(request);
      if (!invoice) throw new Error("The issued invoice was not returned.");
      return invoice;
    },

    /** A later sending is a new one, or the platform would take it for a repeat and send nothing. */
    send: (invoiceId: string) =>
      once(`send:${invoiceId}`, (id) => invoices.sendFleetInvoice({ invoiceId, requestId: id })),

    remind: ({ id: invoiceId, reminderLevel }: FleetInvoice, note: string) =>
      once(JSON.stringify(["reminder", invoiceId, reminderLevel, note]), (id) =>
        invoices.sendFleetInvoiceReminder({ invoiceId, note, requestId: id }),
      ),

    setReminderPause: ({ id: invoiceId, version }: FleetInvoice, paused: boolean, reason: string) =>
      once(JSON.stringify(["reminder-pause", invoiceId, String(version), paused, reason]), (id) =>
        invoices.setFleetInvoiceCollectionPause({
          invoiceId,
          paused,
          reason: paused ? reason : "",
          requestId: id,
        }),
      ),
  };
}

export type FleetInvoiceActions = ReturnType<typeof createFleetInvoiceActions>;

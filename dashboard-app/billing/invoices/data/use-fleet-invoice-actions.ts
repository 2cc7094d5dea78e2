/*
 * Joins the invoice actions to React. One set of actions is built when the module loads, and the
 * hook runs one of them and then invalidates the fleet's queries.
 */
import { type Change, useChange } from "#app/runtime/changes";
import { createFleetInvoiceActions } from "./fleet-invoice-actions";
import { fleetInvoicesClient } from "./fleet-invoice-clients";
import { useInvalidateFleetInvoices } from "./use-fleet-invoices";

export const fleetInvoiceActions = createFleetInvoiceActions(fleetInvoicesClient());

/**
 * `Found` may differ from `Answer`: a payment's check finds an invoice, not the reply.
 */
type InvoiceChange<Sent, Answer, Found> = Change<Sent, Answer, Found> & {
  keptAs?: string;
  onSuccess?: (answer: Answer | Found, sent: Sent) => unknown;
};

/** One of `fleetInvoiceActions`. Whatever comes of it, the fleet's invoices are read anew. */
export function useFleetInvoiceChange<Sent, Answer, Found = Answer>(
  organizationId: string,
  change: InvoiceChange<Sent, Answer, Found>,
) {
  // `onSettled` stands after the spread, so it replaces one that `change` brings along.
  return useChange({ ...change, onSettled: useInvalidateFleetInvoices(organizationId) });
}

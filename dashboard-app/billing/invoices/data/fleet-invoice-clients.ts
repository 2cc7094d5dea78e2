/*
 * Creates the typed Connect clients for reading and writing invoices. Two of them share the
 * payments transport, while documents go through their own. Each call makes a new set, also when
 * only the invoice client is taken from it.
 */
import { createClient } from "@connectrpc/connect";
import { documentTransport, paymentsTransport } from "#app/runtime";
import { DocumentService } from "#sdk/gen/documents/v1/documents_pb";
import { FleetInvoiceService } from "#sdk/gen/payments/v1/fleet_invoice_pb";
import { InvoicingService } from "#sdk/gen/payments/v1/invoicing_pb";

/** The services that the fleet's own invoices need. */
export const fleetInvoiceClients = () => ({
  invoices: createClient(FleetInvoiceService, paymentsTransport),
  payments: createClient(InvoicingService, paymentsTransport),
  documents: createClient(DocumentService, documentTransport),
});

export type FleetInvoiceClients = ReturnType<typeof fleetInvoiceClients>;

export const fleetInvoicesClient = () => fleetInvoiceClients().invoices;

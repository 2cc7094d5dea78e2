/*
 * Opens the import of invoices, drawn in the outlet of the invoices frame.
 */
import { createFileRoute } from "@tanstack/react-router";
import { FleetInvoiceImportPage } from "#app/billing/invoices/pages";

export const Route = createFileRoute("/$locale/_protected/fleet/_control/invoices/import")({
  component: FleetInvoiceImportPage,
});

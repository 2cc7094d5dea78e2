/*
 * Opens a new invoice, drawn in the outlet of the invoices frame.
 */
import { createFileRoute } from "@tanstack/react-router";
import { FleetInvoiceNewPage } from "#app/billing/invoices/pages";

export const Route = createFileRoute("/$locale/_protected/fleet/_control/invoices/new")({
  component: FleetInvoiceNewPage,
});

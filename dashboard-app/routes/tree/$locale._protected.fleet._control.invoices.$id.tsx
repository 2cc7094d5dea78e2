/*
 * Opens one invoice; it is drawn in the outlet of the invoices frame.
 */
import { createFileRoute } from "@tanstack/react-router";
import { FleetInvoiceDetailPage } from "#app/billing/invoices/pages";

export const Route = createFileRoute("/$locale/_protected/fleet/_control/invoices/$id")({
  component: FleetInvoiceDetailPage,
});

/*
 * Opens the orders page of the invoices, drawn in the outlet of their frame.
 */
import { createFileRoute } from "@tanstack/react-router";
import { FleetInvoiceOrdersPage } from "#app/billing/invoices/pages";

export const Route = createFileRoute("/$locale/_protected/fleet/_control/invoices/orders")({
  component: FleetInvoiceOrdersPage,
});

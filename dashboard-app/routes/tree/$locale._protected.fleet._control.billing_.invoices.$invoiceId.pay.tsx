/*
 * Shows the payment of one invoice inside the billing workspace, with the payment code fetched
 * when first drawn.
 */
import { createFileRoute } from "@tanstack/react-router";
import { lazy } from "react";
import { FleetBillingWorkspace } from "#app/routes/screens/fleet-billing";

const TmsInvoicePayContent = lazy(async () => ({
  default: (await import("#app/plans-payments/invoices")).TmsInvoicePayContent,
}));

/**
 * The underscore after billing keeps this route out of the billing route's nesting, so the page
 * brings the workspace itself.
 */
export const Route = createFileRoute("/$locale/_protected/fleet/_control/billing_/invoices/$invoiceId/pay")({
  component: TmsInvoicePayPage,
});

function TmsInvoicePayPage() {
  const { invoiceId } = Route.useParams();
  return (
    <FleetBillingWorkspace section="invoices">
      <TmsInvoicePayContent invoiceId={invoiceId} />
    </FleetBillingWorkspace>
  );
}

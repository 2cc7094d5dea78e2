/*
 * Shows the delivery of invoices when the address has the tab "einvoice"; any other tab, or none,
 * gets the page for what is unbuilt.
 */
import { createFileRoute } from "@tanstack/react-router";
import { FleetInvoiceDelivery } from "#app/billing/invoice-delivery";
import { UnbuiltPage } from "../screens/unbuilt-page";
import { billingSearch, useSearchValues } from "../search";

export const Route = createFileRoute("/$locale/_protected/fleet/_control/billing/")({ component: FleetBilling });

function FleetBilling() {
  const { tab } = useSearchValues(billingSearch);
  if (tab !== "einvoice") return <UnbuiltPage />;
  return (
    <div className="mx-auto w-full max-w-230 p-6">
      <FleetInvoiceDelivery />
    </div>
  );
}

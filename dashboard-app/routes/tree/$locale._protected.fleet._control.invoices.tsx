import { createFileRoute, Outlet } from "@tanstack/react-router";
import { FleetInvoicesFrame } from "#app/billing/invoices/pages";

/** The list of invoices; the pages below open over it. */
export const Route = createFileRoute("/$locale/_protected/fleet/_control/invoices")({
  component: () => (
    <FleetInvoicesFrame>
      <Outlet />
    </FleetInvoicesFrame>
  ),
});

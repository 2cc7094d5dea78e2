import { createFileRoute, Outlet } from "@tanstack/react-router";
import { FleetInvoicesLayout } from "#app/session";
import { UnbuiltPage } from "../screens/unbuilt-page";

/** The list of invoices; the pages below open over it. */
export const Route = createFileRoute("/$locale/_protected/fleet/_control/invoices")({
  component: () => (
    <FleetInvoicesLayout list={<UnbuiltPage />}>
      <Outlet />
    </FleetInvoicesLayout>
  ),
});

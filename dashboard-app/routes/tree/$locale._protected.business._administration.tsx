import { createFileRoute, Outlet } from "@tanstack/react-router";
import { BusinessAdministrationLayout } from "#app/session";

/** Around the pages that share the side navigation of the business's administration. */
export const Route = createFileRoute("/$locale/_protected/business/_administration")({
  component: () => (
    <BusinessAdministrationLayout>
      <Outlet />
    </BusinessAdministrationLayout>
  ),
});

/*
 * Shows the fleet's customer manager, with vertical padding that the page adds itself.
 */
import { createFileRoute } from "@tanstack/react-router";
import { FleetCrmManager } from "#app/customers/directory/pages";

export const Route = createFileRoute("/$locale/_protected/fleet/_control/customers")({
  component: () => (
    <section className="py-6">
      <FleetCrmManager />
    </section>
  ),
});

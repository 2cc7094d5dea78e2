/*
 * Shows the billing workspace with its section fixed to the statements.
 */
import { createFileRoute } from "@tanstack/react-router";
import { FleetBillingWorkspace } from "#app/routes/screens/fleet-billing";

export const Route = createFileRoute("/$locale/_protected/fleet/_control/billing/statements")({
  component: () => <FleetBillingWorkspace section="statements" />,
});

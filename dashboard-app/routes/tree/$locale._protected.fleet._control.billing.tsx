import { createFileRoute } from "@tanstack/react-router";
import { FleetBillingWorkspace } from "#app/routes/screens/fleet-billing";

/** One screen for all its addresses, so that going from section to section keeps what stands around them. */
export const Route = createFileRoute("/$locale/_protected/fleet/_control/billing")({
  component: () => <FleetBillingWorkspace />,
});

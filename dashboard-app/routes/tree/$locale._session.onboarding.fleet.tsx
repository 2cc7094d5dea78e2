/*
 * Runs the fleet onboarding guard before the page opens, then passes on two values from the route
 * context. The session branch above supplies initialSessionUser.
 */
import { createFileRoute } from "@tanstack/react-router";
import { FleetOnboardingPage } from "#app/onboarding/fleet/setup";
import { guardedBy, guardFleetOnboarding } from "../guards";

export const Route = createFileRoute("/$locale/_session/onboarding/fleet")({
  beforeLoad: guardedBy(guardFleetOnboarding),
  component: function FleetOnboarding() {
    const { existingFleetOrganization, initialSessionUser } = Route.useRouteContext();
    return (
      <FleetOnboardingPage
        existingFleetOrganization={existingFleetOrganization}
        initialSessionUser={initialSessionUser}
      />
    );
  },
});

/*
 * Hands the name of the session's user to personal onboarding. A user without a name gives an
 * empty string.
 */
import { createFileRoute } from "@tanstack/react-router";
import { PersonalOnboardingPage } from "#app/onboarding";

export const Route = createFileRoute("/$locale/_session/onboarding/personal")({ component: PersonalOnboarding });

function PersonalOnboarding() {
  const { initialSessionUser } = Route.useRouteContext();
  return <PersonalOnboardingPage userName={initialSessionUser.name ?? ""} />;
}

/*
 * Puts the business onboarding page at its path below the session branch.
 */
import { createFileRoute } from "@tanstack/react-router";
import { BusinessOnboardingPage } from "#app/onboarding";

export const Route = createFileRoute("/$locale/_session/onboarding/business")({ component: BusinessOnboardingPage });

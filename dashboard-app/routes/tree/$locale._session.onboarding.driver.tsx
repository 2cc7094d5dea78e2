import { createFileRoute } from "@tanstack/react-router";
import { DriverOnboardingPage } from "#app/onboarding/driver";

export const Route = createFileRoute("/$locale/_session/onboarding/driver")({ component: DriverOnboardingPage });

/*
 * Shows driver onboarding and hands it the identifier dialog as a component that loads when first
 * rendered.
 */
import { createFileRoute } from "@tanstack/react-router";
import { lazy } from "react";
import { DriverOnboardingPage } from "#app/onboarding/driver";

/**
 * React's lazy expects a default export, so the named dialog is wrapped as one.
 */
const IdentifierDialog = lazy(async () => ({
  default: (await import("#app/settings/profile")).ChangeIdentifierDialog,
}));

export const Route = createFileRoute("/$locale/_session/onboarding/driver")({
  component: () => <DriverOnboardingPage IdentifierDialog={IdentifierDialog} />,
});

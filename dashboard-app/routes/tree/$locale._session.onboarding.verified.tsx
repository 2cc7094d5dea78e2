/*
 * Reads the search through verifiedSearch and spreads the result as props, so that reader decides
 * what the page receives.
 */
import { createFileRoute } from "@tanstack/react-router";
import { EmailVerifiedPage } from "#app/onboarding";
import { useSearchValues, verifiedSearch } from "../search";

export const Route = createFileRoute("/$locale/_session/onboarding/verified")({ component: EmailVerified });

function EmailVerified() {
  return <EmailVerifiedPage {...useSearchValues(verifiedSearch)} />;
}

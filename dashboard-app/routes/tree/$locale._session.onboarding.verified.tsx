import { createFileRoute } from "@tanstack/react-router";
import { EmailVerifiedPage } from "#app/onboarding";
import { nextSearch, useSearchValues } from "../search";

export const Route = createFileRoute("/$locale/_session/onboarding/verified")({ component: EmailVerified });

function EmailVerified() {
  const { next } = useSearchValues(nextSearch);
  return <EmailVerifiedPage next={next} />;
}

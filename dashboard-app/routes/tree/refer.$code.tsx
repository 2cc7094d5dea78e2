/*
 * Takes the referral code from the path and the program from the search, and hands both to the
 * landing page without a session guard.
 */
import { createFileRoute } from "@tanstack/react-router";
import { ReferralLandingPage } from "#app/session";
import { referralSearch, useSearchValues } from "../search";

export const Route = createFileRoute("/refer/$code")({ component: ReferralPage });

function ReferralPage() {
  const { program } = useSearchValues(referralSearch);
  return <ReferralLandingPage code={Route.useParams().code} programKey={program} />;
}

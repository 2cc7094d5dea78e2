/*
 * Passes the token from the path to the claim screen, without requiring a session here.
 */
import { createFileRoute } from "@tanstack/react-router";
import { ClaimLinkRoute } from "#app/customers/claims";

export const Route = createFileRoute("/$locale/claim/$token")({ component: ClaimPage });

function ClaimPage() {
  return <ClaimLinkRoute token={Route.useParams().token} />;
}

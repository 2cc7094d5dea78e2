/*
 * Handles the invite path without an id by giving the redirect component undefined in its place.
 */
import { createFileRoute } from "@tanstack/react-router";
import { AcceptInviteRedirect } from "#app/onboarding/invitations";

export const Route = createFileRoute("/accept-invite/")({ component: SignInInstead });

function SignInInstead() {
  return <AcceptInviteRedirect invitationId={undefined} />;
}

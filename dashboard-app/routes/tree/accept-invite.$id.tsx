/*
 * Passes the invitation's id from the path, which carries no locale, to the redirect component.
 */
import { createFileRoute } from "@tanstack/react-router";
import { AcceptInviteRedirect } from "#app/onboarding/invitations";

export const Route = createFileRoute("/accept-invite/$id")({ component: InviteRedirect });

function InviteRedirect() {
  return <AcceptInviteRedirect invitationId={Route.useParams().id} />;
}

/*
 * Takes the invitation's id from the path and passes it to the page. The route itself requires no
 * session.
 */
import { createFileRoute } from "@tanstack/react-router";
import { AcceptInvitationPage } from "#app/onboarding/invitations";

export const Route = createFileRoute("/$locale/accept-invitation/$id")({ component: InvitationPage });

function InvitationPage() {
  return <AcceptInvitationPage invitationId={Route.useParams().id} />;
}

import { createFileRoute } from "@tanstack/react-router";
import { AcceptInviteRedirect } from "#app/customers/invitations";

export const Route = createFileRoute("/accept-invite/$id")({ component: AcceptInvitePage });

function AcceptInvitePage() {
  return <AcceptInviteRedirect invitationId={Route.useParams().id} />;
}

/*
 * Passes the token from the path to the partner invite page, without a guard here.
 */
import { createFileRoute } from "@tanstack/react-router";
import { PartnerInvitePage } from "#app/customers/partner-invites";

export const Route = createFileRoute("/$locale/partner-invite/$token")({
  component: () => <PartnerInvitePage token={Route.useParams().token} />,
});

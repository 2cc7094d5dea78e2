/*
 * Passes the token from the path to the transport order's partner invite page, without a guard
 * here.
 */
import { createFileRoute } from "@tanstack/react-router";
import { TransportOrderPartnerInvitePage } from "#app/customers/partner-invites";

export const Route = createFileRoute("/$locale/partner-invite/order/$token")({
  component: () => <TransportOrderPartnerInvitePage token={Route.useParams().token} />,
});

/*
 * Shows the inbox for the fleet's control pages; no context is named here, so DashboardInbox gets
 * just the notice and the address's values.
 */
import { createFileRoute } from "@tanstack/react-router";
import { DashboardInbox } from "#app/support-chat/inbox/pages";
import { OrderEmailNotice } from "../screens/email-notice";
import { inboxSearch, useSearchValues } from "../search";

export const Route = createFileRoute("/$locale/_protected/fleet/_control/inbox")({ component: FleetInboxPage });

function FleetInboxPage() {
  return <DashboardInbox EmailNotice={OrderEmailNotice} {...useSearchValues(inboxSearch)} />;
}

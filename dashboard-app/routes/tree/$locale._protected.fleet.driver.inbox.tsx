/*
 * Shows the inbox for a fleet's driver; no context is named here, so DashboardInbox gets just the
 * notice and the address's values.
 */
import { createFileRoute } from "@tanstack/react-router";
import { DashboardInbox } from "#app/support-chat/inbox/pages";
import { OrderEmailNotice } from "../screens/email-notice";
import { inboxSearch, useSearchValues } from "../search";

export const Route = createFileRoute("/$locale/_protected/fleet/driver/inbox")({ component: FleetDriverInboxPage });

function FleetDriverInboxPage() {
  return <DashboardInbox EmailNotice={OrderEmailNotice} {...useSearchValues(inboxSearch)} />;
}

/*
 * Shows the inbox in its business context; whatever inboxSearch reads from the address is spread
 * last, so it reaches DashboardInbox as plain props.
 */
import { createFileRoute } from "@tanstack/react-router";
import { DashboardInbox } from "#app/support-chat/inbox/pages";
import { OrderEmailNotice } from "../screens/email-notice";
import { inboxSearch, useSearchValues } from "../search";

export const Route = createFileRoute("/$locale/_protected/business/inbox")({ component: BusinessInboxPage });

function BusinessInboxPage() {
  return <DashboardInbox EmailNotice={OrderEmailNotice} context="business" {...useSearchValues(inboxSearch)} />;
}

/*
 * Shows the inbox in its personal context; whatever inboxSearch reads from the address is spread
 * last, so it reaches DashboardInbox as plain props.
 */
import { createFileRoute } from "@tanstack/react-router";
import { DashboardInbox } from "#app/support-chat/inbox/pages";
import { OrderEmailNotice } from "../screens/email-notice";
import { inboxSearch, useSearchValues } from "../search";

export const Route = createFileRoute("/$locale/_protected/_personal/inbox")({ component: PersonalInboxPage });

function PersonalInboxPage() {
  return <DashboardInbox EmailNotice={OrderEmailNotice} context="personal" {...useSearchValues(inboxSearch)} />;
}

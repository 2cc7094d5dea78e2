import { createFileRoute } from "@tanstack/react-router";
import { DashboardInbox } from "#app/support-chat/inbox/pages";
import { inboxSearch, useSearchValues } from "../search";

export const Route = createFileRoute("/$locale/_protected/_personal/inbox")({ component: PersonalInboxPage });

function PersonalInboxPage() {
  return <DashboardInbox context="personal" {...useSearchValues(inboxSearch)} />;
}

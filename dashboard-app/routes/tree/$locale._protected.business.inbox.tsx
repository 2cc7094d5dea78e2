import { createFileRoute } from "@tanstack/react-router";
import { DashboardInbox } from "#app/support-chat/inbox/pages";
import { inboxSearch, useSearchValues } from "../search";

export const Route = createFileRoute("/$locale/_protected/business/inbox")({ component: BusinessInboxPage });

function BusinessInboxPage() {
  return <DashboardInbox context="business" {...useSearchValues(inboxSearch)} />;
}

/*
 * Shows the assistant's page if it is switched on; the guard gets a function, so the setting is
 * read when asked for and not while modules load.
 */
import { createFileRoute } from "@tanstack/react-router";
import { FleetAiPage } from "#app/agent/page";
import { getDashboardRuntimeConfig } from "#app/runtime";
import { guardedBy, requireSwitchedOn } from "../guards";

export const Route = createFileRoute("/$locale/_protected/fleet/_control/ai/{-$threadId}")({
  beforeLoad: guardedBy(requireSwitchedOn(() => getDashboardRuntimeConfig().trovelaAiPageEnabled)),
  component: AiPage,
});

/**
 * The thread is an optional part of the address, so one route serves both forms and threadId is
 * undefined without it.
 */
function AiPage() {
  const { threadId }: { threadId?: string } = Route.useParams();
  return <FleetAiPage threadId={threadId} />;
}

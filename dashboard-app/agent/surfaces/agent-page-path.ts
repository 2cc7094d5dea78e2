import { getDashboardRuntimeConfig, isDashboardRuntimeConfigured } from "#app/runtime";

/** Whether the agent has a page of its own here. */
export const isTrovelaAiPageEnabled = (): boolean =>
  isDashboardRuntimeConfigured() && getDashboardRuntimeConfig().trovelaAiPageEnabled;

export const fleetAiPath = (threadId?: string): string =>
  threadId ? `/fleet/ai/${encodeURIComponent(threadId)}` : "/fleet/ai";

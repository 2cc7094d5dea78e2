import type { QueryClient } from "@tanstack/react-query";
import type { DashboardPlatform } from "#app/runtime";
import type { DashboardHostContext } from "./host-context";

/** What every route's guard and loader can use. */
export type RouterContext = {
  hostContext: DashboardHostContext;
  platform: DashboardPlatform;
  queryClient: QueryClient;
};

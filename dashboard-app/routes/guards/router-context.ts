import type { QueryClient } from "@tanstack/react-query";
import type { DashboardPlatform } from "#app/runtime";
import type { DashboardHost } from "#auth-config";

/** What every route's guard and loader can use. */
export type RouterContext = {
  hostContext: DashboardHost;
  platform: DashboardPlatform;
  queryClient: QueryClient;
};

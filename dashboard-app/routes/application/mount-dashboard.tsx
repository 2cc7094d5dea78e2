import { type RouterHistory, RouterProvider } from "@tanstack/react-router";
import { StrictMode, startTransition } from "react";
import { createRoot } from "react-dom/client";
import { type DashboardPlatform, installDashboardPlatform } from "#app/runtime";
import { followSessionScope, resolveFollowedWorkspaceEntryPath } from "#app/session";
import { createDashboardRouter, type DashboardRouterInstance } from "./create-router";
import { type DashboardHostContext, resolveHostContext } from "./host-context";
import { captureLifecycleClicks } from "./lifecycle-clicks";

type MountOptions = {
  container: HTMLElement;
  history: RouterHistory;
  hostContext?: DashboardHostContext;
  platform: DashboardPlatform;
};

/** Shows the dashboard in an element of the page. */
export function mountDashboard({ container, history, platform, hostContext }: MountOptions) {
  const uninstall = installDashboardPlatform(platform);
  const stopClicks = captureLifecycleClicks(platform, history.location.search);
  const router = createDashboardRouter({
    history,
    platform,
    hostContext: hostContext ?? resolveHostContext(window.location),
  });
  const stopFollowing = followSession(router, platform);
  const root = createRoot(container);
  // React rests between the pieces of a transition, and so the window answers while its first page is drawn.
  startTransition(() =>
    root.render(
      <StrictMode>
        <RouterProvider router={router} />
      </StrictMode>,
    ),
  );
  return {
    router,
    unmount() {
      root.unmount();
      stopFollowing();
      stopClicks();
      uninstall();
    },
  };
}

export function followSession(router: DashboardRouterInstance, platform: DashboardPlatform): () => void {
  const { queryClient } = router.options.context;
  const protectedMatch = () => router.state.matches.find(({ routeId }) => routeId === "/$locale/_protected");
  return followSessionScope({
    platform,
    queryClient,
    showsWorkspace: () => protectedMatch() !== undefined,
    rerunRoutes: () => router.invalidate(),
    routesSettled: () => waitForRoutesSettled(router),
    async openActiveWorkspace() {
      const { locale } = (protectedMatch()?.params ?? {}) as { locale?: string };
      if (!locale) return;
      const identity = await platform.auth.getSessionIdentity();
      const organizationId = identity?.organizationId;
      const href = resolveFollowedWorkspaceEntryPath({ locale, organizationId, queryClient });
      await router.navigate({ href, replace: true });
    },
  });
}

export async function waitForRoutesSettled(
  router: Pick<DashboardRouterInstance, "state" | "subscribe">,
): Promise<void> {
  if (router.state.status !== "pending") return;
  await new Promise<void>((resolve) => {
    const stop = router.subscribe("onResolved", () => {
      stop();
      resolve();
    });
  });
}

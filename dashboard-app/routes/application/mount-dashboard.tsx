import { type RouterHistory, RouterProvider } from "@tanstack/react-router";
import { StrictMode, startTransition, useLayoutEffect } from "react";
import { createRoot } from "react-dom/client";
import { type DashboardPlatform, installDashboardPlatform, normalizePath, stripLocalePrefix } from "#app/runtime";
import { followSessionScope, resolveFollowedWorkspaceEntryPath } from "#app/session";
import type { DashboardHost } from "#auth-config";
import { createDashboardRouter, type DashboardRouterInstance } from "./create-router";
import { fetchPage } from "./fetch-page";
import { resolveHostContext } from "./host-context";
import { captureLifecycleClicks } from "./lifecycle-clicks";

type MountOptions = {
  container: HTMLElement;
  history: RouterHistory;
  hostContext?: DashboardHost;
  platform: DashboardPlatform;
};

/** A first page that takes longer shows that it is on its way, as the router does for every other. */
const PATIENCE_MS = 1000;
const LONGEST_WAIT_MS = 10_000;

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
  let isMounted = true;
  // The router follows the address by itself as soon as it is drawn. It would lose its place to the very same function.
  const stopListening = history.subscribe((change) => router.load(change));
  // Once loaded, the first page is drawn in one go. React rests between the pieces of a transition, and so the window
  // answers meanwhile.
  const loading = router.load().catch(console.error);
  const { pathname } = router.latestLocation;
  // The page's code comes while the guards still ask whether it may open. From the bare address, most people are led elsewhere.
  if (stripLocalePrefix(normalizePath(pathname)) !== "/") fetchPage(router, pathname).catch(() => {});
  Promise.race([loading, new Promise((resolve) => setTimeout(resolve, PATIENCE_MS))]).then(() => {
    if (!isMounted) return;
    startTransition(() =>
      root.render(
        <StrictMode>
          <DashboardPages router={router} onDrawn={stopListening} />
        </StrictMode>,
      ),
    );
  });
  return {
    router,
    unmount() {
      isMounted = false;
      stopListening();
      root.unmount();
      stopFollowing();
      stopClicks();
      uninstall();
    },
  };
}

type DashboardPagesProps = { router: DashboardRouterInstance; onDrawn: () => void };

function DashboardPages({ router, onDrawn }: DashboardPagesProps) {
  useLayoutEffect(onDrawn, [onDrawn]);
  return <RouterProvider router={router} />;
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
    const end = () => {
      stop();
      clearTimeout(timer);
      resolve();
    };
    const stop = router.subscribe("onResolved", end);
    // A page that never gets ready holds nobody up who wants to leave it.
    const timer = setTimeout(end, LONGEST_WAIT_MS);
  });
}

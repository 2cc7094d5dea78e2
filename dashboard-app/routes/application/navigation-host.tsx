import { useParams, useRouter, useRouterState } from "@tanstack/react-router";
import { type ReactNode, useMemo } from "react";
import {
  DashboardNavigationProvider,
  getOptionalDashboardPlatform,
  isExternalHref,
  type NavigationHost,
} from "#app/runtime";

/** Lets every screen's links and navigation drive the router. */
export function RouterNavigationHost({ children }: { children: ReactNode }) {
  const router = useRouter();
  const location = useRouterState({ select: (state) => state.location });
  const params = useParams({ strict: false });

  const host = useMemo<NavigationHost>(
    () => ({
      location: {
        hash: location.hash && `#${location.hash}`,
        href: location.href,
        pathname: location.pathname,
        search: location.searchStr,
      },
      params,
      async navigate({ href, reloadDocument, replace, resetScroll }) {
        const platform = getOptionalDashboardPlatform();
        const isDesktop = platform?.surface === "desktop";
        if (isDesktop && isExternalHref(href)) {
          await platform.openExternal(new URL(href, "https://external.invalid"));
          return;
        }
        await router.navigate({ href, replace, resetScroll, reloadDocument: reloadDocument && !isDesktop });
      },
      async preload(href) {
        await router.preloadRoute({ href } as never);
      },
      back: () => router.history.back(),
      forward: () => router.history.forward(),
      refresh: () => router.invalidate(),
    }),
    [router, location, params],
  );
  return <DashboardNavigationProvider host={host}>{children}</DashboardNavigationProvider>;
}

import { type RouterState, useParams, useRouter, useRouterState } from "@tanstack/react-router";
import { type ReactNode, useCallback, useDeferredValue, useMemo } from "react";
import {
  DashboardNavigationProvider,
  fetchAtOnce,
  getOptionalDashboardPlatform,
  isExternalHref,
  type NavigationHost,
  normalizePath,
} from "#app/runtime";
import { fetchPage } from "./fetch-page";

/** Lets every screen's links and navigation drive the router. */
export function RouterNavigationHost({ children }: { children: ReactNode }) {
  const router = useRouter();
  const location = useRouterState({ select: shownLocation });
  const destination = useRouterState({ select: (state) => state.location.pathname });
  // The next page is usually there before anybody sees the tabs change alone.
  const awaited = useDeferredValue(destination);
  const params = useParams({ strict: false });
  const fetchCode = useCallback((href: string) => fetchPage(router, pathOf(href)), [router]);

  const host = useMemo<NavigationHost>(
    () => ({
      location: {
        hash: location.hash && `#${location.hash}`,
        href: location.href,
        pathname: location.pathname,
        search: location.searchStr,
      },
      params,
      async navigate({ href, reloadDocument, replace, resetScroll, isAsked }) {
        const platform = getOptionalDashboardPlatform();
        const isDesktop = platform?.surface === "desktop";
        if (isDesktop && isExternalHref(href)) {
          await platform.openExternal(new URL(href, "https://external.invalid"));
          return;
        }
        if (!reloadDocument) fetchAtOnce(fetchCode(href)).catch(() => {});
        // The window shows the click before it draws the next page.
        await scheduler.yield();
        await router.navigate({
          href,
          replace,
          resetScroll,
          ignoreBlocker: !isAsked,
          reloadDocument: reloadDocument && !isDesktop,
        });
      },
      async preload(href) {
        fetchAtOnce(fetchCode(href)).catch(() => {});
        await router.preloadRoute({ href } as never);
      },
      fetchCode,
      beforeLeaving: (mayLeave) =>
        router.history.block({
          enableBeforeUnload: false,
          async blockerFn({ currentLocation: from, nextLocation: to, action }) {
            const isSamePage = normalizePath(from.pathname) === normalizePath(to.pathname);
            // A page that only notes in its address what it shows stays as it is.
            if (isSamePage && (action === "REPLACE" || from.search === to.search)) return false;
            return !(await mayLeave(isSamePage));
          },
        }),
      back: () => router.history.back(),
      forward: () => router.history.forward(),
      refresh: () => router.invalidate(),
    }),
    [router, location, params, fetchCode],
  );
  return (
    <DashboardNavigationProvider host={host} destination={location.pathname === destination ? destination : awaited}>
      {children}
    </DashboardNavigationProvider>
  );
}

const pathOf = (href: string): string => new URL(href, window.location.origin).pathname;

/** A page keeps its address until the next one takes its place, and so is not drawn again only to be left. */
export function shownLocation({
  status,
  location,
  matches,
  resolvedLocation,
}: Pick<RouterState, "status" | "location" | "matches" | "resolvedLocation">) {
  const isShown =
    status === "idle" || normalizePath(matches.at(-1)?.pathname ?? "") === normalizePath(location.pathname);
  return isShown ? location : (resolvedLocation ?? location);
}

import { type RouterState, useParams, useRouter, useRouterState } from "@tanstack/react-router";
import { type ReactNode, useCallback, useDeferredValue, useMemo, useRef } from "react";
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

  const shown = useRef(location);
  shown.current = location;
  /** The page that somebody has left as soon as a form on it was saved. Where that form leads, he is not taken. */
  const left = useRef<typeof location>(undefined);
  const request = useRef<{ page: typeof location; leadsOn: boolean; end: () => void }>(undefined);
  /** Where the last press of "Back" or "Forward" leads. */
  const traversal = useRef<unknown>(undefined);
  const beforeLeaving = useCallback<NonNullable<NavigationHost["beforeLeaving"]>>(
    (mayLeave) =>
      router.history.block({
        enableBeforeUnload: false,
        async blockerFn({ currentLocation: from, nextLocation: to, action }) {
          const isTraversal = action !== "PUSH" && action !== "REPLACE";
          if (isTraversal) traversal.current = to;
          const isSamePage = normalizePath(from.pathname) === normalizePath(to.pathname);
          if (isSamePage && from.search === to.search) return false;
          const { page, leadsOn, end } = request.current ?? { page: shown.current, leadsOn: false };
          let hasWaited = false;
          const onWait = () => {
            hasWaited = true;
            // The save may itself be waiting for the page that it asked for.
            end?.();
          };
          const isLate = () => leadsOn && page === left.current;
          const move = {
            isSamePage,
            isNote: isSamePage && action === "REPLACE",
            changedParams: changedParams(from.search, to.search),
            leadsOn,
            onWait,
          };
          const mayGo = !isLate() && (await mayLeave(move)) && !isLate();
          if (!mayGo) end?.();
          else if (hasWaited) left.current = page;
          // The router takes a refused move back by its whole way from the open page. Of several, it may do so only with the last.
          if (!mayGo && isTraversal && traversal.current !== to) return new Promise<never>(() => {});
          return !mayGo;
        },
      }),
    [router],
  );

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
        // What a press asks for comes at once. Where a save leads comes later.
        const leadsOn = !(window.event instanceof UIEvent);
        const platform = getOptionalDashboardPlatform();
        const isDesktop = platform?.surface === "desktop";
        if (isDesktop && isExternalHref(href)) {
          await platform.openExternal(new URL(href, "https://external.invalid"));
          return;
        }
        if (!reloadDocument) fetchAtOnce(fetchCode(href)).catch(() => {});
        // The window shows the click before it draws the next page.
        await scheduler.yield();
        await new Promise<void>((resolve, reject) => {
          // The router itself would wait for ever for a move that is not made.
          request.current = { page: location, leadsOn, end: resolve };
          router
            .navigate({ href, replace, resetScroll, reloadDocument: reloadDocument && !isDesktop })
            .then(resolve, reject);
          request.current = undefined;
        });
      },
      async preload(href) {
        fetchAtOnce(fetchCode(href)).catch(() => {});
        await router.preloadRoute({ href } as never);
      },
      fetchCode,
      beforeLeaving,
      back: () => router.history.back(),
      forward: () => router.history.forward(),
      refresh: () => router.invalidate(),
    }),
    [router, location, params, fetchCode, beforeLeaving],
  );
  return (
    <DashboardNavigationProvider host={host} destination={location.pathname === destination ? destination : awaited}>
      {children}
    </DashboardNavigationProvider>
  );
}

function changedParams(before: string, after: string): string[] {
  const [from, to] = [new URLSearchParams(before), new URLSearchParams(after)];
  return [...new Set([...from.keys(), ...to.keys()])].filter((name) => from.get(name) !== to.get(name));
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

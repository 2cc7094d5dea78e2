/*
 * Builds the dashboard's router and the query client that its guards and loaders receive through
 * the context. The client comes first and shares the router's history, so a redirect after an auth
 * failure is an ordinary replacement that the router follows. Errors caught while a route renders
 * go to the console and to telemetry.
 */
import { createRouter, type RouterHistory } from "@tanstack/react-router";
import type { DashboardPlatform } from "#app/runtime";
import type { DashboardHost } from "#auth-config";
import { routeTree } from "../route-tree.gen";
import { RouteErrorScreen } from "../screens/error-screen";
import { NotFoundScreen } from "../screens/not-found-screen";
import { PendingScreen } from "../screens/pending-screen";
import { parseSearch, stringifySearch } from "../search/address-text";
import { portalRewrite } from "./portal-address";
import { createApplicationQueryClient } from "./query-client";

type RouterOptions = { history: RouterHistory; hostContext: DashboardHost; platform: DashboardPlatform };

export function createDashboardRouter({ history, hostContext, platform }: RouterOptions) {
  const queryClient = createApplicationQueryClient({
    platform,
    // Who is not signed in any more can't save what he has typed, so nobody asks him about it.
    replaceLocation: (href) => history.replace(href, undefined, { ignoreBlocker: true }),
  });
  return createRouter({
    routeTree,
    history,
    rewrite: portalRewrite(hostContext),
    context: { hostContext, platform, queryClient },
    defaultErrorComponent: RouteErrorScreen,
    defaultNotFoundComponent: NotFoundScreen,
    defaultPendingComponent: PendingScreen,
    // A page whose code did not arrive is reported apart from one that broke while drawing. An
    // empty component stack is left out of the report.
    defaultOnCatch(error, { componentStack }) {
      console.error("[dashboard] route render error", error, componentStack);
      platform.telemetry.captureError(error, {
        operation: "route-render",
        failure: isChunkLoadFailure(error) ? "route-chunk-load" : "render",
        ...(componentStack && { componentStack }),
      });
    },
    defaultPreload: "intent",
    defaultPreloadStaleTime: 0,
    parseSearch,
    stringifySearch,
    scrollRestoration: true,
  });
}

export type DashboardRouterInstance = ReturnType<typeof createDashboardRouter>;

/**
 * Gives the library's hooks and links the types of this very route tree and context.
 */
declare module "@tanstack/react-router" {
  interface Register {
    router: DashboardRouterInstance;
  }
}

/**
 * Browsers tell a failed import only by the text of the error, so the text is matched: "Failed to
 * fetch dynamically imported module" becomes `route-chunk-load`. `String` also copes with thrown
 * values that are no errors.
 */
const isChunkLoadFailure = (error: unknown) => /dynamically imported module|module script failed/i.test(String(error));

/*
 * Wraps every route in the shared providers and names the screens for errors and unknown paths.
 * The platform and the query client come from the router context, so whoever creates the router
 * must supply both. The navigation host and the toasts sit inside these providers and can use
 * them.
 */
import { CSPProvider } from "@base-ui/react/csp-provider";
import { QueryClientProvider } from "@tanstack/react-query";
import { createRootRouteWithContext, Outlet } from "@tanstack/react-router";
import { useEffect } from "react";
import { DashboardPlatformProvider, useIdlePreload } from "#app/runtime";
import { holdUnreadForms } from "#ui/fields";
import { holdStrayPresses, keepFieldFocus } from "#ui/foundation";
import { loadToastList, ToastProvider } from "#ui/toast";
import { RouterNavigationHost } from "../application/navigation-host";
import type { RouterContext } from "../guards/router-context";
import { RootErrorScreen } from "../screens/error-screen";
import { NotFoundScreen } from "../screens/not-found-screen";

export const Route = createRootRouteWithContext<RouterContext>()({
  component: Root,
  errorComponent: RootErrorScreen,
  notFoundComponent: NotFoundScreen,
});

function Root() {
  const { platform, queryClient } = Route.useRouteContext();
  // The arrow returns what the helper returns, which React takes as the cleanup. The empty list
  // makes each listener start once per mount, not on every render.
  useEffect(() => keepFieldFocus(document), []);
  useEffect(() => holdStrayPresses(document), []);
  useEffect(() => holdUnreadForms(document), []);
  useIdlePreload(loadToastList);
  return (
    // The page's content policy refuses style elements.
    <CSPProvider disableStyleElements>
      <DashboardPlatformProvider platform={platform}>
        <QueryClientProvider client={queryClient}>
          <RouterNavigationHost>
            <ToastProvider>
              <Outlet />
            </ToastProvider>
          </RouterNavigationHost>
        </QueryClientProvider>
      </DashboardPlatformProvider>
    </CSPProvider>
  );
}

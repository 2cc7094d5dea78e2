import { useCallback } from "react";
import { useIdlePreload } from "../platform/lazy-client-component";
import { resolveDashboardHref } from "./dashboard-href";
import { useNavigationHost } from "./navigation-host";

/** Fetches the code of a page to which somebody may soon go, when the browser has nothing else to do. */
export function useIdlePage(href: string): void {
  const { location, fetchCode } = useNavigationHost();
  const target = resolveDashboardHref(location.href, href);
  const load = useCallback(async () => fetchCode?.(target), [fetchCode, target]);
  useIdlePreload(load, true, "page");
}

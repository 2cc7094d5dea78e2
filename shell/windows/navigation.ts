import type { WebContents } from "electron";
import { pageOrigin } from "#shell/channels";

/** The path and query of a page of the dashboard, or null for any other address. */
export function toAppRoute(address: string, rendererOrigins: ReadonlySet<string>): string | null {
  const origin = pageOrigin(address);
  if (origin === null || !rendererOrigins.has(origin)) return null;
  const { pathname, search } = new URL(address);
  return (pathname || "/") + search;
}

type NavigationRules = {
  rendererOrigins: ReadonlySet<string>;
  /** Gets every other address that a page tried to open; it decides whether the system may. */
  openOutside: (url: string) => void;
  onRouteChange: (route: string) => void;
};

/** Keeps the window on the dashboard's own pages and tells where it is. */
export function guardNavigation(
  contents: WebContents,
  { rendererOrigins, openOutside, onRouteChange }: NavigationRules,
): void {
  contents.setWindowOpenHandler(({ url }) => {
    openOutside(url);
    return { action: "deny" };
  });
  contents.on("will-navigate", (details) => {
    if (toAppRoute(details.url, rendererOrigins) !== null) return;
    details.preventDefault();
    openOutside(details.url);
  });
  contents.on("will-attach-webview", (event) => event.preventDefault());

  const report = (url: string) => {
    const route = toAppRoute(url, rendererOrigins);
    if (route !== null) onRouteChange(route);
  };
  contents.on("did-navigate", (_event, url) => report(url));
  contents.on("did-navigate-in-page", (_event, url, isMainFrame) => {
    if (isMainFrame) report(url);
  });
}

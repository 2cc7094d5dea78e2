import { APP_ORIGIN, REMEMBERED_QUERY_KEYS } from "#sdk/addresses";
import { resolveAppSchemeRequest } from "#shell/app-scheme";

const MAX_ROUTE_LENGTH = 2048;

const keptQueryKeys: ReadonlySet<string> = new Set(REMEMBERED_QUERY_KEYS);

/** Pages whose last path segment is itself the key to something. */
const secretPath = /\/(?:accept-invitation|accept-invite|claim|partner-invite)\//;

/** What may be remembered of a page's path and query in a readable file, or null when nothing may. */
export function toSavedRoute(route: string): string | null {
  const [path = "", query = ""] = (route.split("#")[0] ?? "").split(/\?(.*)/s);
  if (route.length > MAX_ROUTE_LENGTH || secretPath.test(path) || !opensPage(path)) return null;
  const kept = [...new URLSearchParams(query)].filter(([key]) => keptQueryKeys.has(key));
  return kept.length ? `${path}?${new URLSearchParams(kept)}` : path;
}

/** A route that `toSavedRoute` would have written, whoever wrote it. */
export function isAppRoute(value: unknown): value is string {
  return typeof value === "string" && toSavedRoute(value) === value;
}

/** Whether the host answers a path with the entry page; any other would leave the window empty at the next start. */
function opensPage(path: string): boolean {
  if (!path.startsWith("/")) return false;
  const url = APP_ORIGIN + path;
  return resolveAppSchemeRequest({ pageRoot: "/", url, kind: "document", isServable }).type !== "rejected";
}

const isServable = (file: string) => file.endsWith("index.html");

/** The language segment of a route, or nothing. */
export function routeLanguage(route: string | null): string {
  return route?.split(/[/?]/)[1] ?? "";
}

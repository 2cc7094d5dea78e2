/*
 * Decides whether a page may ask for a path, and finds the route rule that governs it. The raw
 * text is checked first, then parsed; the parsed path picks the rule, and the query comes last
 * because its limits stand in that rule.
 */
import { type NetworkDestination, utf8Length } from "#sdk/bridge";
import { findConnectRoute } from "./connect-routes";
import { REST_ROUTE_TABLE } from "./rest-routes";
import type { NetworkRouteRule } from "./route-rule";

const MAX_PATH_BYTES = 2048;
const PLACEHOLDER_ORIGIN = "https://desktop-request.invalid";

/** The path with its query as it may be sent, and the rule of its route. */
export function validateRequestPath(
  path: unknown,
  destination: NetworkDestination,
  method: string,
): { path: string; rule: NetworkRouteRule } {
  // A URL parser would take what follows "//" for a host.
  if (typeof path !== "string" || !path.startsWith("/") || path.startsWith("//")) {
    throw new Error("Request path must be an absolute application path");
  }
  if (utf8Length(path) > MAX_PATH_BYTES || /[\r\n\\]/.test(path)) {
    throw new Error("Request path is invalid or too long");
  }
  if (path.includes("#")) throw new Error("Request path cannot contain a fragment");
  // This must come before parsing, which resolves dot segments and leaves no trace of them:
  // "/a/%2e%2e/b" would become "/b".
  path.split("?", 1)[0]?.split("/").forEach(assertSafeSegment);

  const { pathname, search, searchParams } = new URL(path, PLACEHOLDER_ORIGIN);
  const rule =
    destination === "connect"
      ? findConnectRoute(pathname)
      : REST_ROUTE_TABLE.find((row) => row.method === method && row.path.test(pathname));
  if (!rule) throw new Error("Method and path are outside the desktop allowlist");
  assertQuery(searchParams, rule);
  // The parsed form is returned, so the path that matched the rule is the one handed on.
  return { path: pathname + search, rule };
}

function assertSafeSegment(segment: string): void {
  const decoded = decodeSegment(segment);
  // An encoded slash, as in "a%2Fb", is refused because it would hide a second segment.
  if (decoded === "." || decoded === ".." || /[/\\\p{Cc}]/u.test(decoded)) {
    throw new Error("Request path contains an unsafe segment");
  }
}

function decodeSegment(segment: string): string {
  try {
    return decodeURIComponent(segment);
  } catch {
    throw new Error("Request path contains invalid percent encoding");
  }
}

function assertQuery(query: URLSearchParams, rule: NetworkRouteRule): void {
  const { queryKeys = [], requiredQueryKeys = [], queryValues = {} } = rule;
  for (const [key, value] of query) {
    // A rule without query keys admits no query parameter.
    if (!queryKeys.includes(key)) throw new Error(`Unsupported query parameter: ${key}`);
    if (query.getAll(key).length > 1) throw new Error(`Repeated query parameter: ${key}`);
    // A key without listed values may hold anything.
    if (queryValues[key]?.includes(value) === false) throw new Error(`Invalid ${key} query parameter`);
  }
  // Presence is enough: "?key=" satisfies a required "key".
  const missing = requiredQueryKeys.find((key) => !query.has(key));
  if (missing) throw new Error(`Missing required query parameter: ${missing}`);
}

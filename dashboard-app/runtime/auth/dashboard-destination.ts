/*
 * Builds request addresses that stay below a fixed base, and throws for those that would not. An
 * auth request is checked twice: first against the placeholder it was addressed to, then, with
 * that prefix cut off, against the configured base.
 */
import { DESKTOP_SENTINELS } from "#sdk/addresses";

/** The address of a path below a configured one; nothing leads out of that. */
export function resolveDashboardDestination(baseUrl: string, path: string): URL {
  // Lets through an empty path, `?a=1` and `/a`, but neither `a` nor `//a`.
  const isRelative = path === "" || path.startsWith("?") || (path.startsWith("/") && !path.startsWith("//"));
  if (!isRelative || path.includes("\\") || path.includes("#")) throw new Error("Invalid dashboard destination path");
  const base = new URL(baseUrl);
  assertFixedBase(base);
  const basePath = withoutTrailingSlashes(base.pathname);
  // Joined as text, because `new URL(path, base)` would drop the base path: `/api/` and `/me` give
  // `/api/me`.
  const url = new URL(base.origin + basePath + path);
  // Parsing has resolved dot segments by now: `/../x` below `/api` has become `/x` and is refused.
  if (url.origin !== base.origin || !isPlain(url) || !isBelow(url.pathname, basePath)) {
    throw new Error("Dashboard request escaped its configured destination");
  }
  return url;
}

/** Where a browser sends what the auth client addresses to its placeholder. */
export function resolveDashboardBrowserAuthUrl(input: RequestInfo | URL, configuredAuthBaseUrl: string): URL {
  const placeholder = new URL(DESKTOP_SENTINELS.auth);
  assertFixedBase(placeholder);
  const url = new URL(input instanceof Request ? input.url : String(input), placeholder);
  if (url.origin !== placeholder.origin || !isPlain(url) || !isBelow(url.pathname, placeholder.pathname)) {
    throw new Error("Dashboard request escaped its fixed URL boundary");
  }
  return resolveDashboardDestination(
    configuredAuthBaseUrl,
    url.pathname.slice(placeholder.pathname.length) + url.search,
  );
}

function assertFixedBase(base: URL): void {
  if (!isPlain(base) || base.search) throw new Error("Configured dashboard destination is not a fixed URL base");
}

const isPlain = (url: URL) => !url.username && !url.password && !url.hash;
/**
 * The added slash keeps `/api2` from counting as below `/api`.
 */
const isBelow = (path: string, basePath: string) =>
  basePath === "" || path === basePath || path.startsWith(`${basePath}/`);
const withoutTrailingSlashes = (path: string) => path.replace(/\/+$/, "");

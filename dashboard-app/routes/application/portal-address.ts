import type { DashboardHost } from "#auth-config";

/** Where the booking page stands among the routes. In addresses it is the fleet's host itself, with a language. */
const PAGE_SEGMENT = "booking-page";
const shownPath = /^\/([^/]+)\/*$/;
const innerPath = new RegExp(`^/([^/]+)/${PAGE_SEGMENT}$`);

/** On a fleet's own host, `/de` is its booking page; deeper paths are the dashboard's. */
export const portalRewrite = ({ kind }: DashboardHost) =>
  kind === "fleetPortal"
    ? {
        input: ({ url }: { url: URL }) => withPath(url, shownPath, `/$1/${PAGE_SEGMENT}`),
        output: ({ url }: { url: URL }) => withPath(url, innerPath, "/$1"),
      }
    : undefined;

function withPath(url: URL, pattern: RegExp, path: string): URL {
  // The card has no language in its path.
  if (url.pathname !== "/embed") url.pathname = url.pathname.replace(pattern, path);
  return url;
}

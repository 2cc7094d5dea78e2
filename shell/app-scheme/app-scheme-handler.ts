import { realpathSync, statSync } from "node:fs";
import { sep } from "node:path";
import { pathToFileURL } from "node:url";
import type { Net, Protocol } from "electron";
import { APP_SCHEME } from "#sdk/addresses";
import { buildContentSecurityPolicy } from "./content-policy";
import { type RequestKind, resolveAppSchemeRequest } from "./resolve-request";

type AppSchemeHost = {
  protocol: Pick<Protocol, "handle">;
  net: Pick<Net, "fetch">;
  /** The folder of the built pages. */
  pageRoot: string;
  apiOrigin: string;
};

/** Serves the dashboard's pages to the main window, each with the content policy. */
export function registerAppSchemeHandler({ protocol, net, pageRoot, apiOrigin }: AppSchemeHost): void {
  const contentPolicy = buildContentSecurityPolicy(apiOrigin);
  // A link in the folder could lead out of it.
  const isServable = (path: string) =>
    statSync(path, { throwIfNoEntry: false })?.isFile() === true &&
    realpathSync(path).startsWith(realpathSync(pageRoot) + sep);

  protocol.handle(APP_SCHEME, async (request) => {
    if (request.method !== "GET" && request.method !== "HEAD") return new Response(null, { status: 405 });
    const resolved = resolveAppSchemeRequest({ pageRoot, url: request.url, kind: requestKind(request), isServable });
    if (resolved.type === "rejected") return new Response(null, { status: 404 });

    const file = await net.fetch(pathToFileURL(resolved.path).href, { method: request.method });
    const headers = new Headers(file.headers);
    headers.set("content-security-policy", contentPolicy);
    headers.set("cross-origin-opener-policy", "same-origin");
    headers.set("referrer-policy", "no-referrer");
    headers.set("x-content-type-options", "nosniff");
    return new Response(request.method === "HEAD" ? null : file.body, {
      status: file.status,
      statusText: file.statusText,
      headers,
    });
  });
}

/** The system leaves a request's destination empty, but only a page that is opened asks for HTML. */
function requestKind({ destination, headers }: Request): RequestKind {
  if (destination) return destination === "document" ? "document" : "other";
  return headers.get("accept")?.includes("text/html") ? "document" : "other";
}

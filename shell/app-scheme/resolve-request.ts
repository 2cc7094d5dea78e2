import { extname, resolve, sep } from "node:path";
import { APP_ORIGIN, APP_SCHEME } from "#sdk/addresses";

/** `document` when the window opens a page, `other` for everything that a page loads. */
export type RequestKind = "document" | "other";

export type ResolvedRequest = { type: "asset" | "fallback"; path: string } | { type: "rejected" };

type Options = {
  pageRoot: string;
  url: string;
  kind: RequestKind;
  /** Whether a file that may be served lies at a path. */
  isServable: (path: string) => boolean;
};

const rejected = { type: "rejected" } as const;

/** Finds the file for an address of the app scheme. Routes of the dashboard, which have none, get the entry page. */
export function resolveAppSchemeRequest({ pageRoot, url, kind, isServable }: Options): ResolvedRequest {
  if (!URL.canParse(url)) return rejected;
  const { protocol, hostname, username, password, port } = new URL(url);
  if (protocol !== `${APP_SCHEME}:` || hostname !== "app" || username || password || port) return rejected;

  // The raw text, since a parsed path has its dot segments already resolved.
  const path = decodePath(url.slice(APP_ORIGIN.length).split(/[?#]/)[0] || "/");
  if (path === null || /[\\\0]/.test(path) || path.split("/").includes("..")) return rejected;
  if (path !== "/" && path.endsWith("/")) return rejected;

  const entryPage = resolve(pageRoot, "index.html");
  const file = path === "/" ? entryPage : resolve(pageRoot, `.${path}`);
  if (file !== pageRoot && !file.startsWith(pageRoot.endsWith(sep) ? pageRoot : pageRoot + sep)) return rejected;
  if (isServable(file)) return { type: "asset", path: file };
  if (extname(path) || kind !== "document") return rejected;
  return isServable(entryPage) ? { type: "fallback", path: entryPage } : rejected;
}

function decodePath(path: string): string | null {
  try {
    return decodeURIComponent(path);
  } catch {
    return null;
  }
}

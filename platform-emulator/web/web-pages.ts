import { readFile } from "node:fs/promises";
import { extname, join, normalize, resolve, sep } from "node:path";

/** Where the build puts the dashboard for browsers, or the development server its own. */
const BUILT_PAGES = resolve(import.meta.dirname, "../..", process.env.TROVELA_WEB_PAGES ?? ".build/web");

const CONTENT_TYPES: Record<string, string> = {
  ".css": "text/css; charset=utf-8",
  ".html": "text/html; charset=utf-8",
  ".ico": "image/x-icon",
  ".jpg": "image/jpeg",
  ".js": "text/javascript; charset=utf-8",
  ".json": "application/json",
  ".png": "image/png",
  ".svg": "image/svg+xml",
  ".webp": "image/webp",
  ".woff2": "font/woff2",
};

const notBuilt = `<!doctype html><meta charset="utf-8"><title>Trovela</title>
<p>The dashboard for browsers is not built yet: <code>npx vite build renderer --mode web</code>.</p>`;

/**
 * Serves the dashboard to browsers, on the origin of everything that it calls, so that the cookie of the sign-in page is
 * all it needs. Every address without a file is one of the dashboard's own.
 */
export async function answerWebPage(request: Request, folder = BUILT_PAGES): Promise<Response | undefined> {
  if (request.method !== "GET") return undefined;
  const path = normalize(decodeURIComponent(new URL(request.url).pathname));
  const isFile = extname(path) !== "";
  // Who names no kind of answer, as command lines do, gets the page too.
  const wanted = request.headers.get("accept") ?? "*/*";
  if (!isFile && wanted !== "*/*" && !wanted.includes("text/html")) return undefined;
  const file = join(folder, isFile ? path : "web.html");
  if (!file.startsWith(folder + sep)) return undefined;
  const content = await readFile(file).catch(() => undefined);
  if (!content && isFile) return undefined;
  return new Response(content ?? notBuilt, {
    status: content ? 200 : 503,
    headers: {
      "content-type": CONTENT_TYPES[extname(content ? file : ".html")] ?? "application/octet-stream",
      // Built files carry a digest of their content in their names.
      "cache-control": path.startsWith(`${sep}assets${sep}`) ? "max-age=31536000, immutable" : "no-cache",
      "x-content-type-options": "nosniff",
    },
  });
}

/*
 * Builds the component bench with Vite into a temporary directory and serves it from there on the
 * local machine. The build has to be finished before a page is requested, or the answer is 404.
 * Closing the server deletes the directory too, so serving again takes another build.
 */
import { createReadStream, existsSync, mkdtempSync, rmSync } from "node:fs";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { extname, join } from "node:path";
import { fileURLToPath } from "node:url";
import tailwindcss from "@tailwindcss/vite";
import react from "@vitejs/plugin-react";
import { build } from "vite";

/**
 * Two levels up from here, whatever directory the tests are started in.
 */
const project = fileURLToPath(new URL("../..", import.meta.url));
// Several test files build it at the same time.
const builtBench = mkdtempSync(join(tmpdir(), "component-bench-"));

/** The host's policy for the pages, without the outside services. */
const contentPolicy = [
  "default-src 'none'",
  "script-src 'self'",
  "style-src 'self'",
  "style-src-elem 'self'",
  "style-src-attr 'unsafe-inline'",
  "font-src 'self'",
  "img-src 'self' blob: data:",
  "media-src blob:",
  "worker-src 'none'",
  "object-src 'none'",
  "base-uri 'none'",
  "form-action 'none'",
  "frame-ancestors 'none'",
].join("; ");

const contentTypes: Record<string, string> = {
  ".html": "text/html; charset=utf-8",
  ".js": "text/javascript",
  ".css": "text/css",
  ".svg": "image/svg+xml",
  ".woff2": "font/woff2",
};

export async function buildBench(): Promise<void> {
  // No config file is read, so the plugins have to be named here. Nothing is inlined, because the
  // policy above would refuse a font in a data URL.
  await build({
    configFile: false,
    logLevel: "warn",
    root: join(project, "ui", "bench"),
    publicDir: join(project, "renderer", "public"),
    plugins: [react(), tailwindcss()],
    build: { outDir: builtBench, emptyOutDir: true, assetsInlineLimit: 0, chunkSizeWarningLimit: 4000 },
  });
}

/** Serves the built bench as the host serves its pages. */
export async function serveBench(port = 0): Promise<{ url: string; close: () => void }> {
  const server = createServer((request, response) => {
    // Drops the query, which only the page reads: "/?locale=de&part=charts" is served as "/".
    const path = new URL(request.url ?? "/", "http://localhost").pathname;
    const file = join(builtBench, path === "/" ? "index.html" : path);
    if (!file.startsWith(builtBench) || !existsSync(file)) {
      response.writeHead(404).end();
      return;
    }
    response.writeHead(200, {
      "content-security-policy": contentPolicy,
      "content-type": contentTypes[extname(file)] ?? "application/octet-stream",
    });
    createReadStream(file).pipe(response);
  });
  // Port 0 lets the system pick a free one, which is read back from the server's address below.
  await new Promise<void>((resolve) => server.listen(port, "127.0.0.1", resolve));
  const close = () => {
    server.close();
    rmSync(builtBench, { recursive: true, force: true });
  };
  return { url: `http://127.0.0.1:${(server.address() as AddressInfo).port}/`, close };
}

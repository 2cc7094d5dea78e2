import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { readFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { afterAll, beforeAll, describe, expect, it } from "vitest";
import { registerAppSchemeHandler } from "./app-scheme-handler";
import { resolveAppSchemeRequest } from "./resolve-request";

const files = new Set(["/pages/index.html", "/pages/assets/app.js"]);
/**
 * A route gets the same file as "/", but as a fallback; the type tells the two apart.
 */
const entryPage = { type: "fallback", path: "/pages/index.html" };
const rejected = { type: "rejected" };

// "/assets/old.js" has an extension, so it counts as a missing file and not as a route, even when
// opened as a page. The encoded dots are found because the resolver decodes the raw text; a parsed
// URL would already have folded them away. "%5c" decodes to a backslash and "%00" to a null
// character, both refused, and "%zz" cannot be decoded at all.
describe("address", () => {
  it.each([
    { url: "trovela-dashboard://app/", result: { type: "asset", path: "/pages/index.html" } },
    { url: "trovela-dashboard://app", result: { type: "asset", path: "/pages/index.html" } },
    { url: "trovela-dashboard://app/assets/app.js?v=1", result: { type: "asset", path: "/pages/assets/app.js" } },
    { url: "trovela-dashboard://app/de/fleet/orders?orderId=1", result: entryPage },
    { url: "trovela-dashboard://app/de/fleet/orders", kind: "other", result: rejected },
    { url: "trovela-dashboard://app/assets/old.js", result: rejected },
    { url: "trovela-dashboard://app/assets/", result: rejected },
    { url: "trovela-dashboard://app/assets/%2e%2e/%2e%2e/secret", result: rejected },
    { url: "trovela-dashboard://app/assets/..%5csecret", result: rejected },
    { url: "trovela-dashboard://app/%00", result: rejected },
    { url: "trovela-dashboard://app/%zz", result: rejected },
    { url: "trovela-dashboard://app:8080/", result: rejected },
    { url: "trovela-dashboard://user@app/", result: rejected },
    { url: "trovela-dashboard://other/", result: rejected },
    { url: "file:///pages/index.html", result: rejected },
  ])("$url as $kind gives $result.type", ({ url, kind, result }) => {
    // Rows without a kind run as an opened page, so their rejections come from the address and not
    // from the kind.
    const resolved = resolveAppSchemeRequest({
      pageRoot: "/pages",
      url,
      kind: kind === "other" ? "other" : "document",
      isServable: (path) => files.has(path),
    });
    expect(resolved).toEqual(result);
  });
});

describe("answer", () => {
  // Filled in by the fake `handle` during `beforeAll`, so it can only be called from within a
  // test.
  let answer: (request: Request) => Promise<Response> | Response;
  let pageRoot: string;

  beforeAll(() => {
    pageRoot = mkdtempSync(join(tmpdir(), "pages-"));
    // The handler looks at the disk itself and follows links before it serves anything, so this
    // file has to exist.
    writeFileSync(join(pageRoot, "index.html"), "<title>Dashboard</title>");
    registerAppSchemeHandler({
      protocol: {
        handle: (_scheme, handler) => {
          answer = handler;
        },
      },
      net: {
        // The handler passes a file URL, which is turned back into a path here. The content type
        // is set so that a test can see it survive the added headers.
        fetch: async (url) =>
          new Response(await readFile(fileURLToPath(String(url))), { headers: { "content-type": "text/html" } }),
      },
      pageRoot,
      apiOrigin: "https://api.trovela.example",
    });
  });
  afterAll(() => rmSync(pageRoot, { recursive: true }));

  // The path has no file, so an answer must come through the fallback. A request built here has an
  // empty destination, which leaves the accept header to decide whether it is a page.
  const ask = (method: string, accept = "text/html") =>
    answer(new Request("trovela-dashboard://app/de/orders", { method, headers: { accept } }));

  it("is the entry page with all four headers for a route", async () => {
    const page = await ask("GET");
    expect(await page.text()).toContain("Dashboard");
    expect(Object.fromEntries(page.headers)).toMatchObject({
      "content-type": "text/html",
      "cross-origin-opener-policy": "same-origin",
      "referrer-policy": "no-referrer",
      "x-content-type-options": "nosniff",
    });
    // Splits at the same separator the policy is joined with. A directive added to the policy or
    // taken out of it has to change this count.
    const policy = page.headers.get("content-security-policy")?.split("; ");
    expect(policy).toHaveLength(15);
    expect(policy?.find((directive) => directive.startsWith("frame-src"))).toContain("https://api.trovela.example");
  });

  // HEAD finds the page like GET but drops the body. POST is refused before its address is looked
  // at. A GET that does not ask for HTML is no page, so the route has no fallback and gives 404.
  it.each([
    { method: "HEAD", accept: "text/html", status: 200 },
    { method: "POST", accept: "text/html", status: 405 },
    { method: "GET", accept: "*/*", status: 404 },
  ])("has no body for $method with $accept", async ({ method, accept, status }) => {
    const response = await ask(method, accept);
    expect(response.status).toBe(status);
    expect(await response.text()).toBe("");
  });
});

/*
 * Builds a small sample host, starts it as an application and checks, through its page, that
 * Electron's interfaces behave as expected. The page calls the host through the exposed `sample`
 * object, and a local server supplies the links, redirects and sockets that the host is sent to.
 * All tests share one running application, whose accumulated output shows what the first instance
 * heard of later starts.
 */
import { execFileSync } from "node:child_process";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, it } from "vitest";
import { WebSocketServer } from "ws";
import { TestApplication } from "#electron-on-chromium/testing";

/**
 * Has to match what the host's bridge exposes: the object is only declared here, so a mismatch
 * shows up when a test runs.
 */
type Sample = {
  argument: string;
  invoke(channel: string, ...args: unknown[]): Promise<unknown>;
  openEcho(): { send(data: unknown): void; onMessage(listener: (data: unknown) => void): void };
};
declare const sample: Sample;

const outDir = join(import.meta.dirname, "../../.build/electron-on-chromium-test");
const sockets = new WebSocketServer({ noServer: true });
const server = createServer((request, response) => {
  if (request.url === "/page") {
    response.setHeader("content-type", "text/html");
    response.end(`<a href="com.trovela.dashboard:/link">link</a><a href="/moved-to-app">redirect</a>`);
    return;
  }
  // Any path other than the two named ones is redirected to /elsewhere. Two cookies are set so
  // that a repeated header can be checked.
  const location = request.url === "/moved-to-app" ? "com.trovela.dashboard:/redirect" : "/elsewhere";
  response.writeHead(302, { location, "set-cookie": ["a=1", "b=2"] });
  response.end();
});
server.on("upgrade", (request, socket, head) => {
  if (request.headers.authorization === "Bearer good") {
    sockets.handleUpgrade(request, socket, head, (client) => client.send("hello"));
  } else socket.end("HTTP/1.1 401 Unauthorized\r\ncontent-length: 0\r\n\r\n");
});

let application: TestApplication;
let page: Page;
let origin: string;

beforeAll(async () => {
  // The build comes first because it puts the main file, which the application is started with,
  // into outDir.
  execFileSync(process.execPath, ["scripts/build-host.js", join(import.meta.dirname, "host"), outDir]);
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  application = new TestApplication({ main: join(outDir, "main-on-chromium.js") });
  page = await application.window();
  await page.waitForFunction(() => document.title === "Sample");
});

afterAll(async () => {
  await application?.stop();
  server.close();
});

it("shows a page of an own scheme under its own address and policy", async () => {
  expect(await page.textContent("h1")).toBe("sample://app/deep/page?query=1");
  expect(await page.evaluate(async () => (await fetch("/data")).text())).toBe("data");
  // The address is passed as an argument because the function runs inside the page, where the
  // test's variables don't exist.
  const refused = page.evaluate((url) => fetch(url), origin);
  await expect(refused).rejects.toThrow("Failed to fetch");
});

it("answers a page's call with the result or the error", async () => {
  expect(await page.evaluate(() => [sample.argument, Object.isFrozen(sample)])).toEqual(["--sample=1", true]);
  expect(await page.evaluate(() => sample.invoke("add", 1, 2))).toBe(3);
  const failed = page.evaluate(() => sample.invoke("add", 1, undefined));
  await expect(failed).rejects.toThrow("Error invoking remote method 'add': Error: Not a number");
});

it("carries bytes through a port and back in their order", async () => {
  const received = await page.evaluate(async () => {
    const echo = sample.openEcho();
    // Sixteen chunks of 65,536 bytes, each filled with its own index. The length and the first and
    // last byte then prove both place and completeness: chunk 3 comes back as [65536, 3, 3].
    const chunks = Array.from({ length: 16 }, (_, index) => new Uint8Array(65_536).fill(index));
    const answers: Uint8Array[] = [];
    const all = new Promise<void>((resolve) => {
      echo.onMessage((data) => {
        answers.push(data as Uint8Array);
        if (answers.length === chunks.length) resolve();
      });
    });
    // Everything is sent without waiting for answers, so several chunks can be under way at once
    // and their order is really tested.
    for (const chunk of chunks) echo.send(chunk);
    await all;
    return answers.map((bytes) => [bytes.length, bytes[0], bytes.at(-1)]);
  });
  expect(received).toEqual(Array.from({ length: 16 }, (_, index) => [65_536, index, index]));
});

it("hands a second start to the first", async () => {
  // The second start ends with 0, while its link appears in the output of the first.
  expect(await application.startAgain("com.trovela.dashboard:/second")).toBe(0);
  await expect.poll(() => application.output).toContain("second start: com.trovela.dashboard:/second");
});

it("brings links of the system's browser back to the application", async () => {
  await page.evaluate((url) => sample.invoke("open", url), `${origin}/page`);
  const browser = await application.systemBrowser();
  await browser.click("text=link");
  await expect.poll(() => application.output).toContain("second start: com.trovela.dashboard:/link");
  // The link before led out to the application and left the page in place, so this one can be
  // clicked without loading it again.
  await browser.click("text=redirect");
  await expect.poll(() => application.output).toContain("second start: com.trovela.dashboard:/redirect");
});

it("tells the status and headers of a redirect", async () => {
  // /old falls to the server's last branch. Its relative location must come back as a full
  // address, and the two cookies as separate entries.
  const redirect = await page.evaluate((url) => sample.invoke("redirect", url), `${origin}/old`);
  expect(redirect).toMatchObject({
    status: 302,
    location: `${origin}/elsewhere`,
    headers: { "set-cookie": ["a=1", "b=2"] },
  });
});

// With the good token the socket opens, greets, refuses the first close and then closes with 1000.
// With the expired one the handshake ends at 401, which a page only sees as code 1006 with no
// reason.
it.each([
  {
    token: "good",
    result: {
      statuses: [101],
      events: [
        { type: "message", data: "hello" },
        { type: "refused", name: "InvalidAccessError" },
        { type: "close", code: 1000, reason: "done" },
      ],
    },
  },
  { token: "expired", result: { statuses: [401], events: [{ type: "close", code: 1006, reason: "" }] } },
])("opens a hidden window's socket with the $token credential", async ({ token, result }) => {
  const [url, given] = [origin.replace("http", "ws"), token];
  expect(await page.evaluate(([to, by]) => sample.invoke("socket", to, by), [url, given])).toEqual(result);
});

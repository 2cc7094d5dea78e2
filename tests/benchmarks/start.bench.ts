import { spawn } from "node:child_process";
import { once } from "node:events";
import { mkdtempSync, rmSync } from "node:fs";
import { createServer } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { type Browser, chromium } from "playwright-core";
import { it } from "vitest";
import { startPlatform } from "#platform";
import { benchmark, openDashboard } from "../support";

it("opens", () => benchmark("npm start to the first usable page", 3000, timeStart));

it("waits for few answers one after the other", async () => {
  const platform = await startPlatform();
  const timeFirstRows = async (delayMs: number) => {
    const lift = platform.faults.add({ path: "/", delayMs });
    const { page, close } = await openDashboard({
      signedInAs: "tobias.arndt@trovela.example",
      path: "/en/fleet/orders",
      platform,
    });
    await page.locator("tbody tr[tabindex]").first().waitFor();
    const time = await page.evaluate(() => performance.now());
    await close();
    lift();
    return time;
  };
  await benchmark("First rows, later with 100 ms on every request", 220, async () => {
    const near = await timeFirstRows(0);
    return (await timeFirstRows(100)) - near;
  });
  await platform.stop();
});

async function timeStart(): Promise<number> {
  const files = mkdtempSync(join(tmpdir(), "trovela-bench-"));
  const port = await freePort();
  const begin = performance.now();
  const application = spawn("npm", ["start"], {
    env: { ...process.env, XDG_CONFIG_HOME: files, CHROMIUM_HEADLESS: "1", CHROMIUM_DEBUGGING_PORT: String(port) },
    detached: true,
    stdio: "ignore",
  });
  const exited = once(application, "exit");
  const browser = await connect(port);
  while (!(await isUsable(browser))) await wait(10);
  const time = performance.now() - begin;
  await browser.close();
  // The whole group, as Ctrl+C in a terminal does.
  if (application.pid) process.kill(-application.pid, "SIGINT");
  await exited;
  rmSync(files, { recursive: true, force: true, maxRetries: 5 });
  return time;
}

async function connect(port: number): Promise<Browser> {
  while (true) {
    const browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`).catch(() => null);
    if (browser) return browser;
    await wait(10);
  }
}

async function isUsable(browser: Browser): Promise<boolean> {
  const pages = browser.contexts().flatMap((context) => context.pages());
  const texts = pages.map((page) => page.evaluate(() => document.getElementById("root")?.textContent).catch(() => ""));
  return (await Promise.all(texts)).some((text) => text);
}

async function freePort(): Promise<number> {
  const server = createServer().listen(0, "127.0.0.1");
  await once(server, "listening");
  const address = server.address();
  server.close();
  return typeof address === "object" && address ? address.port : 0;
}

import { readFileSync, statSync } from "node:fs";
import { join } from "node:path";
import { brotliCompressSync } from "node:zlib";
import type { Page } from "playwright-core";
import { beforeAll, it } from "vitest";
import { parseOrderTopic } from "#sdk/gateway";
import { SUPPORTED_LOCALES } from "#sdk/locale";
import { benchmark, report, sharedDashboard } from "../support";

const pages = join(import.meta.dirname, "../../.build/app/renderer/main_window");
const EVENTS_PER_SECOND = 1_000;
const TICKS_PER_SECOND = 50;

const dashboard = sharedDashboard({ signedInAs: "tobias.arndt@trovela.example", seed: "large" });
let page: Page;

beforeAll(async () => {
  page = dashboard().page;
  await page.addInitScript(() => {
    const tasks: number[] = [];
    Object.assign(window, { longTasks: tasks });
    const observer = new PerformanceObserver((list) =>
      tasks.push(...list.getEntries().map(({ duration }) => duration)),
    );
    observer.observe({ type: "longtask", buffered: true });
    const rows = new MutationObserver(() => {
      if (!document.querySelector("tbody tr[tabindex]")) return;
      rows.disconnect();
      Object.assign(window, { listStoodAt: performance.now() });
    });
    rows.observe(document, { childList: true, subtree: true });
  });
});

/** Starts the page anew at the fleet's orders; ends when nothing more comes by itself. */
async function openOrders(): Promise<void> {
  await page.goto(new URL("/en/fleet/orders", page.url()).href);
  // Looking for its role would itself keep the page busy.
  await page.locator("main").waitFor();
  for (let before = -1, scripts = 0; before !== scripts; ) {
    await page.waitForTimeout(500);
    before = scripts;
    scripts = (await loadedScripts()).length;
  }
}

const loadedScripts = (until = Number.POSITIVE_INFINITY) =>
  page.evaluate((end) => {
    const files = performance.getEntriesByType("resource").filter(({ startTime }) => startTime < end);
    return files.map(({ name }) => new URL(name).pathname).filter((path) => path.endsWith(".js"));
  }, until);

it("needs little script for the first list", async () => {
  await openOrders();
  const isText = (path: string) => SUPPORTED_LOCALES.some((name) => path.startsWith(`/assets/${name}-`));
  // What follows is fetched ahead while the browser is idle: the drawer and the form for a new order.
  const listStoodAt = await page.evaluate(() => (window as unknown as { listStoodAt: number }).listStoodAt);
  const all = await loadedScripts(listStoodAt);
  const decoded = all.reduce((sum, path) => sum + statSync(join(pages, path)).size, 0);
  // The first rows cannot do without 750 KB of it, half of which is React, the router, the queries and the platform's protocol.
  // What else comes along are parts of shared modules that only later pages use.
  report("Script before the first rows, with texts", decoded / 1000, 805, "KB");
  const scripts = all.filter((path) => !isText(path));
  const sizes = scripts.map((path) => brotliCompressSync(readFileSync(join(pages, path))).length);
  const total = sizes.reduce((sum, size) => sum + size, 0);
  report("Script of the first list, compressed with Brotli, without texts", total / 1000, 217, "KB");
});

it("starts in small steps", () =>
  benchmark("Longest task at the start", 50, async () => {
    await openOrders();
    return page.evaluate(() => Math.max(0, ...(window as unknown as { longTasks: number[] }).longTasks));
  }));

it("takes in many events", async () => {
  await openOrders();
  const { events, gateway } = dashboard().platform;
  const topics = gateway.topics();
  if (topics.length === 0) {
    console.log("Events: the page follows nothing yet");
    return;
  }
  let count = 0;
  const timer = setInterval(() => {
    for (let event = 0; event < EVENTS_PER_SECOND / TICKS_PER_SECOND; event++, count++) {
      const topic = topics[count % topics.length] ?? "";
      const { orderId } = parseOrderTopic(topic) ?? {};
      events.publish(topic, { data: { orderId, status: "in_transit", etaMinutes: count % 90, sequence: count } });
    }
  }, 1000 / TICKS_PER_SECOND);
  const name = `Longest frame with ${EVENTS_PER_SECOND} events a second on ${topics.length} topics`;
  await benchmark(name, 50, () => page.evaluate(longestFrame));
  clearInterval(timer);
});

/** The longest time between two frames within a second. */
async function longestFrame(): Promise<number> {
  const nextFrame = () => new Promise<number>((resolve) => requestAnimationFrame(resolve));
  const begin = await nextFrame();
  let longest = 0;
  for (let last = begin; last - begin < 1000; ) {
    const now = await nextFrame();
    longest = Math.max(longest, now - last);
    last = now;
  }
  return longest;
}

it("leaves nothing behind on the way between two pages", async () => {
  await openOrders();
  const devtools = await page.context().newCDPSession(page);
  await devtools.send("Performance.enable");
  const measure = async () => {
    await page.locator("tbody tr[tabindex]").last().waitFor();
    // What the page does after it stands, and what it then lets go of.
    await page.waitForTimeout(3000);
    await devtools.send("HeapProfiler.collectGarbage");
    const { metrics } = await devtools.send("Performance.getMetrics");
    const read = (name: string) => metrics.find((metric) => metric.name === name)?.value ?? 0;
    return { listeners: read("JSEventListeners"), heap: read("JSHeapUsedSize") };
  };
  const goRound = async (times: number) => {
    for (let trip = 0; trip < times; trip++) {
      for (const address of ["/en/fleet/dispatch", "/en/fleet/orders"]) {
        await page.locator(`header a[href="${address}"]`).first().click();
        await page.waitForURL(({ pathname }) => pathname === address);
      }
    }
  };
  // Everything is loaded and compiled, and every cache has something in it.
  await goRound(10);
  const before = await measure();
  await goRound(50);
  const after = await measure();
  report("Listeners left by fifty round trips", after.listeners - before.listeners, 0, "listeners");
  report("Heap grown by fifty round trips", (after.heap / before.heap - 1) * 100, 10, "%");
});

/*
 * Compares how the same pages open for a small and a large fleet, each on its own platform and in
 * its own page. Every opening yields the time to the first row, the longest task and the number of
 * requests; the medians of both fleets are then set against each other. Comparing the two keeps
 * the speed of the machine mostly out of the result. Observers installed before the first
 * measurement collect the long tasks that each opening reads at its end.
 */
import type { Page } from "playwright-core";
import { it } from "vitest";
import { type Platform, startPlatform } from "#platform";
import { openInBrowser, report } from "../support";

/** What shows first on each page. */
const PAGES = [
  { name: "Dispatch", path: "/en/fleet/dispatch?view=kanban", firstRow: "main li[data-index]" },
  { name: "Calendar", path: "/en/fleet/calendar", firstRow: "[data-block]" },
  { name: "Orders", path: "/en/fleet/orders", firstRow: "tbody tr[tabindex]" },
  { name: "Invoices", path: "/en/fleet/invoices", firstRow: "tbody tr[tabindex]" },
  { name: "Inbox", path: "/en/fleet/inbox", firstRow: "[data-inbox-thread-id]" },
];
/**
 * An odd number, so that the median is a run that took place: index 1 of three.
 */
const RUNS = 3;
const QUIET_MS = 1000;

type Opening = { firstRowMs: number; longestTaskMs: number; requests: number };

/**
 * Exists only in the browser, where the script from openFleet creates it. It may be used only
 * inside functions that are evaluated in the page.
 */
declare const seen: { tasks: PerformanceEntry[] };

it("opens a large fleet's pages nearly as quickly as a small one's", async () => {
  const fleets = [await startPlatform(), await startPlatform({ seed: "large" })];
  const pages = await Promise.all(fleets.map(openFleet));
  for (const { name, path, firstRow } of PAGES) {
    const [small, large] = [[], []] as [Opening[], Opening[]];
    // By turns, so that whatever else the machine does slows both down.
    for (let run = 0; run < RUNS; run++) {
      // The index ties the lists to the pages: 0 is the small fleet and 1 the large one, in the
      // order in which the platforms were started.
      for (const [index, openings] of [small, large].entries()) {
        openings.push(await open(pages[index] as Page, path, firstRow));
      }
    }
    // In percent: 300 ms against 200 ms gives 150, which just meets the limit for the first rows.
    const ratio = (of: keyof Opening) => (100 * median(large, of)) / median(small, of);
    report(`${name}, large to small fleet: first rows`, ratio("firstRowMs"), 150, "%");
    report(`${name}, large to small fleet: longest task`, ratio("longestTaskMs"), 200, "%");
    report(
      `${name}, large to small fleet: more requests`,
      median(large, "requests") - median(small, "requests"),
      2,
      "",
    );
  }
  for (const platform of fleets) await platform.stop();
});

async function openFleet(platform: Platform): Promise<Page> {
  const { page } = await openInBrowser({ signedInAs: "sabine.kessler@trovela.example", path: "/en", platform });
  // Runs at each later navigation before the page's own scripts, so every opening starts with an
  // empty list of tasks.
  await page.addInitScript(() => {
    // Browsers keep 250 entries by default and drop the rest. The count in open would then stand
    // still while requests were still going out.
    performance.setResourceTimingBufferSize(5_000);
    const tasks: PerformanceEntry[] = [];
    Object.assign(window, { seen: { tasks } });
    const observer = new PerformanceObserver((list) => tasks.push(...list.getEntries()));
    observer.observe({ type: "longtask", buffered: true });
  });
  return page;
}

/** Starts the page anew, and waits until it asks for nothing more. */
async function open(page: Page, path: string, firstRow: string): Promise<Opening> {
  // Returns as soon as the new document has begun, so that the search for the first row does not
  // start only after the load event.
  await page.goto(new URL(path, page.url()).href, { waitUntil: "commit" });
  // An element without text gives an empty string, so the wait goes on until the row has content.
  // The handle then holds the time since the navigation began.
  const firstRowAt = await page.waitForFunction(
    (selector) => document.querySelector(selector)?.textContent && performance.now(),
    firstRow,
  );
  const countRequests = () => page.evaluate(() => performance.getEntriesByType("resource").length);
  // Ends when two counts a second apart agree: with 40, 55 and 55 requests it stops after the
  // third. The -1 makes sure that at least one round is made.
  for (let before = -1, now = 0; before !== now; ) {
    before = now;
    await page.waitForTimeout(QUIET_MS);
    now = await countRequests();
  }
  return firstRowAt.evaluate((shownAt) => {
    const requests = performance
      .getEntriesByType("resource")
      .filter((entry) => (entry as PerformanceResourceTiming).initiatorType === "fetch") as PerformanceResourceTiming[];
    // What the emulated platform needs for its answers is taken off, unless the page itself was busy meanwhile.
    const steps = Array.from({ length: Math.ceil(Number(shownAt)) }, (_, ms) => ms);
    // A set of whole milliseconds, so requests that overlap count once. A request sent at 100.2
    // and answered from 180.7 adds 101 to 179, which makes 79.
    const isWaiting = new Set(
      requests.flatMap(({ requestStart, responseStart }) =>
        steps.slice(Math.ceil(requestStart), Math.max(0, Math.floor(responseStart))),
      ),
    );
    // A task from 120.5 to 180.5 takes 120 to 180 out again. Of the 79 milliseconds above 19
    // remain, so a row shown at 500 counts as 481.
    for (const { startTime, duration } of seen.tasks) {
      for (const ms of steps.slice(Math.floor(startTime), Math.ceil(startTime + duration))) isWaiting.delete(ms);
    }
    return {
      firstRowMs: Number(shownAt) - isWaiting.size,
      // The browser tells of none below 50 ms.
      longestTaskMs: Math.max(50, ...seen.tasks.map(({ duration }) => duration)),
      requests: requests.length,
    };
  });
}

/**
 * Each figure gets its own median, so the values reported for a page may come from different runs.
 * The map makes a new array, and sorting leaves the openings as they were.
 */
const median = (openings: readonly Opening[], of: keyof Opening): number =>
  openings.map((opening) => opening[of]).sort((one, other) => one - other)[Math.floor(RUNS / 2)] ?? 0;

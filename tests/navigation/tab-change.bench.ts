/*
 * Measures how long a click on a tab takes until the new page can be seen. The first benchmark
 * changes between pages that are already loaded and takes its end from the browser's own paint
 * time. The second loads the list afresh for each run, so that the click is the first one, and
 * watches frame by frame for new content. Clock readings are taken inside the page, which keeps
 * the test runner's round trips out of the result.
 */
import { it } from "vitest";
import { benchmark, listRows, openDashboard } from "../support";

/** What the browser says of an element that it has drawn. */
type PaintedElement = PerformanceEntry & { paintTime: number };

it("changes tabs", async () => {
  const { page } = await openDashboard({ signedInAs: "karsten.bergmann@trovela.example" });
  const orders = page.locator("header a[href='/en/business/orders']");
  const goHome = async () => {
    await page.locator("header a[href='/en/business']").last().click();
    await page.waitForURL("**/en/business");
    // Nobody clicks again while the page is still busy.
    await page.waitForTimeout(1000);
  };
  // Everything is loaded once.
  await orders.click();
  await page.waitForURL("**/en/business/orders");
  await goHome();

  await benchmark("Click on a tab to the painted page", 33, async () => {
    const time = await orders.evaluate(async (tab: HTMLAnchorElement) => {
      // The last row that fits the window tells when it was painted.
      const mark = new MutationObserver(() => {
        const row = document.querySelector("main tbody tr[tabindex]:nth-child(12) time span");
        // Mutation callbacks run before the browser paints, so the attribute is there when the row
        // is first drawn. Until the twelfth row exists, `row` is null and the observer goes on
        // watching.
        row?.setAttribute("elementtiming", "row");
        if (row) mark.disconnect();
      });
      mark.observe(document.body, { childList: true, subtree: true });
      const painted = new Promise<number>((resolve) => {
        const entries = new PerformanceObserver((list) => {
          // One entry is enough; later ones would have no promise left to resolve.
          entries.disconnect();
          resolve((list.getEntries()[0] as PaintedElement).paintTime);
        });
        entries.observe({ type: "element" });
      });
      // Starting from a frame callback puts each click at a similar point between two paints.
      await new Promise(requestAnimationFrame);
      const begin = performance.now();
      tab.click();
      return (await painted) - begin;
    });
    // The way back is outside the measured time, and leaves the next run at the same starting
    // page.
    await goHome();
    return time;
  });
});

it("opens tabs for the first time", async () => {
  const { page } = await openDashboard({ signedInAs: "tobias.arndt@trovela.example", path: "/en/fleet/orders" });
  const list = page.url();
  for (const name of ["Dispatch", "Platform", "Inbox", "Administration"]) {
    const tab = page.locator("header nav").getByRole("link", { name });
    await benchmark(`First click on ${name}, a second after the first list, to its own frame`, 100, async () => {
      // A full load drops what the previous run brought into the page's memory.
      await page.goto(list);
      await listRows(page).first().waitFor();
      await page.waitForTimeout(1000);
      // Whoever clicks has the pointer there a moment before.
      await tab.hover();
      await page.waitForTimeout(100);
      return tab.evaluate(async (link: HTMLAnchorElement) => {
        const shown = () => document.querySelector("main")?.firstElementChild;
        const before = shown();
        const begin = performance.now();
        link.click();
        // Both conditions are needed: the old content must have left the document, and the new
        // must already have text. An empty `main` therefore doesn't end the measurement.
        while (before?.isConnected || !shown()?.textContent) await new Promise(requestAnimationFrame);
        // The frame is painted by then.
        await new Promise((resolve) => setTimeout(resolve));
        return performance.now() - begin;
      });
    });
  }
});

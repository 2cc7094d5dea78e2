import { it } from "vitest";
import { benchmark, openDashboard } from "../support";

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
        row?.setAttribute("elementtiming", "row");
        if (row) mark.disconnect();
      });
      mark.observe(document.body, { childList: true, subtree: true });
      const painted = new Promise<number>((resolve) => {
        const entries = new PerformanceObserver((list) => {
          entries.disconnect();
          resolve((list.getEntries()[0] as PaintedElement).paintTime);
        });
        entries.observe({ type: "element" });
      });
      await new Promise(requestAnimationFrame);
      const begin = performance.now();
      tab.click();
      return (await painted) - begin;
    });
    await goHome();
    return time;
  });
});

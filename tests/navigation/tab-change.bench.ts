import { it } from "vitest";
import { benchmark } from "../support/benchmark";
import { openDashboard } from "../support/open-dashboard";

it("changes tabs", async () => {
  const { page, close } = await openDashboard({ signedInAs: "karsten.bergmann@trovela.example" });
  const orders = page.locator("header a[href='/en/business/orders']");
  const home = page.locator("header a[href='/en/business']").last();
  // Everything is loaded once.
  await orders.click();
  await page.waitForURL("**/en/business/orders");
  await home.click();
  await page.waitForURL("**/en/business");

  await benchmark("Click on a tab to the painted page", 33, async () => {
    const time = await orders.evaluate(async (tab: HTMLAnchorElement) => {
      const nextFrame = () => new Promise<number>((resolve) => requestAnimationFrame(resolve));
      await nextFrame();
      const begin = performance.now();
      tab.click();
      // The page is there with its orders.
      while (tab.ariaCurrent !== "page" || !document.querySelector("main tbody tr[tabindex]")) await nextFrame();
      // The frame after the one that was laid out is on the screen.
      await nextFrame();
      return performance.now() - begin;
    });
    await home.click();
    await page.waitForURL("**/en/business");
    // Nobody clicks again while the page is still busy.
    await page.waitForTimeout(1000);
    return time;
  });
  await close();
});

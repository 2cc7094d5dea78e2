import type { Page } from "playwright-core";
import { beforeAll, it } from "vitest";
import { buildOrderTopic } from "#sdk/gateway";
import { benchmark, goTo, sharedDashboard } from "../support";

const ordersTab = `header a[href$="/fleet/orders"]`;

const dashboard = sharedDashboard({
  signedInAs: "tobias.arndt@trovela.example",
  path: "/en/fleet/orders",
  seed: "large",
});
let page: Page;

beforeAll(async () => {
  page = dashboard().page;
  await page.waitForSelector("tbody tr[tabindex]");
});

/** Does something on the page, and gives the time until its text is as wanted: read in each frame that is drawn. */
const timeUntil = (act: string, isDone: string) =>
  page.evaluate(`new Promise((resolve) => {
    const begin = performance.now();
    const look = () => (${isDone}) ? resolve(performance.now() - begin) : requestAnimationFrame(look);
    ${act};
    look();
  })`) as Promise<number>;

const firstRow = `document.querySelector("tbody tr[tabindex]")?.textContent`;

it("lists 10,000 orders", async () => {
  await benchmark("orders, from the click on their tab to the first rows", 350, async () => {
    await goTo(page, "/en/fleet/settings");
    await page.reload();
    await page.waitForSelector(ordersTab);
    await page.waitForTimeout(2000);
    // Whoever clicks has the pointer there a moment before.
    await page.hover(ordersTab);
    await page.waitForTimeout(200);
    return timeUntil(`document.querySelector('${ordersTab}').click()`, firstRow);
  });
  await page.waitForTimeout(2000);
  await benchmark("orders, the next page", 150, async () => {
    const before = JSON.stringify(await page.evaluate(firstRow));
    const time = await timeUntil(
      `[...document.querySelectorAll("button")].find(({ textContent }) => textContent === "Next").click()`,
      `${firstRow} !== ${before}`,
    );
    await page.waitForTimeout(500);
    return time;
  });
});

it("follows an order", async () => {
  await goTo(page, "/en/fleet/orders?status=accepted");
  await page.waitForSelector("tbody tr:first-child [data-status=accepted]");
  await page.waitForTimeout(2000);
  const row = await page.waitForSelector("tbody tr[tabindex]");
  await row.click();
  await page.waitForURL(({ searchParams }) => searchParams.has("orderId"));
  const orderId = new URLSearchParams(await page.evaluate(() => location.search)).get("orderId") ?? "";
  await page.keyboard.press("Escape");
  const order = dashboard().platform.store.orders.get(orderId);
  const topic = buildOrderTopic(order?.organizationId ?? "", orderId);
  let sequence = 1_000_000;
  await benchmark("orders, an event in the row of its order", 100, async () => {
    const status = sequence % 2 ? "accepted" : "in_transit";
    sequence += 1;
    await page.waitForTimeout(1000);
    const shown = row.evaluate(
      (element, wanted) =>
        new Promise<number>((resolve) => {
          const look = () =>
            element.querySelector(`[data-status="${wanted}"]`) ? resolve(Date.now()) : requestAnimationFrame(look);
          look();
        }),
      status,
    );
    await page.waitForTimeout(100);
    const begin = Date.now();
    const trackingStage = status === "accepted" ? "DRIVER_ASSIGNED" : "EN_ROUTE";
    const data = { orderId, status: `ORDER_STATUS_${status.toUpperCase()}`, trackingStage, sequence };
    dashboard().platform.events.publish(topic, { data });
    return (await shown) - begin;
  });
});

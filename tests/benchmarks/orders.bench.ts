/*
 * Measures the orders page in one dashboard with a large seed: opening it from another tab,
 * turning to the next page, and showing a published event in a row. Both tests use the page that
 * is set before them. The first reads its times inside the page with timeUntil, the second
 * compares the clocks of the page and of this process.
 */
import type { Page } from "playwright-core";
import { beforeAll, it } from "vitest";
import { buildDispatchQueueTopic } from "#sdk/gateway";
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

/**
 * Source text, to be evaluated in the page. It yields undefined while no row is there, so by
 * itself it also serves as the condition that the first rows have come.
 */
const firstRow = `document.querySelector("tbody tr[tabindex]")?.textContent`;

it("lists 12,000 orders", async () => {
  await benchmark("orders, from the click on their tab to the first rows", 100, async () => {
    await goTo(page, "/en/fleet/settings");
    await page.reload();
    await page.waitForSelector(ordersTab);
    // Lets the work of the fresh page load end, so that it does not run into the time of the
    // click.
    await page.waitForTimeout(2000);
    // Whoever clicks has the pointer there a moment before.
    await page.hover(ordersTab);
    await page.waitForTimeout(200);
    return timeUntil(`document.querySelector('${ordersTab}').click()`, firstRow);
  });
  await page.waitForTimeout(2000);
  await benchmark("orders, the next page", 80, async () => {
    // Written as a JSON literal, because the text becomes part of the source that timeUntil
    // evaluates. Quotes in a row would otherwise break it.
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
  const topic = buildDispatchQueueTopic(order?.organizationId ?? "");
  // Goes up with each run, so that no two events carry the same number.
  let sequence = 1_000_000;
  await benchmark("orders, an event in the row of its order", 50, async () => {
    sequence += 1;
    // The next reading tells what is true.
    await page.waitForSelector("tbody tr:first-child [data-status=accepted]");
    await page.waitForTimeout(1000);
    // The watch begins before the event is published, and the short wait below lets it get going
    // in the page. Without that, its own start would count as part of the figure.
    const shown = row.evaluate(
      (element) =>
        new Promise<number>((resolve) => {
          // Date.now and not performance.now, whose zero differs between the page and this
          // process.
          const look = () =>
            element.querySelector("[data-status=in_transit]") ? resolve(Date.now()) : requestAnimationFrame(look);
          look();
        }),
    );
    await page.waitForTimeout(100);
    const begin = Date.now();
    const data = { orderId, status: "ORDER_STATUS_IN_TRANSIT", trackingStage: "EN_ROUTE", sequence };
    // Publishes the event without touching the store, where the order keeps its status. That is
    // why the row can return to accepted before the next run.
    dashboard().platform.events.publish(topic, { data });
    return (await shown) - begin;
  });
});

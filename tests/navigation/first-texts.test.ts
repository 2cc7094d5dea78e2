/*
 * Checks what a user sees while texts or code are still on their way. The first test holds back
 * text files in the browser and goes through the first screens in each language without them. The
 * second drops files on the platform, then lets them through one after the other and watches the
 * opened order fill up.
 */
import { readdirSync } from "node:fs";
import { join } from "node:path";
import type { Route } from "playwright-core";
import { expect, it, onTestFinished } from "vitest";
import { startPlatform } from "#platform";
import { listRows, openInBrowser, sharedDashboard } from "../support";

const dispatcher = "tobias.arndt@trovela.example";
const dashboard = sharedDashboard({ signedInAs: dispatcher, path: "/en/fleet/orders" });

it.each([
  { locale: "en", title: "Orders", desk: "Dispatch", list: "Drivers", tab: "Platform", action: "Accept order" },
  {
    locale: "de",
    title: "Aufträge",
    desk: "Disposition",
    list: "Fahrer",
    tab: "Plattform",
    action: "Auftrag annehmen",
  },
])(
  "shows the first screens before the texts of other pages have come: $locale",
  async ({ locale, title, desk, list, tab, action }) => {
    const { page } = dashboard();
    // A text that is missing is an error there.
    const errors: string[] = [];
    // Errors are gathered from before the page loads until the end, so that a text missing on any
    // of the screens counts.
    page.on("console", (message) => message.type() === "error" && errors.push(message.text()));
    // By their address: the page from before may have asked for them too, just before it went.
    const held = new Map<string, Route>();
    await page.route(
      new RegExp(`/assets/${locale}-(?!first)[\\w-]+\\.js$`),
      (route) => void held.set(route.request().url(), route),
    );

    await page.goto(new URL(`/${locale}/fleet/orders`, page.url()).href);
    await listRows(page).first().waitFor();
    await page.getByRole("heading", { name: title }).waitFor();
    // Proves that the other texts were asked for and are really held back; otherwise the test
    // would show nothing.
    await expect.poll(() => held.size).toBe(1);

    // The desk is complete with its tours, which stand on the map beside its lists.
    await page.getByRole("link", { name: desk }).click();
    await page.getByRole("button", { name: list, exact: true }).click();
    await page.getByRole("button", { name: "Bonn und Siegburg" }).waitFor();

    await page.getByRole("link", { name: tab }).click();
    await page.waitForURL("**/fleet/platform");
    // Released only now, after all three screens have been opened without them.
    for (const route of held.values()) await route.fallback();
    await page.getByRole("button", { name: action }).first().waitFor();
    expect(errors).toEqual([]);
  },
);

it("keeps the first list while the network brings neither texts nor code, and shows what was wanted as soon as it does", async () => {
  // A platform of its own, because the dropped files would disturb the tests that share one.
  const platform = await startPlatform();
  onTestFinished(platform.stop);
  // Two files have to match, the texts first and the code of the order sheet second. Each fault
  // gives back a function that ends it.
  const [bringTexts, bringCode] = readdirSync(join(import.meta.dirname, "../../.build/web/assets"))
    .filter((name) => /^(en-(?!first)|order-detail-sheet-content-).*js$/.test(name))
    .map((name) => platform.faults.add({ path: `/assets/${name}`, drop: "before" }));
  const { page } = await openInBrowser({ signedInAs: dispatcher, path: "/en/fleet/orders", platform });
  await listRows(page).first().click();
  await page.waitForURL("**orderId=*");
  // The time origin is new with every load of a document, so an equal value at the end means that
  // the page was never reloaded.
  const openedAt = () => page.evaluate(() => performance.timeOrigin);
  const opened = await openedAt();
  // Only a request that fails from here on counts.
  await page.waitForEvent("requestfailed");
  await page.getByRole("region", { name: "Loading" }).getByRole("button", { name: "Close" }).waitFor();
  // With the texts alone there is a dialog that can be closed, though its content still lacks its
  // code.
  bringTexts?.();
  await page.getByRole("dialog").getByRole("button", { name: "Close" }).waitFor();
  bringCode?.();
  // Allows more than the usual 30 seconds, as the page has to try for the code again by itself.
  await page.getByRole("dialog").getByRole("heading", { name: "Route" }).waitFor({ timeout: 60_000 });
  expect(await openedAt()).toBe(opened);
});

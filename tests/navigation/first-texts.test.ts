import type { Route } from "playwright-core";
import { expect, it } from "vitest";
import { listRows, sharedDashboard } from "../support";

const dashboard = sharedDashboard({ signedInAs: "tobias.arndt@trovela.example", path: "/en/fleet/orders" });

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
    page.on("console", (message) => message.type() === "error" && errors.push(message.text()));
    const held: Route[] = [];
    await page.route(new RegExp(`/assets/${locale}-(?!first)[\\w-]+\\.js$`), (route) => void held.push(route));

    await page.goto(new URL(`/${locale}/fleet/orders`, page.url()).href);
    await listRows(page).first().waitFor();
    await page.getByRole("heading", { name: title }).waitFor();
    await expect.poll(() => held.length).toBe(1);

    // The desk is complete with its tours, which stand on the map beside its lists.
    await page.getByRole("link", { name: desk }).click();
    await page.getByRole("button", { name: list, exact: true }).click();
    await page.getByRole("button", { name: "Bonn und Siegburg" }).waitFor();

    await page.getByRole("link", { name: tab }).click();
    await page.waitForURL("**/fleet/platform");
    await held[0]?.fallback();
    await page.getByRole("button", { name: action }).first().waitFor();
    expect(errors).toEqual([]);
  },
);

it("keeps the first list while the network brings no further texts, and shows what needs them as soon as it does", async () => {
  const { page } = dashboard();
  await page.clock.install();
  let refused = 0;
  const lateTexts = /\/assets\/en-(?!first)[\w-]+\.js/;
  await page.route(lateTexts, async (route) => {
    await route.abort();
    refused += 1;
  });
  await page.goto(new URL("/en/fleet/orders", page.url()).href);
  const search = page.getByRole("searchbox");
  await search.fill("Optik");
  // The next try begins only after the last one has failed, so time goes on until it has come.
  const later = () => page.clock.fastForward(10_000);
  await expect.poll(() => later().then(() => refused)).toBeGreaterThan(5);
  expect(await search.inputValue()).toBe("Optik");

  await page.unroute(lateTexts);
  const tour = page.getByRole("button", { name: "Open tour" }).first();
  await expect.poll(() => later().then(() => tour.isVisible())).toBe(true);
});

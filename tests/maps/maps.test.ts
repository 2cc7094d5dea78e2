import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, it } from "vitest";
import { TestApplication } from "#electron-on-chromium/testing";
import { type Platform, startPlatform } from "#platform";
import { platformVariables, signIn } from "../desktop/plain-page-host";
import { buildMapsHost } from "./maps-host";

let platform: Platform;
let application: TestApplication;
let page: Page;

beforeAll(async () => {
  const main = await buildMapsHost();
  platform = await startPlatform();
  const settings = { preferredLanguages: ["de-DE"] };
  application = new TestApplication({ main, environment: platformVariables(platform.origin), settings });
  page = await application.window();
  await page.getByLabel("Address").waitFor();
  await signIn(application, page);
});

afterAll(async () => {
  await application?.stop();
  await platform?.stop();
});

const map = () => page.frameLocator("iframe");
const field = () => page.getByRole("combobox", { name: "Address" });
const fail = (path: string, times = 1) => platform.faults.add({ path, times, status: 500 });

async function openPage() {
  await page.reload();
  await page.getByText("Map rendered").waitFor({ state: "attached" });
}

it("completes an address by keyboard alone", async () => {
  await openPage();
  await page.keyboard.press("Tab");
  await page.keyboard.type("venloer str 4, koln");
  await page.getByRole("option", { name: "Venloer Straße 4" }).waitFor();
  await page.keyboard.press("ArrowDown");
  await page.keyboard.press("Enter");

  await expect.poll(() => field().inputValue()).toBe("Venloer Straße 4");
  expect(await page.getByRole("option").count()).toBe(0);
  expect(await field().evaluate((element) => element === document.activeElement)).toBe(true);
  expect(JSON.parse((await page.getByTestId("picked").textContent()) ?? "")).toMatchObject({
    street: "Venloer Straße 4",
    streetNumber: "4",
    postalCode: "50827",
    city: "Köln",
    country: "DE",
  });
});

it("keeps what was typed when no places come, and searches again with the next letter", async () => {
  await openPage();
  await field().focus();
  fail("/api/maps/autocomplete");
  await page.keyboard.type("venloer");
  const searching = page.getByText("Adressen werden gesucht");
  await searching.waitFor();
  await searching.waitFor({ state: "detached" });
  expect([await field().inputValue(), await page.getByRole("option").count()]).toEqual(["venloer", 0]);

  await page.keyboard.type(" ");
  await page.keyboard.type("s");
  await page.getByRole("option").first().waitFor();
  fail("/api/maps/place-details");
  await page.getByRole("option").first().click();
  await page.keyboard.press("Escape");
  await page.getByRole("option").first().waitFor({ state: "detached" });
  expect(await field().inputValue()).toBe("venloer s");
});

it("places a stop under the pin by keyboard, also after a spot without an address", async () => {
  await openPage();
  await expect
    .poll(() =>
      map()
        .getByRole("button", { name: /^(pickup|stop|dropoff) \d$/ })
        .count(),
    )
    .toBe(3);

  await page.getByRole("button", { name: "Place stop 2" }).press("Enter");
  const address = page.getByRole("main").getByRole("status").last();
  const confirm = page.getByRole("button", { name: "Punkt bestätigen" });
  await expect.poll(() => address.textContent()).toMatch(/\d{5} Köln$/);
  const first = await address.textContent();

  fail("/api/maps/geocode");
  await map().locator("body").focus();
  for (let step = 0; step < 5; step++) await page.keyboard.press("ArrowDown");
  await expect.poll(() => address.textContent()).toMatch(/^Für diesen Punkt gibt es keine Adresse/);
  expect(await confirm.isDisabled()).toBe(true);

  for (let step = 0; step < 5; step++) await page.keyboard.press("ArrowRight");
  await expect.poll(() => confirm.isEnabled()).toBe(true);
  const second = await address.textContent();
  expect(second).not.toBe(first);
  await confirm.press("Enter");
  await confirm.waitFor({ state: "detached" });
  expect(await page.getByRole("listitem").nth(1).textContent()).toContain(second);
});

it("says when there is no map", async () => {
  fail("/v1/map.json");
  await page.reload();
  await page.getByText("Map unavailable").waitFor({ state: "attached" });
  expect(await map().getByRole("alert").textContent()).toBe("The map can't be loaded");
});

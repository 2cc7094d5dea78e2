/*
 * Runs the map components in the desktop application against a test platform, from address search
 * and placing a stop to the maps for browsers. Application, platform and page are started once and
 * shared, so the tests build on one signed-in window. openPage reloads it for the desktop tests,
 * openInBrowser switches it to a view by the address's search part. Faults are armed with fail
 * just before the step that should meet them.
 */
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, it } from "vitest";
import { TestApplication } from "#electron-on-chromium/testing";
import { type Platform, startPlatform } from "#platform";
import { signInOwner } from "../desktop/plain-page-host";
import { platformVariables } from "../support";
import { buildMapsHost } from "./maps-host";

let platform: Platform;
let application: TestApplication;
let page: Page;

// The order matters: the application needs the built main file and the platform's origin, and
// signing in needs the page. German as preferred language is why the tests look for German texts.
beforeAll(async () => {
  const main = await buildMapsHost();
  platform = await startPlatform();
  const settings = { preferredLanguages: ["de-DE"] };
  application = new TestApplication({ main, environment: platformVariables(platform.origin), settings });
  page = await application.window();
  await page.getByLabel("Address").waitFor();
  await signInOwner(application, page);
});

afterAll(async () => {
  await application?.stop();
  await platform?.stop();
});

/**
 * Functions and not constants, since the page doesn't exist until beforeAll has run.
 */
const frame = () => page.frameLocator("iframe");
const field = () => page.getByRole("combobox", { name: "Address" });
/**
 * Lets the next requests to a path end with status 500. One is the default, so the request after
 * it is answered normally again.
 */
const fail = (path: string, times = 1) => platform.faults.add({ path, times, status: 500 });

async function openPage() {
  await page.reload();
  await page.getByText("Map rendered").waitFor({ state: "attached" });
}

/** Moves the map under the pin, which takes the keys once it stands there. */
async function movePin(key: "ArrowDown" | "ArrowLeft" | "ArrowRight") {
  // The frame's body can take the focus once it has a tabindex, so this also waits for the pin to
  // be in place.
  await frame().locator("body[tabindex='0']").focus();
  for (let step = 0; step < 5; step++) await page.keyboard.press(key);
}

async function openInBrowser(view: string) {
  // Setting the search part loads the page anew. It stays in the address through a reload, so the
  // tests that use openPage have to run before the first call of this one.
  await page.evaluate((search) => {
    location.search = search;
  }, view);
  await page.locator("fake-marker").first().waitFor();
}

it("completes an address by keyboard alone", async () => {
  await openPage();
  await page.keyboard.press("Tab");
  await page.keyboard.type("venloer str 4, koln");
  await page.getByRole("option", { name: "Venloer Straße 4" }).waitFor();
  // The first press marks the place, and sends no form past it.
  await page.keyboard.press("Enter");
  await page.getByRole("option", { name: "Venloer Straße 4", selected: true }).waitFor();
  await page.keyboard.press("Enter");

  // The choice fills the field, closes the list and leaves the focus where it was, so the user can
  // go on typing.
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
  // All at once, or a pause between two letters is a search of its own.
  await page.keyboard.insertText("venloer");
  const searching = page.getByText("Adressen werden gesucht");
  await searching.waitFor();
  // Having no options would also be true before the search began, so its notice has to come and go
  // first.
  await searching.waitFor({ state: "detached" });
  expect([await field().inputValue(), await page.getByRole("option").count()]).toEqual(["venloer", 0]);

  // The fault was used up by the first search, so this one finds places.
  await page.keyboard.type(" ");
  await page.keyboard.type("s");
  await page.getByRole("option").first().waitFor();
  // Now the list comes but the details of the chosen place don't: the typed text must stay, and
  // the arrow key must bring the list back.
  fail("/api/maps/place-details");
  await page.getByRole("option").first().click();
  await page.keyboard.press("Escape");
  await page.getByRole("option").first().waitFor({ state: "detached" });
  expect(await field().inputValue()).toBe("venloer s");
  await page.keyboard.press("ArrowDown");
  await page.getByRole("option").first().waitFor();
});

it("places a stop under the pin by keyboard, also after a spot without an address", async () => {
  await openPage();
  // Waits until the frame shows the three stops, whose names are a kind and a number.
  await expect
    .poll(() =>
      frame()
        .getByRole("button", { name: /^(Abholung|Stopp|Zustellung) \d$/ })
        .count(),
    )
    .toBe(3);

  await page.getByRole("button", { name: "Place stop 2" }).press("Enter");
  const address = page.getByRole("main").getByRole("status").last();
  const confirm = page.getByRole("button", { name: "Punkt bestätigen" });
  // A five-digit postal code and the city at the end mean that an address has been found.
  await expect.poll(() => address.textContent()).toMatch(/\d{5} Köln$/);
  const first = await address.textContent();

  // The first move meets a spot without an address, and a stop can't be confirmed there. The next
  // move finds one again.
  fail("/api/maps/geocode");
  await movePin("ArrowDown");
  await expect.poll(() => address.textContent()).toMatch(/^Für diesen Punkt gibt es keine Adresse/);
  expect(await confirm.isDisabled()).toBe(true);

  await movePin("ArrowRight");
  await expect.poll(() => confirm.isEnabled()).toBe(true);
  const second = await address.textContent();
  expect(second).not.toBe(first);
  await confirm.press("Enter");
  await confirm.waitFor({ state: "detached" });
  // Items count from 0, so the second one is stop 2.
  expect(await page.getByRole("listitem").nth(1).textContent()).toContain(second);

  // Whoever gives up a move and comes back begins where the stop is.
  await page.getByRole("button", { name: "Place stop 2" }).press("Enter");
  await movePin("ArrowLeft");
  // Waits for a new address in Köln, so the move has really taken effect before it is given up.
  await expect.poll(() => address.textContent()).toSatisfy((text) => text !== second && text.endsWith("Köln"));
  await page.getByRole("button", { name: "Abbrechen" }).press("Enter");
  await page.getByRole("button", { name: "Place stop 2" }).press("Enter");
  // Read without polling: the stop's own address has to be there at once, and the button enabled.
  expect([await address.textContent(), await confirm.isEnabled()]).toEqual([second, true]);
});

it("says when there is no map", async () => {
  // Armed before the reload, as the map is requested while the page loads. openPage would wait
  // here for a rendering that doesn't come.
  fail("/v1/map.json");
  await page.reload();
  await page.getByText("Map unavailable").waitFor({ state: "attached" });
  expect(await frame().getByRole("alert").textContent()).toBe("The map can't be loaded");
});

it("places a stop on the map of a browser", async () => {
  await openInBrowser("?web");
  const markers = page.locator("fake-marker");
  await expect.poll(() => markers.allTextContents()).toEqual(["1", "2", "3"]);
  expect(await page.locator("polyline").count()).toBe(1);

  await page.getByRole("button", { name: "Place stop 2" }).press("Enter");
  // While stop 2 is being placed its marker is taken off the map, and the pin stands for it.
  await expect.poll(() => markers.allTextContents()).toEqual(["1", "3"]);
  const address = page.getByRole("main").getByRole("status").last();
  await expect.poll(() => address.textContent()).toMatch(/\d{5} Köln$/);
  const first = await address.textContent();
  // A few streets further on.
  const map = page.locator("svg:has(polyline)");
  for (let click = 0; click < 6; click++) await map.click({ position: { x: 20, y: 20 } });
  // Two polls, since something other than an address may stand there between the old one and the
  // new.
  await expect.poll(() => address.textContent()).not.toBe(first);
  await expect.poll(() => address.textContent()).toMatch(/\d{5} Köln$/);
  const second = await address.textContent();
  await page.getByRole("button", { name: "Punkt bestätigen" }).press("Enter");
  // The marker of stop 2 is added again after the others, so it comes last in the document.
  await expect.poll(() => markers.allTextContents()).toEqual(["1", "3", "2"]);
  expect(await page.getByRole("listitem").nth(1).textContent()).toContain(second);
});

it("gathers markers that overlap, and changes the others in place", async () => {
  await openInBrowser("?web&markers");
  const texts = () => page.locator("fake-marker").allTextContents();
  // Sorted, because the order in the document is not what is tested. One marker carries no text.
  await expect.poll(async () => (await texts()).sort()).toEqual(["", "2 orders", "3", "JW"]);
  // A handle stays with this one element, where a locator would find a replacement. If the marker
  // were drawn anew instead of moved, the handle's left edge would read 0 and the checks below
  // would fail.
  const driver = await page.locator("fake-marker", { hasText: "JW" }).elementHandle();
  const left = () => driver?.evaluate((element) => element.getBoundingClientRect().left);
  const before = (await left()) ?? 0;

  await page.getByRole("button", { name: "Next" }).press("Enter");
  await expect.poll(async () => (await texts()).sort()).toEqual(["", "2 orders", "JW"]);
  await expect.poll(left).toBeGreaterThan(before + 50);
  await driver?.hover();
  await expect.poll(() => page.locator("output").textContent()).toBe("hovered");
  await driver?.click();
  await expect.poll(() => page.locator("output").textContent()).toBe("picked");

  // The first click leaves a group of two, which is looked up afresh for the second; after that
  // its orders stand apart as 1 and 2.
  await page.locator("fake-marker", { hasText: "2 orders" }).click();
  await page.locator("fake-marker", { hasText: "2 orders" }).click();
  await expect.poll(async () => (await texts()).sort()).toEqual(["", "1", "2", "JW"]);
});

it("shows drivers, tours and waiting orders on the dispatch map of a browser", async () => {
  await openInBrowser("?web&dispatch");
  const texts = async () => (await page.locator("fake-marker").allTextContents()).sort();
  // The waiting order has no text, 1 and 2 are the tour's stops, and JW are the driver's initials.
  await expect.poll(texts).toEqual(["", "1", "2", "JW"]);
  const routes = page.locator("polyline[stroke='#0f766e']");
  await routes.waitFor({ state: "attached" });

  // An order is one marker until somebody picks it.
  await page.getByTitle(/Venloer Straße/).click();
  await expect.poll(() => page.locator("output").textContent()).toBe("order waiting");
  // The picked order changes from one marker into its pickup and its dropoff, 1 and 2, beside the
  // two stops of the tour.
  await expect.poll(texts).toEqual(["1", "1", "2", "2", "JW"]);
  await page.getByTitle("Jonas Wiebe").click();
  await expect.poll(() => page.locator("output").textContent()).toBe("driver d1");
});

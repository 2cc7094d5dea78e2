import { Code } from "@connectrpc/connect";
import { type Browser, type BrowserContext, chromium, type Page } from "playwright-core";
import { afterAll, beforeAll, expect, it } from "vitest";
import { type Platform, rpcFault, SEED_PASSWORD, startPlatform } from "#platform";
import { LOCAL_BASE_DOMAIN } from "#sdk/addresses";

let platform: Platform;
let browser: Browser;
let context: BrowserContext;

beforeAll(async () => {
  platform = await startPlatform();
  browser = await chromium.launch({ executablePath: "/usr/bin/chromium", args: ["--no-sandbox"] });
});

afterAll(async () => {
  await browser.close();
  await platform.stop();
});

const hostOf = (name: string) => `http://${name}.${LOCAL_BASE_DOMAIN}:${new URL(platform.origin).port}`;

async function openPage(language: string): Promise<Page> {
  context = await browser.newContext({ viewport: { width: 1440, height: 900 }, locale: language });
  context.setDefaultTimeout(30_000);
  // Fleets have secure addresses; here the platform answers on a port of its own.
  await context.route(`https://*.${LOCAL_BASE_DOMAIN}/**`, (route) => {
    const { hostname, pathname, search } = new URL(route.request().url());
    const location = hostOf(hostname.replace(`.${LOCAL_BASE_DOMAIN}`, "")) + pathname + search;
    return route.fulfill({ status: 302, headers: { location } });
  });
  return context.newPage();
}

async function signIn(page: Page, email: string): Promise<void> {
  await page.fill("input[type=email]", email);
  await page.fill("input[type=password]", SEED_PASSWORD);
  await page.keyboard.press("Enter");
  await page.waitForURL(({ pathname }) => !pathname.endsWith("/login"));
}

type Form = Pick<Page, "getByRole" | "getByTestId" | "locator" | "getByText">;

async function enterRoute(form: Form, next: string): Promise<void> {
  for (const address of ["Lindenallee 12, Köln", "Bahnhofstraße 3, Bonn"]) {
    await form.getByRole("combobox").first().fill(address);
    await form
      .getByRole("option", { name: new RegExp(address.split(",")[0] ?? "") })
      .first()
      .click();
  }
  await form.getByRole("button", { name: next, exact: true }).click();
}

it("shows what a fleet has designed, at a price that follows each change", async () => {
  const fleet = await openPage("en");
  await fleet.goto(`${hostOf("dashboard")}/en/login`);
  await signIn(fleet, "holger.lahn@trovela.example");
  await fleet.goto(`${hostOf("dashboard")}/en/fleet/fleet?tab=booking-pages`);
  const slug = fleet.getByRole("textbox", { name: "Name of your fleet in the address" });
  await slug.fill("rheinland-transporte");
  await fleet.getByRole("button", { name: "Save", exact: true }).click();
  await fleet.getByText("Another fleet has this name").waitFor();
  await slug.fill("lahn-eil");
  // Meanwhile a colleague has changed what this tab does not show.
  const stored = platform.store.bookingPages.get("org-lahn");
  if (stored) stored.quoteMode = "estimate";
  await fleet.getByRole("button", { name: "Save", exact: true }).click();
  await fleet.getByText("Everything is saved").waitFor();
  expect(platform.store.bookingPages.get("org-lahn")).toMatchObject({ slug: "lahn-eil", quoteMode: "estimate" });

  const page = await openPage("de");
  await page.goto(`${hostOf("lahn-eil")}/de`);
  await enterRoute(page, "Weiter");
  await page.getByTestId("dashboard-vehicle-type-small-van").click();
  const price = page.locator("p", { hasText: /^ab .*€$/ }).first();
  const small = await price.textContent();
  platform.faults.add(rpcFault("/orders.v1.FleetBookingPageService/QuotePublicFleetBooking", Code.Unavailable));
  await page.getByTestId("dashboard-vehicle-type-long-van").click();
  await page.getByText("Der Preis konnte nicht berechnet werden.").first().waitFor();
  await page.getByRole("button", { name: "Erneut versuchen" }).first().click();
  await expect.poll(() => price.textContent()).not.toBe(small);
  const long = await price.textContent();
  await page.getByRole("checkbox", { name: "Zweite Person" }).click();
  await expect.poll(() => price.textContent()).not.toBe(long);
});

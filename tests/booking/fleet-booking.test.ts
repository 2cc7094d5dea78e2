/*
 * Tests the booking pages that fleets offer to their customers: how a fleet sets one up, how a
 * customer orders there, and how the page behaves as a card within another web site. All tests
 * share one platform and one browser, so what one test stores is still there for the next. Each
 * page gets a browser context of its own, which keeps the sign-in of a fleet apart from that of
 * its customer. The results are checked on the page, in the store and in the platform's outgoing
 * mail.
 */
import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { Code, createClient } from "@connectrpc/connect";
import type { Browser, BrowserContext, Page, Route } from "playwright-core";
import { afterAll, beforeAll, expect, it, onTestFinished } from "vitest";
import { PATIENCE_MS } from "#electron-on-chromium/testing";
import { type Platform, rpcFault, startPlatform, transportFor } from "#platform";
import { LOCAL_BASE_DOMAIN } from "#sdk/addresses";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { CancellationParty, FleetCustomerService } from "#sdk/gen/orders/v1/order_pb";
import { signInInBrowser, startBrowser } from "../support";

let platform: Platform;
let browser: Browser;
let context: BrowserContext;

beforeAll(async () => {
  platform = await startPlatform();
  browser = await startBrowser();
});

afterAll(async () => {
  await browser.close();
  await platform.stop();
});

/**
 * The dashboard and each fleet's page are subdomains on the platform's one port, so the browser
 * treats them as different origins. The name lahn-eil, for example, becomes the first label of the
 * host.
 */
const hostOf = (name: string) => `http://${name}.${LOCAL_BASE_DOMAIN}:${new URL(platform.origin).port}`;

/**
 * The language decides which texts the tests can look for. Contexts are not closed one by one but
 * end with the browser in afterAll.
 */
async function openPage(language: string): Promise<Page> {
  context = await browser.newContext({ viewport: { width: 1440, height: 900 }, locale: language });
  context.setDefaultTimeout(PATIENCE_MS);
  return context.newPage();
}

/**
 * Asks for no more than getByRole, so that the frame of an embedded card can be passed as well as
 * a page. The patterns cover German and English, since the tests use both.
 */
async function enterAddresses(form: Pick<Page, "getByRole">): Promise<void> {
  const route = [
    { name: /^(Abholadresse|Pickup address)/, address: "Lindenallee 12, Köln", street: /Lindenallee/ },
    { name: /^(Lieferadresse|Delivery address)/, address: "Bahnhofstraße 3, Bonn", street: /Bahnhofstraße/ },
  ];
  for (const { name, address, street } of route) {
    const field = form.getByRole("combobox", { name });
    await field.fill(address);
    // Typing alone does not settle an address: one of the suggestions has to be chosen. The wait
    // after it keeps the second address from being typed while the first is still being looked up.
    await form.getByRole("option", { name: street }).first().click();
    // The address takes the place of its field as soon as it was looked up.
    await field.waitFor({ state: "detached" });
  }
}

async function enterRoute(page: Page, next: string): Promise<void> {
  await enterAddresses(page);
  await page.getByRole("button", { name: next, exact: true }).click();
}

it("shows what a fleet has designed, at a price that follows each change", async () => {
  const fleet = await openPage("en");
  await fleet.goto(`${hostOf("dashboard")}/en/login`);
  await signInInBrowser(fleet, "holger.lahn@trovela.example");
  await fleet.goto(`${hostOf("dashboard")}/en/fleet/fleet?tab=booking-pages`);
  const slug = fleet.getByRole("textbox", { name: "Name of your fleet in the address" });
  // This name belongs to the fleet whose page the last test opens, so the first attempt to save
  // has to be refused.
  await slug.fill("rheinland-transporte");
  await fleet.getByRole("button", { name: "Save", exact: true }).click();
  await fleet.getByText("Another fleet has this name").waitFor();
  await slug.fill("lahn-eil");
  // Meanwhile a colleague has changed what this tab does not show.
  const stored = platform.store.bookingPages.get("org-lahn");
  // The open tab still holds the older value. If saving sent back everything the tab had loaded,
  // the colleague's change would be lost, and the check below would not find estimate.
  if (stored) stored.quoteMode = "estimate";
  await fleet.getByRole("button", { name: "Save", exact: true }).click();
  await fleet.getByText("Everything is saved").waitFor();
  expect(platform.store.bookingPages.get("org-lahn")).toMatchObject({ slug: "lahn-eil", quoteMode: "estimate" });

  const page = await openPage("de");
  await page.goto(`${hostOf("lahn-eil")}/de`);
  await enterRoute(page, "Weiter");
  await page.getByTestId("dashboard-vehicle-type-small-van").click();
  // Anchored at both ends, so that it matches a paragraph that is nothing but a starting price.
  const price = page.locator("p", { hasText: /^ab .*€$/ }).first();
  const small = await price.textContent();
  // Added after the first price has been read, so the failure meets the quote for the larger
  // vehicle.
  platform.faults.add(rpcFault("/orders.v1.FleetBookingPageService/QuotePublicFleetBooking", Code.Unavailable));
  await page.getByTestId("dashboard-vehicle-type-long-van").click();
  await page.getByText("Der Preis konnte nicht berechnet werden.").first().waitFor();
  // The page may have asked again by itself.
  const again = page.getByRole("button", { name: "Erneut versuchen" }).first();
  // If the page has already tried again, there is no button left to click, and that is fine. The
  // proof is the changed price below, so a failed click is ignored after three seconds.
  await again.click({ timeout: 3_000 }).catch(() => {});
  await expect.poll(() => price.textContent()).not.toBe(small);
  // Read only after the price has moved away from the small van's. The surcharge for a second
  // person is thus compared with the right base.
  const long = await price.textContent();
  await page.getByRole("checkbox", { name: "Zweite Person" }).click();
  await expect.poll(() => price.textContent()).not.toBe(long);
});

it("takes an order once, and into the workspace of a customer who was invited", async () => {
  const fleet = createClient(FleetCustomerService, await transportFor(platform, "holger.lahn@trovela.example"));
  await fleet.inviteFleetCustomer({ email: "karsten.bergmann@trovela.example" });
  // The invitation reaches the customer by mail alone, so its link is taken from the text of the
  // last message sent.
  const [invitation = ""] = /http\S+\/claim\/\S+/.exec(platform.outbox.at(-1)?.text ?? "") ?? [];
  // Looks into the store at each call and leaves out orders that came through other channels, so
  // the seed's own orders do not disturb the count.
  const booked = () =>
    platform.store.orders.list("org-lahn").filter(({ bookingChannel }) => bookingChannel === "public");

  const page = await openPage("de");
  await page.goto(invitation);
  await enterRoute(page, "Weiter");
  await page.getByTestId("dashboard-vehicle-type-small-van").click();
  await page.getByRole("button", { name: "Weiter", exact: true }).click();
  const send = page.getByRole("button", { name: "Auftrag senden" });
  await send.click();
  await page.getByText("Geben Sie Ihren Namen ein.").waitFor();
  // Types into whatever has the focus. This works only if the refused attempt has moved the focus
  // to the missing name.
  await page.keyboard.type("Karsten Bergmann");
  await page.getByRole("textbox", { name: "Telefonnummer" }).fill("0221 555 12345");
  await page.getByRole("textbox", { name: "E-Mail" }).fill("karsten.bergmann@trovela.example");
  // The order is placed, but nobody hears of it.
  const loseAnswer = async (route: Route) => {
    // Passes the request on to the platform, which places the order, and then breaks off the
    // page's own request. The address is rebuilt from the platform's origin and the path of the
    // call.
    await route.fetch({ url: platform.origin + new URL(route.request().url()).pathname });
    await route.abort();
  };
  // Applies to one request, so the second attempt goes through.
  await page.route("**/CreatePublicFleetBookingOrder", loseAnswer, { times: 1 });
  await send.click();
  await page.getByText("Der Auftrag konnte nicht gesendet werden.").waitFor();
  // Pressed without choosing the button again, so the focus must have stayed where Enter sends the
  // order. This second request must lead to the order that already exists: one order in the store
  // and one confirmation in the mail.
  await page.keyboard.press("Enter");
  await page.getByRole("heading", { name: "Auftrag gesendet" }).waitFor();
  expect(booked()).toHaveLength(1);
  const confirmed = platform.outbox.filter(({ subject }) => subject === "Lahn Kurier GmbH hat Ihren Auftrag erhalten");
  expect(confirmed).toHaveLength(1);

  await page.getByRole("link", { name: "Jetzt verbinden" }).click();
  await signInInBrowser(page, "karsten.bergmann@trovela.example");
  await page.waitForURL(`${hostOf("dashboard")}/de/business?carrier=org-lahn`);
  // The order was placed without signing in. It must nevertheless open in the customer's own
  // workspace once the two are connected.
  await page.goto(`${hostOf("dashboard")}/de/business/orders?orderId=${booked()[0]?.id}`);
  await page.getByRole("dialog").getByText("Bahnhofstraße 3").first().waitFor();
  // This address was not typed anywhere in the booking, where the route had other streets. It has
  // to reach the fleet's customer record by way of the connection.
  const { billingMetadata } = platform.store.crmAccounts.get(booked()[0]?.crmContext?.crmAccountId ?? "") ?? {};
  expect(billingMetadata).toMatchObject({ address_line1: "Emdener Straße 9", postal_code: "50735", city: "Köln" });

  await page.getByRole("button", { name: "Auftrag stornieren" }).click();
  const question = page.getByRole("alertdialog");
  await question.getByRole("button", { name: "Versehentlich gebucht" }).click();
  await question.getByRole("button", { name: "Auftrag stornieren" }).click();
  await question.waitFor({ state: "detached" });
  // Read from the store again after the dialog has gone, and it must name the customer as the one
  // who cancelled.
  expect(booked()[0]).toMatchObject({
    status: OrderStatus.CANCELLED,
    cancellation: { cancelledBy: CancellationParty.CUSTOMER },
  });
});

it("stands in another web site, grows with its content and leaves payments to it", async () => {
  const stored = platform.store.bookingPages.get("org-rheinland");
  // Set before the card is loaded, so that the card finds the policy when it opens.
  if (stored) stored.customerPaymentPolicy = "trovela_online_checkout";
  const page = await openPage("en");
  const card = `${hostOf("rheinland-transporte")}/embed?locale=en&content=vehicle&layout=inline`;
  // A small site on another origin, which can learn about the card only through messages. Its
  // script declares heard without a keyword, which makes it a global that the test can read later.
  const site = createServer((_, answer) =>
    answer.setHeader("content-type", "text/html").end(`<iframe src="${card}" width="500" height="390"></iframe>
      <script>heard = []; addEventListener("message", ({ data }) => heard.push(data));</script>`),
  ).listen(0, "127.0.0.1");
  onTestFinished(() => void site.close());
  await once(site, "listening");
  await page.goto(`http://127.0.0.1:${(site.address() as AddressInfo).port}`);
  // Gives the messages of one type since the site was loaded. Earlier ones stay in the list, so it
  // does not matter that the test asks late.
  const heard = (type: string) =>
    page.evaluate(
      (name) => (globalThis as unknown as { heard: Record<string, unknown>[] }).heard.filter((it) => it.type === name),
      `trovela:booking-card:${type}`,
    );
  const frame = page.frameLocator("iframe");
  await frame.getByRole("textbox", { name: "Name" }).fill("Ute Brenner");
  await frame.getByRole("textbox", { name: "Phone number" }).fill("0221 555 12345");
  await frame.getByRole("textbox", { name: "Email" }).fill("ute@kuechen.example");
  // Sent without a route at first, to see that the card names the missing address instead of
  // placing an order.
  await frame.getByRole("button", { name: "Send order" }).click();
  await frame.getByText("Enter the pickup address.").waitFor();
  await enterAddresses(frame);
  await frame.getByTestId("dashboard-vehicle-type-small-van").click();
  await frame.getByText("€", { exact: false }).first().waitFor();
  await frame.getByRole("button", { name: "Send order" }).click();
  // Compares the whole list, so a second checkout message would fail the test too. The card hands
  // the payment address to the site and does not open it itself.
  await expect
    .poll(() => heard("checkout"))
    .toEqual([{ type: expect.any(String), url: expect.stringContaining("/pay/pi_") }]);
  const [checkout] = await heard("checkout");
  // No mail may go to the customer before the payment.
  expect(platform.outbox.filter(({ to }) => to === "ute@kuechen.example")).toEqual([]);
  // Pays by posting the form directly, without a browser page. The confirmation must follow from
  // this alone.
  await fetch(String(checkout?.url), { method: "POST", body: new URLSearchParams({ action: "pay" }) });
  expect(platform.outbox.at(-1)?.subject).toBe("Rheinland Transporte GmbH has received your order");
  // The frame was given a height of 390, so a larger last value shows that the card reported its
  // growth to the site.
  expect(Number((await heard("resize")).at(-1)?.height)).toBeGreaterThan(390);
  await frame.getByRole("button", { name: "Send order" }).waitFor();
});

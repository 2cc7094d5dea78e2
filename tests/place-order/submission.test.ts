/*
 * Drives the order form in the desktop application or a browser and then compares the platform's
 * store with what the page claims. A test usually takes newOrders before the first press, fills
 * the form, goes through review and places the order. Faults on the platform drop, delay or hold
 * single calls in between, to show that a repeated or competing press leads to one order and one
 * payment. Cash ends at the order at once, while other ways to pay add a step of their own.
 */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { expect, it, onTestFinished } from "vitest";
import { OrderStatus, PaymentStatus } from "#sdk/gen/common/v1/types_pb";
import { expectFocus, openDashboard, openInBrowser } from "../support";
import { beginOrder, beginOrderInBrowser } from "./begun-order";
import { newOrders } from "./new-orders";

const JANA = "jana.hoffmann@trovela.example";
/**
 * The faults are matched by this path, and the keys of the stored answers contain it too.
 */
const CREATE_ORDER = "/orders.v1.OrderService/CreateOrder";
const PAY = "/payments.v1.PaymentService/CreatePaymentIntent";

/**
 * Matched by its beginning only, so that the rest of the label may change. The same button also
 * sends the card when the card field is on the page.
 */
const placeButton = (page: Page) => page.getByRole("button", { name: /^Place order for/ });

/**
 * Goes from the filled form to the step where the order can be placed. The form must be complete
 * and its Continue button on view.
 */
async function review(page: Page): Promise<void> {
  await page.getByRole("button", { name: "Continue" }).click();
  await placeButton(page).waitFor();
  // A second press on the form's button would not count.
  await page.waitForTimeout(400);
}

// Three runs of the application share one platform and one data directory. The first loses the
// answer to the new order, the second is killed while it waits for the payment, and the third
// pays. What one run has saved is there for the next.
it("creates and charges an order once, though the application is killed twice on the way", async () => {
  const userDataPath = mkdtempSync(join(tmpdir(), "trovela-submission-"));
  // A killed application can hold its files for a moment longer, so the removal is tried again on
  // errors such as EBUSY.
  onTestFinished(() => rmSync(userDataPath, { recursive: true, force: true, maxRetries: 5 }));
  const first = await openDashboard({ signedInAs: JANA, userDataPath });
  const { platform } = first;
  // These two are replaced with the next run, while the platform stays the same throughout.
  let { page, application } = first;
  const created = newOrders(platform);
  await beginOrder(page);
  // The order exists, and nobody hears of it.
  platform.faults.add({ path: CREATE_ORDER, times: 1, drop: "after" });
  await review(page);
  await placeButton(page).click();
  // The page learns nothing of the order, so the store is asked. A kill before the order exists
  // would leave nothing to be found again.
  await expect.poll(() => created().length).toBe(1);
  await application.kill();

  // The parentheses are needed because a statement that starts with a brace would be read as a
  // block. The form is not filled again: review finds the draft of the run before.
  ({ page, application } = await openDashboard({ platform, userDataPath }));
  // A minute is longer than this run lives, so the kill comes while the call is still open. The
  // returned function takes the fault away again, and without that the third run would be held up
  // too.
  const delayed = platform.faults.add({ path: PAY, delayMs: 60_000 });
  await review(page);
  await placeButton(page).click();
  await page.getByText("Processing…").waitFor();
  // Gives the payment call time to go out before the kill.
  await page.waitForTimeout(1_000);
  await application.kill();
  delayed();

  const last = await openDashboard({ platform, userDataPath });
  await review(last.page);
  await placeButton(last.page).click();
  await last.page.getByText("Waiting for your payment").waitFor();
  // Pressed before anything was paid: the word of the customer is not enough, and the page has to
  // say that no payment has arrived.
  await last.page.getByRole("button", { name: "I have paid" }).click();
  await last.page.getByText("No payment has arrived yet.").waitFor();
  const provider = await last.application.systemBrowser();
  // The price of the review has run out, and the order has nothing to do with it any more.
  for (const quote of platform.store.quotes.list()) quote.fareTotalCents += 100n;
  // Only the platform's clock moves, so sixteen minutes pass without waiting.
  platform.clock.advance(16 * 60_000);
  await provider.getByRole("button", { name: /^Pay/ }).click();
  await provider.getByText("Payment received").waitFor();
  await last.page.getByRole("button", { name: "I have paid" }).click();
  await last.page.waitForURL(/\/en\/orders\?orderId=/);

  // The button was pressed once in each of three runs, and still there may be no second order.
  const [order, ...others] = created();
  expect(others).toEqual([]);
  expect(order?.payment?.status).toBe(PaymentStatus.SUCCEEDED);
  expect(platform.store.payments.list(order?.id ?? "")).toHaveLength(1);
  // Both calls carried the same key.
  const attempts = [...platform.store.values.keys()].filter((key) => key.startsWith(`answer${CREATE_ORDER}`));
  // The store keeps an entry for each key under the path of the call, so a new key on a later
  // attempt would show up as a second entry.
  expect(attempts).toHaveLength(1);
});

it("charges nothing when the order costs a cent more than was reviewed, and asks for a new price", async () => {
  const { page, platform } = await openDashboard({ signedInAs: JANA });
  const created = newOrders(platform);
  await beginOrder(page);
  await review(page);
  const quotes = platform.store.quotes.list();
  // The listed quotes are changed in place, which changes them for the platform while the page
  // still shows the old price. One cent is the smallest difference there is, so any tolerance
  // would be noticed.
  for (const quote of quotes) quote.fareTotalCents += 1n;
  await placeButton(page).click();

  await page.getByText("This price is no longer valid.").first().waitFor();
  // The order does come into being and is then cancelled, so it stays in the list, but without a
  // payment.
  expect(created().map(({ status }) => status)).toEqual([OrderStatus.CANCELLED]);
  expect(platform.store.payments.list(created()[0]?.id ?? "")).toEqual([]);

  // Waits for a newer quote than those listed before the press, so that the next press does not
  // confirm the old price.
  await expect.poll(() => platform.store.quotes.list().length).toBeGreaterThan(quotes.length);
  await page.getByRole("radio", { name: /^Cash/ }).click();
  await placeButton(page).click();
  await page.waitForURL(/\/en\/orders\?orderId=/);
  expect(created().map(({ status }) => status)).toEqual([OrderStatus.CANCELLED, OrderStatus.PENDING]);
});

it("orders for right now, though the computer's clock is a day ahead", async () => {
  const { page: tab, platform } = await openInBrowser({ signedInAs: JANA, path: "/en" });
  const created = newOrders(platform);
  // Only the tab is 24 hours ahead (86,400,000 ms). The test itself keeps the real time and
  // measures against it below.
  await tab.clock.install({ time: Date.now() + 86_400_000 });
  await beginOrderInBrowser(tab, { scheduledDate: new Date().toISOString(), selectedTime: "" });
  await review(tab);
  await tab.getByRole("radio", { name: /^Cash/ }).click();
  await placeButton(tab).click();
  await tab.waitForURL(/\/en\/orders\?orderId=/);
  const pickup = Date.parse(created()[0]?.scheduledTime ?? "");
  // A pickup taken from the tab's clock would be about 24 hours off, far beyond the two hours
  // allowed here.
  expect(Math.abs(pickup - Date.now())).toBeLessThan(2 * 3_600_000);
});

it("creates one order when two tabs of a browser confirm the same draft", async () => {
  const { page: first, platform } = await openInBrowser({ signedInAs: JANA, path: "/en" });
  const created = newOrders(platform);
  await beginOrderInBrowser(first);
  await first.getByRole("button", { name: "Notes for the driver" }).click();
  await first.getByRole("textbox", { name: "Notes for the driver" }).fill("Ring at the gate");
  // While the field still has the focus.
  await first.reload();
  await review(first);
  await first.getByRole("radio", { name: /^Cash/ }).click();
  // A page of the same context shares storage with the first, so it opens with the same draft and
  // note.
  const second = await first.context().newPage();
  await second.goto(`${platform.origin}/en`);
  await review(second);

  // The promise below runs its function at once, so goOn already releases the held call when the
  // buttons are pressed.
  let goOn = () => {};
  platform.faults.add({ path: CREATE_ORDER, until: new Promise<void>((resolve) => (goOn = resolve)) });
  await Promise.all([placeButton(first).click(), placeButton(second).click()]);
  // Which tab comes first is left open, so either may show the message. The call is released only
  // afterwards, otherwise the first order could be finished before the other tab has tried.
  await Promise.any([first, second].map((tab) => tab.getByText("This order is already being sent.").first().waitFor()));
  goOn();
  await Promise.any([first, second].map((tab) => tab.waitForURL(/\/en\/orders\?orderId=/)));
  // A single entry proves that there is one order, and its text that the note outlived the reload.
  expect(created().map(({ notes }) => notes)).toEqual(["Ring at the gate"]);
});

it("leads to the order that was placed, and keeps another one in the form", async () => {
  const { page: first, platform } = await openInBrowser({ signedInAs: JANA, path: "/en" });
  const created = newOrders(platform);
  await beginOrderInBrowser(first);
  await review(first);
  await first.getByRole("radio", { name: /^Cash/ }).click();
  const second = await first.context().newPage();
  await second.goto(`${platform.origin}/en`);
  // The second tab must have loaded the draft before the first one places it, otherwise it would
  // not hold a form that is out of date.
  await second.getByRole("button", { name: "Continue" }).waitFor();
  await placeButton(first).click();
  await first.waitForURL(/\/en\/orders\?orderId=/);

  await second.getByRole("button", { name: "Notes for the driver" }).click();
  await second.getByRole("textbox", { name: "Notes for the driver" }).fill("Ring at the gate");
  await review(second);
  await placeButton(second).click();
  await second.getByText("An order from this form was already placed").waitFor();
  // The store is read anew at each check. While there is no order, null from the address does not
  // equal undefined, so nothing matches too early.
  await second.waitForURL(({ searchParams }) => searchParams.get("orderId") === created()[0]?.id);
  expect(created()).toHaveLength(1);
  await second.getByRole("dialog", { name: /^Order details/ }).waitFor();

  // Back in the form, the changed draft is still there. Placing it now, after the earlier order
  // was shown, creates a second one.
  await second.goBack();
  await review(second);
  await placeButton(second).click();
  await expect.poll(() => created().map(({ notes }) => notes)).toEqual(["", "Ring at the gate"]);
});

it("finds a series whose answer was lost before the same goods go out once more", async () => {
  const { page: tab, platform } = await openInBrowser({
    signedInAs: "tobias.arndt@trovela.example",
    path: "/en/fleet/dispatch?panel=create-order",
  });
  await beginOrderInBrowser(tab);
  // The switch is toggled, so the first call turns the repetition on and the second turns it off.
  // The button's name depends on that state, hence the two beginnings.
  const repeat = async () => {
    await tab.getByRole("button", { name: /^(Repeat|Mon–Fri)/ }).click();
    await tab.getByRole("switch", { name: "Repeat" }).click();
    await tab.keyboard.press("Escape");
    await tab.getByRole("button", { name: "Review order" }).click();
    await tab.waitForTimeout(400);
  };
  await repeat();
  platform.faults.add({ path: "/orders.v1.SeriesService/CreateSeries", times: 1, drop: "after" });
  // The first fault lets the series be created and loses the answer. This one stops the calls to
  // the service before they arrive, so the page cannot look up what became of it until away is
  // called.
  const away = platform.faults.add({ path: "/orders.v1.SeriesService/", drop: "before" });
  await tab.getByRole("button", { name: "Create series" }).click();
  await tab.getByRole("alert").filter({ hasText: "could not be created" }).first().waitFor();
  away();
  const series = platform.store.series.list();
  // Taken only after the series exists, so that nothing which came with it counts as new.
  const created = newOrders(platform);

  await tab.getByRole("button", { name: "Edit" }).click();
  await repeat();
  await tab.getByRole("button", { name: /^Create order for/ }).click();
  await tab.getByText("A series from this form was already created").waitFor();
  await tab.waitForURL(({ searchParams }) => searchParams.get("series") === series[0]?.id);
  // One series before the last press, still one after it, and no single order beside it.
  expect([series.length, platform.store.series.list().length, created().length]).toEqual([1, 1, 0]);
});

it("leads back to a payment page after one was cancelled, and from the order itself", async () => {
  const { page, application, platform } = await openDashboard({ signedInAs: JANA });
  const created = newOrders(platform);
  await beginOrder(page);
  await review(page);
  await placeButton(page).click();
  // What was pressed has made way for the next step.
  await expectFocus(page.getByRole("button", { name: "I have paid" }));
  const cancelled = await application.systemBrowser();
  await cancelled.getByRole("button", { name: "Cancel" }).click();
  await cancelled.getByText("Payment cancelled").waitFor();
  await cancelled.close();
  await page.getByRole("button", { name: "Open payment page again" }).click();
  const again = await application.systemBrowser();
  await again.getByRole("button", { name: /^Pay/ }).waitFor();
  // Closed without paying, so the order is still open when the next part comes to it from its own
  // page.
  await again.close();

  await page.goto(new URL(`/en/orders?orderId=${created()[0]?.id}`, page.url()).href);
  await page.getByRole("button", { name: "Open payment page again" }).click();
  const provider = await application.systemBrowser();
  await provider.getByRole("button", { name: /^Pay/ }).click();
  await provider.getByText("Payment received").waitFor();
  // The order's page has to notice the payment by itself, as nothing reloads it here.
  await expect.poll(() => page.getByRole("button", { name: "Open payment page again" }).count()).toBe(0);
  expect(created().map(({ payment }) => payment?.status)).toEqual([PaymentStatus.SUCCEEDED]);
});

it("takes a card on its own page: after a refusal, and after the bank has asked once more", async () => {
  const { page: tab, platform } = await openInBrowser({ signedInAs: JANA, path: "/en" });
  // Has to be set before the order is begun, so that the card field appears on the page instead of
  // a separate payment page.
  platform.store.values.set("payments/cards-inside", true);
  const created = newOrders(platform);
  await beginOrderInBrowser(tab);
  await review(tab);

  await placeButton(tab).click();
  const card = tab.getByLabel("Card number");
  await expectFocus(card);
  await card.fill("4000 0000 0000 0002");
  await placeButton(tab).click();
  await tab.getByText("Your card was declined.").first().waitFor();

  await card.fill("4000 0000 0000 3220");
  await placeButton(tab).click();
  await tab.getByRole("button", { name: "Confirm payment" }).click();
  await tab.waitForURL(/\/en\/orders\?orderId=/);
  // One entry also shows that the refused card and the second one belong to the same order.
  expect(created().map(({ payment }) => payment?.status)).toEqual([PaymentStatus.SUCCEEDED]);
});

it("offers the wallet that the device has, and pays with its own button", async () => {
  const { page: tab, platform } = await openInBrowser({ signedInAs: JANA, path: "/en" });
  platform.store.values.set("payments/cards-inside", true);
  const created = newOrders(platform);
  // Names the only wallet this device is to have, before the form offers its ways to pay.
  await tab.evaluate(() => localStorage.setItem("emulated-device-wallets", "google_pay"));
  await beginOrderInBrowser(tab);
  await review(tab);

  await tab.getByRole("radio", { name: "Google Pay" }).click();
  // count does not wait. The press on Google Pay before it makes sure that the choices are already
  // drawn, so zero means that Apple Pay is not offered.
  expect(await tab.getByRole("radio", { name: "Apple Pay" }).count()).toBe(0);
  await tab.getByRole("button", { name: "Buy with Google Pay" }).click();
  await tab.waitForURL(/\/en\/orders\?orderId=/);
  expect(created().map(({ payment }) => payment?.status)).toEqual([PaymentStatus.SUCCEEDED]);
});

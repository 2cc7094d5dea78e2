/*
 * Drives the order list and its detail drawer in a browser page, against a platform that the test
 * can also reach directly. The filters, the page number and the open order live in the query
 * string, so the steps act by key or click and then read the address, the focus or the visible
 * rows. Where something must change from outside, a test goes past the page: it adds faults,
 * publishes events, edits the store or calls the service as a second user. Updates arrive late, so
 * they are polled or waited for before the next step builds on them.
 */
import { Code, createClient } from "@connectrpc/connect";
import type { Page } from "playwright-core";
import { expect, it } from "vitest";
import { rpcFault, transportFor } from "#platform";
import { buildDispatchQueueTopic, buildOrderTopic } from "#sdk/gateway";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { OrderService, OrderTrackingStage } from "#sdk/gen/orders/v1/order_pb";
import { expectFocus, goTo, listRows, openDashboard } from "../support";

const drawer = (page: Page) => page.getByRole("dialog");
/**
 * Reads the query string at the moment of the call without waiting, so a caller polls it or first
 * waits for something visible.
 */
const search = (page: Page) => new URL(page.url()).search;

it("answers from the address alone, by keyboard and on the way back", async () => {
  const { page } = await openDashboard({
    signedInAs: "tobias.arndt@trovela.example",
    path: "/en/fleet/orders?status=completed&origin=internal&rows=10&page=2",
  });
  // Page 2 at 10 rows starts at (2 - 1) * 10 + 1 = 11 and ends at 20. The wait has to come first,
  // because the count below is taken once and does not retry.
  await page.getByText("Showing 11–20 of").waitFor();
  expect(await listRows(page).filter({ hasText: "Delivered" }).filter({ hasText: "Internal" }).count()).toBe(10);

  // Enter opens the focused row, Escape closes the order and gives the focus back.
  await listRows(page).nth(1).focus();
  await page.keyboard.press("Enter");
  await drawer(page)
    .getByRole("heading", { name: /^Order details #/ })
    .waitFor();
  const withOrder = search(page);
  expect(withOrder).toMatch(/^\?status=completed&origin=internal&rows=10&page=2&orderId=/);
  await page.keyboard.press("Escape");
  // The exact string shows that closing removes orderId and leaves the filters, the row count and
  // the page as they were.
  await expect.poll(() => search(page)).toBe("?status=completed&origin=internal&rows=10&page=2");
  await expectFocus(listRows(page).nth(1));

  // A filter begins on its first page; the way back leads through what was seen.
  await page.getByRole("button", { name: "Status: Delivered" }).press("Enter");
  await page.getByRole("menuitemradio", { name: "Cancelled" }).press("Enter");
  await expect.poll(() => search(page)).toBe("?status=cancelled&origin=internal&rows=10");
  await page.goBack();
  await page.getByText("Showing 11–20").waitFor();

  // A reload drops whatever the page held in memory, so the second page can come back from the
  // address alone.
  await page.reload();
  await page.getByText("Showing 11–20").waitFor();
  // The filters take the keyboard before their menus have loaded, and keep the focus when these arrive.
  await page.getByRole("searchbox").focus();
  await page.keyboard.press("Tab");
  await page.keyboard.press("Enter");
  await page.getByRole("menuitemradio", { name: "Cancelled" }).waitFor();
  await page.keyboard.press("Escape");
  // A string name matches as a substring, so this finds the filter whichever status it currently
  // shows.
  const filter = page.getByRole("button", { name: "Status: " });
  await expectFocus(filter);
  await goTo(page, `/en/fleet/orders${withOrder}`);
  await drawer(page)
    .getByRole("heading", { name: /^Order details #/ })
    .waitFor();
});

it("shows what happens to an order as it happens, and says when nothing can be read", async () => {
  const { page, platform } = await openDashboard({ signedInAs: "karsten.bergmann@trovela.example" });
  const refused = rpcFault("/orders.v1.OrderService/ListOrders", Code.PermissionDenied);
  // The spread comes first, so that the undefined count replaces any that the helper has set. The
  // refusal then lasts until lift() removes it, which must happen before "Try again" is pressed.
  const lift = platform.faults.add({ ...refused, times: undefined });
  await goTo(page, "/en/business/orders?status=accepted");
  await page.getByText("The orders could not be loaded.").waitFor();
  lift();
  await page.getByRole("button", { name: "Try again" }).click();
  await listRows(page).first().click();
  // The id is read from the address just below, so the address must already carry it; otherwise
  // the reports would go to the topic of an empty id.
  await expect.poll(() => search(page)).toContain("orderId");
  const orderId = new URLSearchParams(search(page)).get("orderId") ?? "";
  await drawer(page).getByRole("heading", { name: "Route" }).waitFor();

  const badge = drawer(page).getByTestId("order-detail-status-badge");
  const report = (data: object) =>
    platform.events.publish(buildOrderTopic("org-bergmann", orderId), { data: { orderId, ...data } });
  const now = new Date().toISOString();
  const position = { driverLocation: { latitude: 50.94, longitude: 6.96 }, driverLocationRecordedAt: now };
  // The subscription may still be on its way when the drawer stands.
  await expect
    .poll(async () => {
      // Each attempt publishes again, with the clock as a sequence number that grows from one
      // attempt to the next.
      report({ status: "IN_TRANSIT", trackingStage: "EN_ROUTE", etaMinutes: 12, sequence: Date.now(), ...position });
      return badge.textContent();
    })
    .toBe("In transit");
  await drawer(page).getByText("Arrives in 12 min").first().waitFor();
  const map = page.frameLocator('iframe[title="Live order tracking map"]');
  await map.getByRole("button", { name: /^driver/ }).waitFor();
});

it("shows in a fleet's list what a colleague does", async () => {
  const { page, platform } = await openDashboard({ signedInAs: "tobias.arndt@trovela.example" });
  const colleague = createClient(OrderService, await transportFor(platform, "renate.fuchs@trovela.example"));
  const { orders } = await colleague.listInternalOrders({ unassignedOnly: true, activeOnly: true, limit: 3 });
  // The first order is cancelled in place, and the other two are taken off the list later on.
  const [id = "", first = "", second = ""] = orders.map((order) => order.id);
  await goTo(page, `/en/fleet/orders?q=${id}`);
  // The row has to stand as unassigned before the colleague acts, so that "Cancelled" can only
  // come from a live update and not from the first load.
  await listRows(page).getByText("Unassigned").first().waitFor();
  await colleague.cancelOrder({ id });
  await listRows(page).getByText("Cancelled").waitFor();

  // An order that leaves the list hands the keyboard on to the next row, which may be the head of a tour.
  await goTo(page, "/en/fleet/orders");
  // A row is recognised by the last six characters of the id in capitals: an id that ends in
  // "a1b2c3" is found by "A1B2C3".
  const rowOf = (order: string) => listRows(page).filter({ hasText: order.slice(-6).toUpperCase() });
  const leave = async (order: string) => {
    // The store changes before the event goes out, so a list that reads again on the event no
    // longer receives the order.
    platform.store.orders.delete(order);
    platform.events.publish(buildDispatchQueueTopic("org-rheinland"), { orderId: order });
    await rowOf(order).waitFor({ state: "detached" });
  };
  await rowOf(first).focus();
  // The neighbour is held as an element before the removal, because a detached row no longer leads
  // to it. The check below uses contains(), which accepts focus on the row itself as well as on a
  // control inside it.
  const below = await rowOf(first).evaluateHandle((row) => row.nextElementSibling);
  await leave(first);
  await expect.poll(() => below.evaluate((row) => row?.contains(document.activeElement))).toBe(true);

  // While its reader asks Trovela AI something, another one leaves. What he presses next has the focus.
  await rowOf(second).focus();
  await page.keyboard.press("Control+j");
  await expectFocus(page.getByLabel("Message to Trovela AI"));
  await leave(second);
  // This constant hides the module's search helper in the whole test; calling the helper further
  // up in this body would throw.
  const search = page.getByLabel("Search orders by ID or address");
  await search.click();
  await page.keyboard.type("Köln");
  expect(await search.inputValue()).toBe("Köln");
});

it("hands out the papers of a delivered order", async () => {
  const { page } = await openDashboard({
    signedInAs: "karsten.bergmann@trovela.example",
    path: "/en/business/orders?status=completed&orderId=nobodys",
  });
  await drawer(page).getByText("Order not found").waitFor();
  await drawer(page).getByRole("button", { name: "Close" }).click();
  await listRows(page).first().click();
  await drawer(page).getByRole("button", { name: "Order receipt", exact: false }).first().click();
  // The drawer is a dialog too, so the receipt is told apart by its name.
  const receipt = page.getByRole("dialog", { name: "Order receipt" });
  await receipt.getByText("Page 1 of 1").waitFor();
  // The wait starts before the click and is awaited after it, so a quick download is not missed.
  const download = page.waitForEvent("download");
  await receipt.getByRole("button", { name: "Download" }).click();
  expect((await download).suggestedFilename()).toMatch(/^beleg-[0-9A-F]{6}\.pdf$/);
});

it("cancels an order for the fee that its customer has seen", async () => {
  const { page, platform } = await openDashboard({ signedInAs: "karsten.bergmann@trovela.example", language: "de-DE" });
  const order = platform.store.orders
    .list("org-bergmann")
    .find(({ status, assignment }) => status === OrderStatus.ACCEPTED && assignment);
  await goTo(page, `/de/business/orders?orderId=${order?.id}`);
  await drawer(page).getByRole("button", { name: "Auftrag stornieren" }).click();
  const dialog = page.getByRole("alertdialog");
  await dialog.getByRole("button", { name: "Versehentlich gebucht" }).click();
  // The pattern leaves the amount open, so the same locator finds the button for both presses,
  // even if the fee changes in between.
  const confirm = dialog.getByRole("button", { name: /^Für .+ € stornieren$/ });
  await confirm.waitFor();

  // The driver arrives while the customer still reads.
  Object.assign(order ?? {}, { trackingStage: OrderTrackingStage.AT_PICKUP });
  await confirm.click();
  await dialog.getByRole("alert").getByText("Prüfe die Angaben").waitFor();
  // The order is cancelled, and only the answer gets lost.
  platform.faults.add({ path: "/orders.v1.OrderService/CancelOrder", times: 1, drop: "after" });
  await confirm.click();
  await dialog.waitFor({ state: "hidden" });
  // Read from the store and not from the page, this shows that the cancellation took effect
  // although its answer was dropped.
  expect(platform.store.orders.get(order?.id ?? "")?.status).toBe(OrderStatus.CANCELLED);
  await expect.poll(() => drawer(page).getByTestId("order-detail-status-badge").textContent()).toBe("Storniert");
});

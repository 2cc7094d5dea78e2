import { Code } from "@connectrpc/connect";
import type { Page } from "playwright-core";
import { afterEach, expect, it } from "vitest";
import { rpcFault } from "#platform";
import { buildOrderTopic } from "#sdk/gateway";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { type OpenDashboard, openDashboard } from "../support/open-dashboard";

let dashboard: OpenDashboard | undefined;

afterEach(async () => {
  await dashboard?.close();
  dashboard = undefined;
});

/** Opens a page once the workspace stands: until then, signing in leads on by itself. */
async function open(page: Page, href: string): Promise<void> {
  await page.locator('header a[href$="/orders"]').waitFor();
  await page.evaluate((address) => history.pushState(null, "", address), href);
}

const rows = (page: Page) => page.locator("tbody tr[tabindex]");
const drawer = (page: Page) => page.getByRole("dialog");
const search = (page: Page) => new URL(page.url()).search;
const eventually = <Value>(read: () => Value) => expect.poll(read, { timeout: 20_000 });

it("answers from the address alone, by keyboard and on the way back", async () => {
  dashboard = await openDashboard({ signedInAs: "tobias.arndt@trovela.example" });
  const { page } = dashboard;
  await open(page, "/en/fleet/orders?status=completed&origin=internal&rows=10&page=2");
  await page.getByText("Showing 11–20 of").waitFor();
  expect(await rows(page).filter({ hasText: "Delivered" }).filter({ hasText: "Internal" }).count()).toBe(10);

  // Enter opens the focused row, Escape closes the order and gives the focus back.
  await rows(page).nth(1).focus();
  await page.keyboard.press("Enter");
  await drawer(page)
    .getByRole("heading", { name: /^Order details #/ })
    .waitFor();
  const withOrder = search(page);
  expect(withOrder).toMatch(/^\?status=completed&origin=internal&rows=10&page=2&orderId=/);
  await page.keyboard.press("Escape");
  await eventually(() => search(page)).toBe("?status=completed&origin=internal&rows=10&page=2");
  await eventually(() =>
    rows(page)
      .nth(1)
      .evaluate((row) => row === document.activeElement),
  ).toBe(true);

  // A filter begins on its first page; the way back leads through what was seen.
  await page.getByRole("button", { name: "Status: Delivered" }).press("Enter");
  await page.getByRole("menuitemradio", { name: "Cancelled" }).press("Enter");
  await eventually(() => search(page)).toBe("?status=cancelled&origin=internal&rows=10");
  await page.goBack();
  await page.getByText("Showing 11–20").waitFor();

  await page.reload();
  await page.getByText("Showing 11–20").waitFor();
  // The filters take the keyboard before their menus have loaded, and keep the focus when these arrive.
  await page.getByRole("searchbox").focus();
  await page.keyboard.press("Tab");
  await page.keyboard.press("Enter");
  await page.getByRole("menuitemradio", { name: "Cancelled" }).waitFor();
  await page.keyboard.press("Escape");
  const filter = page.getByRole("button", { name: "Status: " });
  await eventually(() => filter.evaluate((button) => button === document.activeElement)).toBe(true);
  await open(page, `/en/fleet/orders${withOrder}`);
  await drawer(page)
    .getByRole("heading", { name: /^Order details #/ })
    .waitFor();
});

it("shows what happens to an order as it happens, and says when nothing can be read", async () => {
  dashboard = await openDashboard({ signedInAs: "karsten.bergmann@trovela.example" });
  const { page, platform } = dashboard;
  const refused = rpcFault("/orders.v1.OrderService/ListOrders", Code.PermissionDenied);
  const lift = platform.faults.add({ ...refused, times: undefined });
  await open(page, "/en/business/orders?status=accepted");
  await page.getByText("The orders could not be loaded.").waitFor();
  lift();
  await page.getByRole("button", { name: "Try again" }).click();
  await rows(page).first().click();
  await eventually(() => search(page)).toContain("orderId");
  const orderId = new URLSearchParams(search(page)).get("orderId") ?? "";
  await drawer(page).getByRole("heading", { name: "Route" }).waitFor();

  const badge = drawer(page).getByTestId("order-detail-status-badge");
  const report = (data: object) =>
    platform.events.publish(buildOrderTopic("org-bergmann", orderId), { data: { orderId, ...data } });
  const now = new Date().toISOString();
  const position = { driverLocation: { latitude: 50.94, longitude: 6.96 }, driverLocationRecordedAt: now };
  // The subscription may still be on its way when the drawer stands.
  await eventually(async () => {
    report({ status: "IN_TRANSIT", trackingStage: "EN_ROUTE", etaMinutes: 12, sequence: Date.now(), ...position });
    return badge.textContent();
  }).toBe("In transit");
  await drawer(page).getByText("Arrives in 12 min").first().waitFor();
  const map = page.frameLocator('iframe[title="Live order tracking map"]');
  await map.getByRole("button", { name: /^driver/ }).waitFor();
});

it("hands out the papers of a delivered order", async () => {
  dashboard = await openDashboard({ signedInAs: "karsten.bergmann@trovela.example" });
  const { page } = dashboard;
  await open(page, "/en/business/orders?status=completed&orderId=nobodys");
  await drawer(page).getByText("Order not found").waitFor();
  await drawer(page).getByRole("button", { name: "Close" }).click();
  await rows(page).first().click();
  await drawer(page).getByRole("button", { name: "Order receipt", exact: false }).first().click();
  const receipt = page.getByRole("dialog", { name: "Order receipt" });
  await receipt.getByText("Page 1 of 1").waitFor();
  const download = page.waitForEvent("download");
  await receipt.getByRole("button", { name: "Download" }).click();
  expect((await download).suggestedFilename()).toMatch(/^beleg-[0-9A-F]{6}\.pdf$/);
});

it("cancels an order for the fee that its customer has seen", async () => {
  dashboard = await openDashboard({ signedInAs: "karsten.bergmann@trovela.example", language: "de-DE" });
  const { page, platform } = dashboard;
  const order = platform.store.orders
    .list("org-bergmann")
    .find(({ status, assignment }) => status === OrderStatus.ACCEPTED && assignment);
  await open(page, `/de/business/orders?orderId=${order?.id}`);
  await drawer(page).getByRole("button", { name: "Auftrag stornieren" }).click();
  const dialog = page.getByRole("alertdialog");
  await dialog.getByRole("button", { name: "Versehentlich gebucht" }).click();
  const confirm = dialog.getByRole("button", { name: /^Für .+ € stornieren$/ });
  await confirm.waitFor();

  // The driver sets off while the customer still reads.
  platform.faults.add(rpcFault("/orders.v1.OrderService/CancelOrder", Code.Aborted));
  await confirm.click();
  await dialog.getByRole("alert").getByText("Prüfe die Angaben").waitFor();
  // The order is cancelled, and only the answer gets lost.
  platform.faults.add({ path: "/orders.v1.OrderService/CancelOrder", times: 1, drop: "after" });
  await confirm.click();
  await dialog.waitFor({ state: "hidden" });
  expect(platform.store.orders.get(order?.id ?? "")?.status).toBe(OrderStatus.CANCELLED);
  await eventually(() => drawer(page).getByTestId("order-detail-status-badge").textContent()).toBe("Storniert");
});

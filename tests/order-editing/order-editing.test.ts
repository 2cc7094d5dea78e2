/*
 * Changes orders through the dashboard's editors and checks the price, the route and the goods
 * that end up in the store. One test enters its own order through the service as a colleague, then
 * lets that colleague change it while an editor is open, so that the editor's state is out of date
 * when it is saved. The other two take existing orders and follow the price from the preview in
 * the form to the changed route or the refund. In all of them the preview has to stand before the
 * form is submitted, since the expected amount or message comes from it.
 */
import { createClient } from "@connectrpc/connect";
import type { Page } from "playwright-core";
import { expect, it } from "vitest";
import { type Platform, transportFor } from "#platform";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { type Order, OrderService, StopActivity } from "#sdk/gen/orders/v1/order_pb";
import { openDashboard, openOrder } from "../support";

const place = (address: string, latitude: number, longitude: number) => ({ address, latitude, longitude });

/** An order of the fleet with a stop on the way, priced by its tariff. */
async function enterOrder(platform: Platform) {
  // The client acts as somebody other than the person signed in to the page, so whatever goes
  // through it counts as a colleague's change.
  const client = createClient(OrderService, await transportFor(platform, "sabine.kessler@trovela.example"));
  // Quote and order take the same route object, so the price belongs to exactly this way. It has
  // three waypoints: pickup 0, stop 1 and drop-off 2, which is why the unloading below names index
  // 1.
  const route = {
    pickup: place("Industriestraße 14, 50735 Köln", 50.973, 6.962),
    stops: [place("Lindenallee 12, 50968 Köln", 50.905, 6.964)],
    dropoff: place("Bornheimer Straße 180, 53119 Bonn", 50.738, 7.083),
    vehicleTypeId: "long-van",
  };
  const { quoteId } = await client.quoteInternalOrder(route);
  // The pickup lies 26 hours ahead by the platform's clock, not the machine's. The quantity counts
  // thousandths, so 24_000n are the 24 pieces that the page shows later.
  const { order } = await client.createInternalOrder({
    ...route,
    clientIntentId: "edited",
    pricing: { case: "fleetQuoteId", value: quoteId },
    stopActivities: [{ waypointIndex: 1, activity: StopActivity.UNLOAD }],
    scheduledTime: new Date(platform.clock.now().getTime() + 26 * 3_600_000).toISOString(),
    shipmentDetails: { lines: [{ description: "Office chairs", quantityMilli: 24_000n, unitCode: "C62" }] },
  });
  return { client, id: order?.id ?? "" };
}

/** Types an address into the field that has the focus, and takes it once it is the first suggestion. */
async function typeAddress(page: Page, street = "Hauptstraße 3", town = "Brühl"): Promise<void> {
  await page.keyboard.type(`${street}, ${town}`);
  // While the text is being typed, suggestions for a part of it may still be listed. Going on
  // before the first one names the street could take a different address.
  await page.getByRole("option").first().filter({ hasText: street }).waitFor();
  // The arrow moves to the first suggestion and Enter takes it; the mouse is not needed.
  await page.keyboard.press("ArrowDown");
  await page.keyboard.press("Enter");
}

it("changes an order by keyboard, for the price that was shown, and tells who is overtaken", async () => {
  const { page, platform } = await openDashboard({ signedInAs: "tobias.arndt@trovela.example" });
  const { client, id } = await enterOrder(platform);
  const stored = () => platform.store.orders.get(id) as Order;
  // The mask names the notes alone, so the colleague's call leaves the price and the route as they
  // are.
  const colleagueChanges = (notes: string) =>
    client.updateOrderDetails({ id, updateMask: { paths: ["notes"] }, notes });
  const drawer = await openOrder(page, `/en/fleet/orders?orderId=${id}`);

  await drawer.getByRole("button", { name: "Edit order" }).press("Enter");
  const form = page.getByRole("dialog", { name: "Edit order" });
  await form.getByRole("button", { name: "Add stop" }).press("Enter");
  // Types without choosing a field, so "Add stop" has to have put the focus into the new stop's
  // address.
  await typeAddress(page);
  // The pattern insists on a plus sign: one more stop has to make the order dearer.
  const price = form.getByText(/^New price €[\d.]+ instead of €[\d.]+ \(\+€[\d.]+\)$/);
  // Keeps the price as it was shown, to compare it with what is stored. A shown "€123.40" gives
  // "123.40", and without its dot that is 12340 cents.
  const [, shown = ""] = /New price €([\d.]+)/.exec((await price.textContent()) ?? "") ?? [];
  await form.getByLabel("Notes for the driver").fill("Ring twice");
  await form.getByRole("button", { name: "Save changes" }).press("Enter");
  await form.waitFor({ state: "hidden" });
  // The first stop may be anything, but the new address has to come second, so it was added behind
  // the existing one.
  expect(stored()).toMatchObject({ notes: "Ring twice", stops: [{}, { address: expect.stringContaining("Brühl") }] });
  expect(stored().fareTotal?.amountCents).toBe(BigInt(shown.replace(".", "")));
  // The route as it was entered, and one change.
  expect(platform.store.routeRevisions.list(id).map(({ totalWaypoints }) => totalWaypoints)).toEqual([3, 4]);

  const goods = drawer.getByRole("region", { name: "Office chairs" });
  await drawer.getByRole("button", { name: "Split by stop" }).press("Enter");
  // The page counts from the pickup, so its "Stop 2" is waypoint 1. The drop-off still holds all
  // 24 pieces, and 10 more make the 34 of 24 that the message tells of.
  await goods.getByLabel("Stop 2 · Lindenallee 12").fill("10");
  await page.keyboard.press("Enter");
  await goods.getByText("34 pcs of 24 pcs unloaded.").waitFor();
  // A split that doesn't add up must not be saved. Only with 14 at the drop-off is the sum right,
  // 10 + 14 = 24, and the drawer shows the split.
  expect(stored().goodsAllocations).toEqual([]);
  await goods.getByLabel("Drop-off · Bornheimer Straße 180").fill("14");
  await page.keyboard.press("Enter");
  await drawer.getByText("Stop 2 · Lindenallee 12 (10 pcs), Drop-off · Bornheimer Straße 180 (14 pcs)").waitFor();

  // Whoever began before a colleague's change is told so, and succeeds with the order as it is now.
  const window = page.getByRole("dialog", { name: "Edit time window" });
  // The second button of this name is the one for the stop: the window that is saved in the end
  // belongs to waypoint 1.
  const openWindow = () => drawer.getByRole("button", { name: "Time window" }).nth(1).press("Enter");
  await openWindow();
  // The editor has to be open before the colleague's change. Otherwise it would start from the new
  // state and have nothing to complain about.
  await window.getByRole("button", { name: "Save" }).waitFor();
  await colleagueChanges("Ring once");
  await window.getByRole("button", { name: "Save" }).press("Enter");
  await window.getByText("This order changed. Reopen the editor to use the latest times.").waitFor();
  await page.keyboard.press("Escape");
  await openWindow();
  await window.getByRole("button", { name: "Save" }).press("Enter");
  await window.waitFor({ state: "hidden" });
  expect(stored().waypointTimeWindows.map(({ waypoint }) => waypoint?.index)).toEqual([1]);

  // Leaves the focus in the price field, so the Enter that follows submits the dialog. The
  // colleague's change can be slipped in between.
  const changePrice = async () => {
    await drawer.getByRole("button", { name: "Change sell price" }).press("Enter");
    await page.getByRole("dialog", { name: "Change sell price" }).getByLabel("Price").fill("99.50");
  };
  await changePrice();
  await colleagueChanges("Do not ring");
  await page.keyboard.press("Enter");
  await page.getByText("The order has changed in the meantime. Reload it and try again.").waitFor();
  await page.keyboard.press("Escape");
  // A price was typed, so Escape asks before it throws the entry away.
  await page.getByRole("button", { name: "Discard" }).press("Enter");
  await changePrice();
  await page.keyboard.press("Enter");
  await drawer.getByText("€99.50", { exact: true }).waitFor();
  // The new price must not bring back older notes: the colleague's last text stays beside the 9950
  // cents.
  expect(stored()).toMatchObject({ notes: "Do not ring", fareTotal: { amountCents: 9_950n } });
});

it("shows a customer what another stop costs before his order changes", async () => {
  const { page, platform } = await openDashboard({ signedInAs: "karsten.bergmann@trovela.example", language: "de-DE" });
  // The order is accepted and has a driver, and part of its route can no longer be changed, as the
  // form says.
  const order = platform.store.orders
    .list("org-bergmann")
    .find(({ status, assignment }) => status === OrderStatus.ACCEPTED && assignment) as Order;
  const drawer = await openOrder(page, `/de/business/orders?orderId=${order.id}`);
  await drawer.getByRole("button", { name: "Route ändern" }).click();
  const form = page.getByRole("dialog", { name: "Route ändern" });
  await form.getByText("Nicht mehr änderbar").waitFor();
  await form.getByRole("button", { name: "Stopp hinzufügen" }).click();
  await typeAddress(page);
  await form.getByText(/^Neuer Preis .+ statt .+ \(\+.+\)$/).waitFor();
  // The price is on the page while the order still has no stop, so showing it has changed nothing.
  expect(platform.store.orders.get(order.id)?.stops).toEqual([]);
  await form.getByRole("button", { name: "Route ändern" }).click();
  // The postcode was never typed; it comes with the suggestion that was taken.
  await drawer.getByText("Hauptstraße 3, 50321 Brühl").waitFor();
});

it("lists what a customer gets back for a shorter way", async () => {
  const { page, platform } = await openDashboard({ signedInAs: "jana.hoffmann@trovela.example" });
  // Only an order with a payment behind it has something to give back.
  const order = platform.store.orders
    .list("org-hoffmann")
    .find(({ status, payment }) => status === OrderStatus.PENDING && payment?.paymentId);
  const drawer = await openOrder(page, `/en/orders?orderId=${order?.id}`);
  await drawer.getByRole("button", { name: "Change route" }).click();
  const form = page.getByRole("dialog", { name: "Change route" });
  await form.getByRole("button", { name: /^Delivery/ }).click();
  // Selects the old address, so that typing replaces it instead of adding to it.
  await page.keyboard.press("ControlOrMeta+A");
  await typeAddress(page, "Bilker Allee 12", "Düsseldorf");
  const price = form.getByText(/^New price .+ \(−€[\d.]+\)$/);
  // Takes the amount with its currency sign out of the brackets. The minus is the typographic one,
  // not a hyphen, and a pattern with a hyphen would find nothing.
  const [, less] = /\(−(.+)\)/.exec((await price.textContent()) ?? "") ?? [];
  await form.getByRole("button", { name: "Change route" }).click();
  // Label and amount stand in the text without a space between them, so a reduction of €3.20 reads
  // "Refund processed€3.20".
  await drawer.getByText(`Refund processed${less}`).waitFor();
});

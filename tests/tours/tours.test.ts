/*
 * Drives the dashboard's tour and series pages in a real browser and reads the emulated platform's
 * store beside it, so that what is shown and what is kept are checked together. Each test opens a
 * dashboard and walks one long path, in which later steps need what earlier ones have created.
 * Faults put on the platform lose answers on purpose, and the tour count then shows that trying
 * again made nothing twice. The driver's part in the first test goes through RPC clients, and the
 * open sheet has to follow it.
 */
import { createClient } from "@connectrpc/connect";
import { expect, it } from "vitest";
import { transportFor } from "#platform";
import { OrderService, WaypointEventKind } from "#sdk/gen/orders/v1/order_pb";
import { type Tour, TourService, TourStatus } from "#sdk/gen/orders/v1/tour_pb";
import { beginOrder } from "../place-order/begun-order";
import { choose, openDashboard } from "../support";

it("takes a tour from the orders of a day to its driver, and shows him on his way", async () => {
  const { page, platform } = await openDashboard({
    signedInAs: "tobias.arndt@trovela.example",
    path: "/en/fleet/orders",
  });
  // Somebody whose tour of today is done can take another one.
  const done = platform.store.tours.list("org-rheinland").find(({ status }) => status === TourStatus.COMPLETED);
  // Driver and plate both come from that completed tour, so the two names sought in the planner
  // below stand in the platform's own data.
  const driver = platform.accounts.user.find(({ id }) => id === done?.assignedDriverUserId);
  const plate = platform.store.fleetVehicles.get(done?.assignedFleetVehicleId ?? "")?.licensePlate ?? "";

  await page.getByRole("button", { name: "Plan tour" }).press("Enter");
  const planner = page.getByRole("dialog", { name: "Plan tour" });
  const orders = planner.getByRole("region", { name: "Orders" }).getByRole("checkbox");
  await orders.first().waitFor();
  // Three orders are ticked here, which the sheet counts as six stops at the very end.
  for (const place of [0, 1, 2]) await orders.nth(place).press("Space");
  await choose(planner.getByRole("combobox", { name: "Driver" }), String(driver?.name));
  // Among hundreds of vehicles, typing finds the one.
  await planner.getByRole("combobox", { name: "Vehicle" }).focus();
  await page.keyboard.type(plate);
  await page.getByRole("option", { name: plate }).waitFor();
  await page.keyboard.press("Enter");
  // Each step arrives, and its answer gets lost: there is one tour in the end, and it is planned.
  const tourCount = () => platform.store.tours.list("org-rheinland").length;
  // Taken before the click, since `tourCount` reads the store anew at each call.
  const before = tourCount();
  // With `times: 1` the first call of each step loses its answer and the next one gets through. A
  // second tour made by such a repeat would give `before + 2` below.
  for (const step of ["CreateTour", "AddTourStops", "PlanTour"]) {
    platform.faults.add({ path: `/orders.v1.TourService/${step}`, times: 1, drop: "after" });
  }
  await planner.getByRole("button", { name: "Create tour" }).click();

  const sheet = page.getByRole("dialog", { name: /^Tour / });
  await sheet.getByRole("heading", { name: "Ready to send" }).waitFor();
  expect(tourCount()).toBe(before + 1);
  // The address names the tour once its sheet is open, so this can't be read before the heading
  // above has come.
  const tourId = new URL(page.url()).searchParams.get("tour") ?? "";
  const current = () => platform.store.tours.get(tourId) as Tour;
  const waypoints = () => current().stops.map(({ waypoint }) => waypoint?.waypointId);
  // Stop 1 is left out. With stops A, B, C, `first` is B and `second` is C, and after the move the
  // store has to give C, B at those places.
  const [, first, second] = waypoints();

  // The third stop changes places with the second one, by keyboard.
  await sheet.getByRole("button", { name: "Edit" }).click();
  const editor = page.getByRole("dialog", { name: /^Edit tour/ });
  const told = editor.getByRole("status");
  // Space picks the stop up, the arrow moves it, and the second Space puts it down. The
  // announcement is awaited after the first two keys, so that the next key isn't pressed before
  // the page has taken in the last one.
  await editor.getByRole("button", { name: "Move stop 3" }).press("Space");
  await told.getByText("Move stop 3").waitFor();
  await page.keyboard.press("ArrowUp");
  await told.getByText("Move stop 2").waitFor();
  await page.keyboard.press("Space");
  await editor.getByText("Changed: stop order").waitFor();
  await editor.getByText("was 3").waitFor();

  // Looking for a better order saves this one first.
  await editor.getByRole("button", { name: "Optimize stop order" }).click();
  const proposal = editor.getByRole("region", { name: "Suggested stop order" });
  await proposal.getByText(/min faster/).waitFor();
  // Checked before the suggestion is accepted, so this is the order made by hand and not the
  // suggested one.
  expect(waypoints().slice(1, 3)).toEqual([second, first]);
  await proposal.getByRole("button", { name: "Use this order" }).click();
  // Escape comes only once the suggestion is gone, so that it is meant for the editor.
  await proposal.waitFor({ state: "detached" });
  await page.keyboard.press("Escape");
  await sheet.getByRole("button", { name: "Dispatch" }).click();
  await sheet.getByRole("heading", { name: "Waiting for the driver to take over" }).waitFor();

  // What the driver does shows by itself.
  const app = await transportFor(platform, String(driver?.email));
  // Read after the dispatch has shown, because the acknowledgement sends along the etag and
  // revision that the tour has by then.
  const { etag, revision, stops } = current();
  await createClient(TourService, app).driverAcknowledgeTour({ id: tourId, etag, revision });
  await sheet.getByRole("heading", { name: /^Taken over at/ }).waitFor();
  const { orderId, waypoint } = stops[0] as Tour["stops"][number];
  const arrival = { orderId, waypoint, kind: WaypointEventKind.ARRIVED };
  await createClient(OrderService, app).driverRecordWaypointEvent(arrival);
  await sheet.getByRole("heading", { name: /^Stop 1 of 6/ }).waitFor();
});

it("repeats an order every week, without the days on which it is skipped", async () => {
  const { page, platform } = await openDashboard({
    signedInAs: "tobias.arndt@trovela.example",
    language: "de-DE",
    path: "/de/fleet/orders",
  });
  await page.getByRole("link", { name: "Auftrag anlegen" }).click();
  await beginOrder(page);

  await page.getByRole("button", { name: "Wiederholen" }).press("Enter");
  await page.getByRole("switch", { name: "Wiederholen" }).press("Space");
  await page.getByRole("button", { name: "Wöchentlich" }).press("Enter");
  await page.keyboard.press("Escape");
  await page.getByRole("button", { name: "Auftrag prüfen" }).click();
  await page.getByRole("textbox", { name: "Name der Serie" }).fill("Wochentour Leverkusen");
  // A review that has just opened takes no press.
  await page.waitForTimeout(400);
  await page.getByRole("button", { name: "Serie anlegen" }).click();

  const sheet = page.getByRole("dialog", { name: "Wochentour Leverkusen" });
  // The days are told by how their names end, so one that is skipped drops out of this locator.
  const days = sheet.getByRole("button", { name: /Geplant$/ });
  await days.first().waitFor();
  const ordersOfSeries = () => platform.store.orders.list("org-rheinland").filter(({ seriesId }) => seriesId);
  // The number of days is taken from the page and not written down, then compared with the orders
  // that carry a series id.
  const planned = await days.count();
  expect(ordersOfSeries()).toHaveLength(planned);

  await days.first().press("Enter");
  await page.getByRole("menuitem", { name: "Termin auslassen" }).press("Enter");
  // The store is read just once below, so the page has to show the skipped day first. With 8
  // planned days, 7 orders would be left.
  await sheet.getByRole("button", { name: /Entfällt$/ }).waitFor();
  expect(ordersOfSeries()).toHaveLength(planned - 1);

  // It has ended, though the answer got lost.
  platform.faults.add({ path: "/orders.v1.SeriesService/EndSeries", times: 1, drop: "after" });
  await sheet.getByRole("button", { name: "Serie beenden" }).press("Enter");
  // Playwright otherwise matches part of a name in any case, and "Serie beenden" would fit too.
  await page.getByRole("button", { name: "Beenden", exact: true }).press("Enter");
  await page.getByText("Serie beendet", { exact: true }).waitFor();
  // Polled, because the focus may return to the sheet a moment after the confirmation has closed.
  await expect.poll(() => sheet.evaluate((it) => it.contains(document.activeElement))).toBe(true);
});

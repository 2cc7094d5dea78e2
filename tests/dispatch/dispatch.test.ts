/*
 * Plays a dispatcher's work against a running platform: assigning orders from the list and moving
 * them on the board. The first test follows one count of unassigned orders through assignment,
 * undo, a colleague's cancellation and then drivers' reports. The second moves a card by pointer
 * and by keyboard, reading the board's live announcements to know when the next step may follow.
 * Both keep driver apps reporting in the background until the test finishes.
 */
import { Code, createClient } from "@connectrpc/connect";
import type { Page } from "playwright-core";
import { expect, it, onTestFinished } from "vitest";
import { reportAllDrivers, rpcFault, startDriverApps, transportFor } from "#platform";
import { OrderService } from "#sdk/gen/orders/v1/order_pb";
import { openDashboard, openInBrowser, press } from "../support";

const DISPATCHER = "tobias.arndt@trovela.example";

/**
 * Finds the button whose name begins with the group and takes the first run of digits from its
 * text: "Unassigned 12" gives 12, and a text without digits gives 0.
 */
const count = (page: Page, group: string, list = "Orders") =>
  page
    .getByRole("group", { name: list })
    .getByRole("button", { name: new RegExp(`^${group}`) })
    .innerText()
    .then((text) => Number(/\d+/.exec(text)?.[0] ?? 0));

it("gives an order to the best driver and takes it back, while the day goes on", async () => {
  const { page, platform } = await openDashboard({ signedInAs: DISPATCHER });
  // Nobody is recommended whose app has been silent for minutes.
  onTestFinished(startDriverApps(platform, 20_000));
  // `times: undefined` stands after the spread, so it overrides any limit from rpcFault, and the
  // fault is ended by calling lift().
  const lift = platform.faults.add({
    ...rpcFault("/orders.v1.OrderService/ListOrders", Code.PermissionDenied),
    times: undefined,
  });
  await page.getByRole("link", { name: "Dispatch" }).press("Enter");
  await press(page, "Orders");
  await page.getByText("The orders could not be loaded.").waitFor();
  lift();
  await press(page, "Try again");

  const cards = page.getByRole("list", { name: "Orders" }).getByRole("article");
  await cards.first().waitFor();
  // The later expectations all build on this number. Starting from 12, they are 11 after the
  // assignment, 12 after the undo, 11 after the drawer and 10 after the cancellation.
  const unassigned = await count(page, "Unassigned");
  await cards
    .first()
    .getByRole("button", { name: /^Show #/ })
    .press("Enter");
  await cards.first().getByRole("button", { name: "Assign the best driver" }).press("Enter");
  // A notice stays as long as the pointer rests on it.
  await page.getByText("Driver assigned automatically").hover();
  await expect.poll(() => count(page, "Unassigned")).toBe(unassigned - 1);
  await press(page, "Undo");
  await page.getByText("Assignment undone").waitFor();
  await expect.poll(() => count(page, "Unassigned")).toBe(unassigned);

  // With a choice: the drawer begins at the driver whom it recommends.
  await cards.first().getByRole("button", { name: "Assign", exact: true }).press("Enter");
  const drawer = page.getByRole("dialog", { name: "Assign driver" });
  // A checked driver has to be there first, because the button pressed next carries more than the
  // bare word "Assign" in its name.
  await drawer.getByRole("radio", { checked: true }).first().waitFor();
  await drawer.getByRole("button", { name: /^Assign / }).press("Enter");
  await expect.poll(() => count(page, "Unassigned")).toBe(unassigned - 1);

  // What a colleague does shows by itself.
  const colleague = createClient(OrderService, await transportFor(platform, "renate.fuchs@trovela.example"));
  const { orders } = await colleague.listInternalOrders({ unassignedOnly: true, activeOnly: true, limit: 100 });
  const other = orders.find(({ carrierEngagement }) => !carrierEngagement);
  await colleague.cancelOrder({ id: other?.id });
  await expect.poll(() => count(page, "Unassigned")).toBe(unassigned - 2);

  // Drivers report through the gateway.
  await press(page, "Drivers");
  await page.getByRole("list", { name: "Drivers" }).getByRole("button").first().waitFor();
  const busy = await count(page, "Busy", "Drivers");
  // The state is changed directly in the platform's store, and the reports sent afterwards bring
  // it to the page.
  const free = platform.store.driverStates.list("org-rheinland").find(({ status }) => status === "available");
  if (free) free.status = "busy";
  reportAllDrivers(platform, 5);
  await expect.poll(() => count(page, "Busy", "Drivers")).toBe(busy + 1);
});

it("moves an order to another driver on the board, by pointer and by keyboard", async () => {
  const { page, platform } = await openInBrowser({
    signedInAs: DISPATCHER,
    path: "/en/fleet/dispatch?view=kanban",
  });
  // Nobody gives orders to drivers who have not been heard of for a while.
  onTestFinished(startDriverApps(platform));

  const unassigned = page.getByRole("region", { name: "Unassigned" });
  const free = page.getByRole("region", { name: "Marek Nowak" });
  const numberOf = async (column: typeof free) =>
    Number(await column.getByRole("img", { name: /orders?$/ }).innerText());
  // Orders of a tour can't be moved alone.
  const card = unassigned
    .getByRole("article")
    .filter({ hasText: "Van, long", has: page.getByRole("button", { name: /^Move order/ }) })
    .first();
  // Bounding boxes and mouse positions both count from the viewport, so the card must be in view
  // before it is measured.
  await card.scrollIntoViewIfNeeded();
  const before = await numberOf(free);

  // Each step is announced, and the next one only counts from there.
  const announced = () => page.locator("[id^=DndLiveRegion]").innerText();
  const from = await card.boundingBox();
  const to = await free.boundingBox();
  if (!from || !to) throw new Error("The board shows no cards");
  // Picks the card up inside its edges, nudges it 40 pixels right and 10 down, then carries it to
  // the column. The intermediate steps give the board a series of pointer moves instead of one
  // jump.
  await page.mouse.move(from.x + 100, from.y + 50);
  await page.mouse.down();
  await page.mouse.move(from.x + 140, from.y + 60, { steps: 3 });
  await page.mouse.move(to.x + 100, to.y + 200, { steps: 5 });
  // Letting go before the column is announced could drop the card somewhere else.
  await expect.poll(announced).toMatch(/: Marek Nowak$/);
  await page.mouse.up();
  await page.getByText(/now goes to Marek Nowak$/).waitFor();
  await expect.poll(() => numberOf(free)).toBe(before + 1);
  await press(page, "Undo");
  await expect.poll(() => numberOf(free)).toBe(before);

  await card.getByRole("button", { name: /^Move order/ }).press("Space");
  // A card lifted by keyboard starts over its own column, and the loop below walks on from there.
  await expect.poll(announced).toMatch(/: Unassigned$/);
  // Goes one place to the right per round until the announcement ends with the wanted driver.
  // Waiting for the text to change keeps a round from reading the old place again and pressing
  // once too often. If a key press leads nowhere, the poll fails instead of looping forever.
  for (let place = await announced(); !place.endsWith(": Ayla Demir"); place = await announced()) {
    await page.keyboard.press("ArrowRight");
    await expect.poll(announced).not.toBe(place);
  }
  await page.keyboard.press("Space");
  // Her only vehicle is a truck, so somebody has to say whether it may be that one.
  const drawer = page.getByRole("dialog", { name: "Assign driver" });
  await drawer.getByRole("radio", { name: /Ayla Demir/, checked: true }).waitFor();
  await drawer.getByRole("button", { name: "Assign Ayla Demir" }).press("Enter");
  await page.getByText(/now goes to Ayla Demir$/).waitFor();
});

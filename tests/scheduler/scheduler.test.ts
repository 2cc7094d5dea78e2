/*
 * Takes one driverless order through the calendar by mouse, by keyboard and in two windows at
 * once. Each step builds on the state the last one left, so the order of the steps matters. The
 * page shows when a change has arrived, and the platform's store, read afresh each time, shows
 * what was really kept.
 */
import { Code } from "@connectrpc/connect";
import { expect, it } from "vitest";
import { rpcFault } from "#platform";
import { choose, openInBrowser } from "../support";

it("moves an order to another driver and time, makes it longer, and takes both back", async () => {
  const { page, platform } = await openInBrowser({
    signedInAs: "tobias.arndt@trovela.example",
    path: "/en/fleet/calendar",
  });
  const open = page.getByRole("region", { name: "Without driver" });
  await page.getByRole("button", { name: "Next day" }).click();
  await page.getByRole("button", { name: "Next day" }).click();
  const driver = page.getByRole("region", { name: "Ayla Demir" });
  // Tours are there only today.
  await page.getByRole("button", { name: /^Köln Nord/ }).waitFor({ state: "detached" });
  const block = open.getByRole("button", { name: /^#/ }).first();
  // The first line of the block's text is the reference, and it is read once because the block's
  // position and text may change later.
  const reference = (await block.innerText()).split("\n")[0] ?? "";
  // Looks the order up anew on each call. The reference without its # is matched against the end
  // of the upper-cased id, so #AB12 finds an id ending in ab12.
  const order = () => {
    const found = platform.store.orders
      .list("org-rheinland")
      .find(({ id }) => id.toUpperCase().endsWith(reference.slice(1)));
    if (!found) throw new Error(`There is no order ${reference}`);
    return found;
  };
  const before = order();
  // Taken out before anything moves, so the starting values stay at hand even if the store changes
  // the record in place.
  const { scheduledTime, estimatedDurationMin } = before;

  // By mouse, to eleven o'clock of another driver.
  const line = await driver.locator("> div").last().boundingBox();
  if (!line) throw new Error("The driver has no row");
  // The row is taken as 14 hours wide, beginning at six. At a width of 1400 an hour is 100 points,
  // and eleven o'clock lies at 500.
  const target = { x: (line.width * (11 - 6)) / 14, y: 20 };
  await block.dragTo(driver.locator("> div").last(), { targetPosition: target });
  await page.getByText(new RegExp(`^${reference} moved: Ayla Demir`)).waitFor();
  expect(order().assignment?.snapshotName).toBe("Ayla Demir");
  // The zone is fixed, so the result does not depend on where the test runs.
  expect(new Date(order().scheduledTime).toLocaleTimeString("de", { timeZone: "Europe/Berlin" })).toBe("11:00:00");
  const undo = page.getByRole("button", { name: "Undo" });
  await undo.click();
  await page.getByText("Change undone").waitFor();
  // The next change brings an Undo button of its own. Waiting for this one to go keeps the later
  // click from landing on it.
  await undo.waitFor({ state: "detached" });
  expect(order()).toMatchObject({ scheduledTime, estimatedDurationMin });
  expect(order().assignment).toBeUndefined();

  // Its right edge, first with a change of mind.
  await block.hover();
  const edge = await open.getByTestId("duration-handle").first().boundingBox();
  if (!edge) throw new Error("The order has no handle");
  // Drags the handle one hour to the right and leaves the ending to the caller: Escape or letting
  // go. The edge is measured once, which holds for the second pull only because the first leaves
  // the length as it was.
  const pull = async (end: () => Promise<void>) => {
    await page.mouse.move(edge.x + 5, edge.y + 20);
    await page.mouse.down();
    await page.mouse.move(edge.x + 5 + line.width / 14, edge.y + 20, { steps: 4 });
    await end();
  };
  await pull(() => page.keyboard.press("Escape"));
  // Escape leaves the mouse button pressed. It has to be released before the next pull, and
  // releasing it must not save the abandoned length either.
  await page.mouse.up();
  expect(order().estimatedDurationMin).toBe(estimatedDurationMin);
  await pull(() => page.mouse.up());
  await page.getByText(new RegExp(`^${reference} now takes`)).waitFor();
  // Leaves room for rounding: an order of 60 minutes pulled by an hour should come to about 120,
  // and anything above 105 passes.
  expect(order().estimatedDurationMin).toBeGreaterThan(estimatedDurationMin + 45);
  await undo.click();
  await expect.poll(() => order().estimatedDurationMin).toBe(estimatedDurationMin);

  // Everything by keyboard; the first try meets a change that somebody else has made.
  const method = "/orders.v1.OrderService/UpdateInternalOrderScheduleAssignment";
  platform.faults.add(rpcFault(method, Code.Aborted));
  // The first round meets the planted fault and the second goes through, so the card is opened and
  // filled in anew for each.
  for (const answer of ["The order has changed meanwhile. Look at it and try again.", /moved: Marek Nowak/]) {
    await block.press("Enter");
    const card = page.getByRole("dialog", { name: reference });
    await choose(card.getByRole("combobox", { name: "Driver" }), "Marek Nowak", "keyboard");
    await card.getByRole("combobox", { name: "Time" }).fill("13:30");
    await card.getByRole("button", { name: "Save" }).press("Enter");
    await page.getByText(answer).waitFor();
  }
  const moved = page
    .getByRole("region", { name: "Marek Nowak" })
    .getByRole("button", { name: new RegExp(`^${reference}`) });
  // The block now stands in another driver's row, and the focus must have followed it there.
  await expect.poll(() => moved.evaluate((button) => button === document.activeElement)).toBe(true);

  // A colleague moves it while its card is open: who changes only the duration leaves the rest to him.
  const colleague = await page.context().newPage();
  await colleague.goto(page.url());
  for (const _ of ["tomorrow", "the day after"]) await colleague.getByRole("button", { name: "Next day" }).click();
  for (const window of [page, colleague]) {
    await window.getByRole("button", { name: new RegExp(`^${reference}`) }).press("Enter");
  }
  // Locators are looked up at each use, so `other` also finds the card that the colleague opens
  // again further down.
  const [card, other] = [page, colleague].map((window) => window.getByRole("dialog", { name: reference, exact: true }));
  if (!card || !other) throw new Error("Both have a card");
  await choose(card.getByRole("combobox", { name: "Duration" }), "3 hr", "keyboard");
  await other.getByRole("combobox", { name: "Time" }).fill("15:00");
  await other.getByRole("button", { name: "Details" }).press("Enter");
  // Going to the details with an unsaved time asks first. Staying must keep the 15:00 that is
  // saved next.
  await colleague.getByRole("button", { name: "Keep editing" }).press("Enter");
  await other.getByRole("button", { name: "Save" }).press("Enter");
  // The first card has to show the colleague's time before it saves, or the test would not prove
  // that an open card takes it over while its own duration is still unsaved.
  await expect.poll(() => card.getByRole("combobox", { name: "Time" }).inputValue()).toBe("15:00");
  await card.getByRole("button", { name: "Save" }).press("Enter");
  await expect.poll(() => order().estimatedDurationMin).toBe(180);
  expect(new Date(order().scheduledTime).toLocaleTimeString("de", { timeZone: "Europe/Berlin" })).toBe("15:00:00");

  // The keyboard goes on with another order when this one has left the schedule; the card closes that a colleague has of it.
  await colleague.getByRole("button", { name: new RegExp(`^${reference}`) }).press("Enter");
  // The colleague's card must be open before the order leaves the schedule, otherwise its closing
  // would prove nothing.
  await other.waitFor();
  await moved.press("Enter");
  await card.getByRole("button", { name: "Take off the schedule" }).press("Enter");
  await moved.waitFor({ state: "detached" });
  // Focus that has fallen back to the page body finds no lane and gives false. The loose
  // comparison covers both null and undefined.
  const isOnSchedule = () => page.evaluate(() => document.activeElement?.closest("[data-lanes]") != null);
  await expect.poll(isOnSchedule).toBe(true);
  await other.waitFor({ state: "detached" });
});

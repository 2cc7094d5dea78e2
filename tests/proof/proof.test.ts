/*
 * Plays the proof of pickup and delivery from the side of drivers and of a dispatcher. Helpers
 * work the page as a hand would: they swipe sliders, choose photos and draw signatures with the
 * mouse. Tests pick a fitting order from the platform's store or open a tour, act on the page and
 * then read the result from page or store. Faults and a second client change things behind the
 * page's back, to see that proofs and reports are neither lost nor doubled.
 */
import { createClient } from "@connectrpc/connect";
import type { Locator, Page } from "playwright-core";
import { expect, it } from "vitest";
import { transportFor } from "#platform";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import {
  OrderIssueType,
  OrderOrigin,
  OrderService,
  OrderTrackingStage,
  ProofOfDeliveryCheckpointStatus,
} from "#sdk/gen/orders/v1/order_pb";
import { goTo, openDashboard, pictureFile } from "../support";

const drawer = (page: Page) => page.getByRole("dialog");

/**
 * Draws one unbroken line through points given as fractions of the area. With a box at x 100 and a
 * width of 200, a fraction of 0.2 lands at 140. Without points it does nothing, and an area that
 * is not visible is an error.
 */
async function draw(page: Page, area: Locator, ways: readonly (readonly [number, number])[]): Promise<void> {
  const box = await area.boundingBox();
  if (!box) throw new Error("nothing to draw on");
  const [start, ...others] = ways.map(([x, y]) => [box.x + box.width * x, box.y + box.height * y] as const);
  if (!start) return;
  await page.mouse.move(...start);
  await page.mouse.down();
  // The way to each point is split into six moves, so the page sees a drag and not a jump.
  for (const point of others) await page.mouse.move(...point, { steps: 6 });
  await page.mouse.up();
}

const swipe = (page: Page, name: string) => {
  const control = drawer(page).getByRole("button", { name });
  // The box is measured once, so the slider has to be there first. The swipe is over when the
  // mouse is released, not when the platform has answered, so callers wait for the result
  // themselves.
  return control.waitFor().then(() =>
    draw(page, control, [
      [0.05, 0.5],
      [0.99, 0.5],
    ]),
  );
};

async function takePhoto(page: Page, button: string): Promise<void> {
  // The wait has to start before the click, otherwise the chooser could open unnoticed.
  const [chooser] = await Promise.all([
    page.waitForEvent("filechooser"),
    drawer(page).getByRole("button", { name: button }).click(),
  ]);
  await chooser.setFiles(pictureFile("photo.png"));
}

async function sign(page: Page, who: "sender" | "recipient"): Promise<void> {
  await drawer(page)
    .getByRole("button", { name: `Capture ${who} signature` })
    .click();
  const area = drawer(page).getByRole("img", { name: /signature area$/ });
  // The mouse works in coordinates of the visible window, so an area outside it could not be drawn
  // on.
  await area.scrollIntoViewIfNeeded();
  await draw(page, area, [
    [0.2, 0.6],
    [0.4, 0.3],
    [0.6, 0.7],
    [0.8, 0.4],
  ]);
  await drawer(page).getByRole("button", { name: "Use signature" }).click();
  await drawer(page).getByRole("button", { name: "Signature captured" }).waitFor();
}

it("leads a driver through his order, with one proof for each stop whatever the connection does", async () => {
  const { page, platform } = await openDashboard({ signedInAs: "emre.yildiz@trovela.example" });
  const order = platform.store.orders
    .list()
    .find(
      ({ assignment, trackingStage }) =>
        assignment?.driverUserId === "user-emre" && trackingStage === OrderTrackingStage.DRIVER_EN_ROUTE_TO_PICKUP,
    );
  const id = order?.id ?? "";
  // Reads the order anew each time, as it changes during the test.
  const latest = () => platform.store.orders.get(id);
  // Whoever can't read whether there is a consignment note is not held up for it.
  const mendNotes = platform.faults.add({ path: "/documents.v1.ConsignmentService/ListConsignments", status: 503 });
  await goTo(page, `/en/driver/orders?orderId=${id}`);
  await drawer(page).getByRole("button", { name: "Slide to confirm arrival" }).waitFor();
  // The arrival is recorded but its answer is lost. The next step has to appear all the same.
  platform.faults.add({ path: "/orders.v1.OrderService/DriverRecordWaypointEvent", times: 1, drop: "after" });
  await swipe(page, "Slide to confirm arrival");
  const addProof = drawer(page).getByRole("button", { name: "Add proof and complete stop" });
  await addProof.waitFor();

  await addProof.click();
  await drawer(page).getByRole("button", { name: "Add pickup photos" }).waitFor();
  await drawer(page).getByText("Consignment notes could not be loaded.").waitFor();
  await takePhoto(page, "Add pickup photos");
  await sign(page, "sender");
  // What was begun stays while the order changes, and while the driver looks at it.
  const phone = createClient(OrderService, await transportFor(platform, "emre.yildiz@trovela.example"));
  // Comes from a second client of the same driver, so the order changes while the proof is half
  // finished on the page.
  await phone.reportOrderIssue({ orderId: id, issueType: OrderIssueType.OTHER, note: "Gate 3" });
  await page.keyboard.press("Escape");
  await addProof.click();

  // The proof arrives, its answer does not.
  platform.faults.add({ path: "/orders.v1.OrderService/SubmitProofOfDeliveryCheckpoint", times: 1, drop: "after" });
  // The count 2/2 covers photo and signature, so both have outlived the change and the closing.
  await drawer(page).getByRole("button", { name: "Submit proof · 2/2" }).click();
  // This slider belongs to the delivery. That it appears shows that the page moved on although the
  // answer to the pickup proof was lost.
  await swipe(page, "Slide to confirm arrival");
  mendNotes();
  expect(latest()?.status).toBe(OrderStatus.IN_TRANSIT);
  // Exactly the photo and the signature: the proof was not stored a second time.
  expect(platform.store.proofs.get(id)?.checkpoints[0]?.artifacts).toHaveLength(2);

  // Nothing arrives at first; the second press sends the same proof.
  await addProof.click();
  await drawer(page).getByRole("button", { name: "Record an issue" }).first().click();
  const short = drawer(page).getByRole("textbox", { name: "Short" }).first();
  await short.fill("1");
  // An emptied quantity is what it was.
  await short.fill("");
  // Leaving the field is what brings the old quantity back, so the value is read only after that.
  await short.press("Tab");
  expect(await short.inputValue()).toBe("1");
  await takePhoto(page, "Add delivery photos");
  await sign(page, "recipient");
  const submit = drawer(page).getByRole("button", { name: "Submit proof · 2/2" });
  await submit.click();
  // One piece is short and no reservation explains it, so the proof is held back until the text is
  // filled in.
  await drawer(page).getByText("Correct the delivery quantities").waitFor();
  await drawer(page).getByRole("textbox", { name: "Recipient reservation" }).fill("Ein Stück fehlt");
  // Added after the correction, so that its single use falls on the complete proof. That proof
  // never arrives, and the same button then sends it without a new photo or signature.
  platform.faults.add({ path: "/orders.v1.OrderService/SubmitProofOfDeliveryCheckpoint", times: 1, drop: "before" });
  await submit.click();
  await drawer(page).getByText("Failed to upload proof of delivery").waitFor();
  await submit.click();
  await expect.poll(() => latest()?.status).toBe(OrderStatus.COMPLETED);
  const [, delivery] = platform.store.proofs.get(id)?.checkpoints ?? [];
  expect(delivery).toMatchObject({ status: ProofOfDeliveryCheckpointStatus.COMPLETE });
  expect(delivery?.artifacts).toHaveLength(2);
  // Quantities are kept in thousandths, so the 1 typed above is stored as 1000.
  expect(delivery?.lineReceipts.find(({ shortageQuantityMilli }) => shortageQuantityMilli > 0n)).toMatchObject({
    shortageQuantityMilli: 1000n,
    reservationText: "Ein Stück fehlt",
  });
});

it("tells a driver that the order which he has open is somebody else's now", async () => {
  const { page, platform } = await openDashboard({ signedInAs: "marek.nowak@trovela.example" });
  // Looks for an accepted order outside a tour.
  const order = platform.store.orders.list("org-rheinland").find(({ assignment, status, tourId }) => {
    return assignment?.driverUserId === "user-driver-02" && status === OrderStatus.ACCEPTED && !tourId;
  });
  await goTo(page, `/en/fleet/driver/assignments?orderId=${order?.id}`);
  await drawer(page)
    .getByRole("button", { name: /^Slide to/ })
    .waitFor();
  const dispatch = createClient(OrderService, await transportFor(platform, "tobias.arndt@trovela.example"));
  // The order already has a driver, so the new assignment has to be forced. It happens while the
  // first driver has the drawer open.
  await dispatch.assignInternalOrder({
    id: order?.id ?? "",
    assignment: { driverUserId: "user-driver-01" },
    forceReassign: true,
  });
  await drawer(page).getByText("This order is no longer yours").waitFor();
  // The texts are read without waiting, so the message has to be there first. With Close as the
  // only button, the driver can do nothing more to the order.
  await expect(drawer(page).getByRole("button").allInnerTexts()).resolves.toEqual(["Close"]);
});

it("lets a driver work his tour from its sheet, stop after stop", async () => {
  const { page, platform } = await openDashboard({
    signedInAs: "goran.petrovic@trovela.example",
    path: "/en/fleet/driver/assignments",
  });
  await page.getByRole("button", { name: "Open tour" }).click();
  await drawer(page).getByRole("heading", { name: "Stop 5 of 6" }).waitFor();
  await drawer(page).getByRole("button", { name: "Add proof and complete stop" }).click();
  await takePhoto(page, "Add pickup photos");

  // Nothing of it is kept elsewhere, so closing asks first.
  await page.keyboard.press("Escape");
  await drawer(page).getByRole("button", { name: "Close" }).click();
  // Going back must keep the photo, because the proof is sent below without taking another.
  await page.getByRole("alertdialog").getByRole("button", { name: "Back to the order" }).click();
  await drawer(page).getByRole("button", { name: "Add proof and complete stop" }).click();
  await drawer(page)
    .getByRole("button", { name: /^Submit proof/ })
    .click();
  // The tour's sheet goes on to the next stop by itself once the proof is in.
  await drawer(page).getByRole("heading", { name: "Stop 6 of 6" }).waitFor();
  await drawer(page).getByRole("button", { name: "Slide to confirm arrival" }).waitFor();

  // The report arrives, but nobody can find that out before the line is back. The next press reports nothing more.
  await drawer(page).getByRole("button", { name: "Help" }).click();
  await page.getByRole("menuitem", { name: "Stop not possible" }).click();
  const dialog = page.getByRole("dialog", { name: "Stop not possible" });
  await dialog.getByRole("radio", { name: "Address not found" }).click();
  const reports = "/orders.v1.TourService/DriverReportStopNotPossible";
  platform.faults.add({ path: reports, times: 1, drop: "after" });
  // The fault above lets the report through and loses its answer. This one makes the service
  // answer 503, so looking it up fails as well until mend is called.
  const mend = platform.faults.add({ path: "/orders.v1.TourService", status: 503 });
  await dialog.getByRole("button", { name: "Report as not possible" }).click();
  await dialog.getByText("The action could not be confirmed").waitFor();
  mend();
  // Reading works again, but another report would fail with 500. The dialog can therefore close
  // only if the page finds the report that has already arrived.
  platform.faults.add({ path: reports, status: 500 });
  await dialog.getByRole("button", { name: "Report as not possible" }).click();
  await dialog.waitFor({ state: "detached" });
});

it("shows a dispatcher what was recorded, saves the signed notes and waives what is missing", async () => {
  const { page, platform } = await openDashboard({ signedInAs: "tobias.arndt@trovela.example", language: "de-DE" });
  // Narrows the list to the fleet's internal orders that have a driver. A completed one and one
  // waiting at its pickup are taken from it below.
  const own = platform.store.orders
    .list("org-rheinland")
    .filter(({ origin, assignment }) => origin === OrderOrigin.FLEET_INTERNAL && assignment?.driverUserId);
  const delivered = own.find(({ status }) => status === OrderStatus.COMPLETED);
  await goTo(page, `/de/fleet/orders?orderId=${delivered?.id}`);
  const note = drawer(page).getByRole("button", { name: "Foto des unterschriebenen Lieferscheins 1" });
  await note.scrollIntoViewIfNeeded();
  await note.click();
  // The viewer opens above the order's drawer and both are dialogs, so the last one is meant.
  const viewer = page.getByRole("dialog").last();
  // Not awaited yet: the wait has to be in place before the press that starts the download.
  const download = page.waitForEvent("download");
  await viewer.getByRole("button", { name: "Unterschriebene Lieferscheine speichern" }).click();
  expect((await download).suggestedFilename()).toMatch(/\.pdf$/);
  await page.keyboard.press("Escape");

  // At the pickup the first proof is still missing, so there is something to waive.
  const waiting = own.find(({ trackingStage }) => trackingStage === OrderTrackingStage.AT_PICKUP);
  const id = waiting?.id ?? "";
  await goTo(page, `/de/fleet/orders?orderId=${id}`);
  await drawer(page).getByRole("button", { name: "Auf Nachweis verzichten: Nachweis bei Abholung" }).click();
  const dialog = page.getByRole("dialog").last();
  await dialog.getByRole("radio", { name: "Nachweis liegt auf Papier vor" }).click();
  await dialog.getByRole("button", { name: "Bestätigen" }).click();
  // Nothing on the page is waited for after the confirmation, so the store is asked until the
  // first checkpoint, the pickup, is waived.
  await expect
    .poll(() => platform.store.proofs.get(id)?.checkpoints[0]?.status)
    .toBe(ProofOfDeliveryCheckpointStatus.WAIVED);
});

/*
 * Enters orders in the ways the dashboard offers, by repeating an earlier one, choosing a fleet,
 * taking a dock slot or reading files, and follows each into the platform's store. The id of a
 * placed order is read from the page's address, which links the two sides. Faults added to the
 * platform lose answers, refuse calls or hold back an upload, to show that an order is neither
 * doubled nor loses its papers. Fixed pauses stand before some submit buttons, because a review
 * that has just opened ignores presses.
 */
import { timestampMs } from "@bufbuild/protobuf/wkt";
import { PDFDocument, StandardFonts } from "pdf-lib";
import type { Page } from "playwright-core";
import { expect, it } from "vitest";
import type { Platform } from "#platform";
import { FacilityBookingStatus } from "#sdk/gen/facilities/v1/facilities_pb";
import { OrderDocumentAttachmentKind } from "#sdk/gen/orders/v1/order_pb";
import { goTo, openDashboard } from "../support";

/**
 * Gives an empty string while the address names no order, so polling for anything else waits until
 * one is placed.
 */
const orderIdOf = (page: Page) => new URL(page.url()).searchParams.get("orderId") ?? "";

async function chooseFile(
  page: Page,
  press: () => Promise<void>,
  name: string,
  mimeType: string,
  content: Uint8Array | string,
) {
  // The wait is listed first and so begins before the press. That is why the press comes in as a
  // function: an action already under way could open the chooser unnoticed.
  const [chooser] = await Promise.all([page.waitForEvent("filechooser"), press()]);
  await chooser.setFiles({ name, mimeType, buffer: Buffer.from(content) });
}

/**
 * The order counts: the first address is the pickup and the second the drop-off, and the test with
 * half a document keeps the first alone.
 */
const ADDRESSES = ["Dillenburger Straße 71, 51105 Köln", "Bornheimer Straße 180, 53119 Bonn"];

async function transportOrder(lines = ADDRESSES): Promise<Uint8Array> {
  const pdf = await PDFDocument.create();
  const page = pdf.addPage();
  const font = await pdf.embedFont(StandardFonts.Helvetica);
  // PDF coordinates grow upwards, so each line sits 20 points below the one before: 700, 680, 660
  // and so on.
  for (const [index, line] of lines.entries()) page.drawText(line, { y: 700 - index * 20, size: 11, font });
  return pdf.save();
}

/**
 * The number of orders counted between this customer and this fleet. Staying at 1 shows that a
 * repeated attempt booked nothing more.
 */
const bookedRoutes = (platform: Platform) =>
  platform.store.fleetCustomerLinks.get("link-bergmann-rheinland")?.orderCount;

/** Takes an order that was delivered, and chooses the fleet for its route. */
async function bookAgainWithFleet(page: Page): Promise<void> {
  // The workspace's own first page has to stand before another one is asked for.
  await page.getByRole("link", { name: "Orders", exact: true }).click();
  // A fourth row means that the list has really loaded, not just its frame.
  await page.getByRole("row").nth(3).waitFor();
  await goTo(page, "/en/business/orders?status=completed");
  await page.getByRole("row").filter({ hasText: "Delivered" }).nth(2).click();
  await page.getByRole("link", { name: "Book this route again" }).click();
  await page.getByRole("button", { name: "Continue", exact: true }).click();
  await page.getByRole("button", { name: /^Choose driver/ }).click();
  await page.getByRole("button", { name: /^Rheinland Transporte GmbH/ }).click();
}

it("books with a fleet once, though the answer is lost and the platform is away for a while", async () => {
  const { page, platform } = await openDashboard({ signedInAs: "karsten.bergmann@trovela.example" });
  await bookAgainWithFleet(page);
  await page.getByText("Billed by Rheinland Transporte GmbH").waitFor();
  await page.waitForTimeout(400);
  // Two faults work together. The booking is carried out but its answer is dropped, and until the
  // outage is ended the order services answer 503, so the page cannot find out that its order
  // exists.
  platform.faults.add({ path: "/orders.v1.FleetBookingPageService/CreateDirected", times: 1, drop: "after" });
  const endOutage = platform.faults.add({ path: "/orders.v1", status: 503 });
  await page.getByRole("button", { name: "Book with Rheinland Transporte GmbH" }).click();
  await page.getByText("The booking could not be created").waitFor();
  // From here on calls get through again, while the form still believes that its booking failed.
  endOutage();

  // Whoever turns to another carrier then would have it driven twice.
  await page.getByRole("button", { name: /^Rheinland Transporte GmbH/ }).click();
  // Turns away from the fleet to the general offer, as a customer would after an error.
  await page.getByRole("button", { name: /^Favorites first/ }).click();
  await page.getByRole("button", { name: /^Place order for/ }).click();
  await page.getByText("An order from this form was already placed").waitFor();
  // The address leads to the order of the first attempt: its channel is "directed", although the
  // last button pressed was for another kind of order.
  expect(platform.store.orders.get(orderIdOf(page))).toMatchObject({ bookingChannel: "directed" });
  expect(bookedRoutes(platform)).toBe(1);
});

it("books an earlier order again, directly with a fleet, or with a time at the own dock", async () => {
  const { page, platform } = await openDashboard({ signedInAs: "karsten.bergmann@trovela.example" });
  await bookAgainWithFleet(page);
  const submit = page.getByRole("button", { name: "Book with Rheinland Transporte GmbH" });
  await page.getByText("Billed by Rheinland Transporte GmbH").waitFor();
  await page.waitForTimeout(400);
  await submit.click();
  // Also makes sure that the first booking is finished before the test goes on to the dock.
  await expect.poll(() => bookedRoutes(platform)).toBe(1);

  const [site, pool] = ["facility-bergmann-1", "facility-bergmann-1-docks"];
  const facility = platform.store.facilities.get(site);
  // One existing window serves as the pattern for all seven days; its other fields are carried
  // over.
  const [hours] = facility?.operatingWindows ?? [];
  // Stops with a clear message if the site or its hours are not there, and lets the code below use
  // both without further checks.
  if (!facility || !hours) throw new Error("The site is missing");
  // Open at any hour at which this test may run.
  facility.operatingWindows = [1, 2, 3, 4, 5, 6, 7].map((weekday) => ({
    ...hours,
    weekday,
    startMinute: 0,
    endMinute: 1440,
  }));
  // Minutes run from 0 to 1440, which is 24 × 60, so the dock is open around the clock. The site
  // is put back under the organization that owns it.
  platform.store.facilities.put(site, facility, "org-bergmann");
  await goTo(page, `/en/business?facilityId=${site}&capacityPoolId=${pool}&facilityDirection=pickup`);
  // The order that was just booked names the same place until the form stands there.
  await page.getByRole("button", { name: "Add stop" }).waitFor();
  // The form has to hold the dock's address before the page is left. Otherwise there might be no
  // unfinished booking for the question below.
  await page.getByText("Emdener Straße 9").waitFor();

  // What was begun is only replaced when the user says so.
  await goTo(page, "/en/business/orders?status=completed");
  await page.getByRole("row").filter({ hasText: "Delivered" }).nth(2).click();
  await page.getByRole("link", { name: "Book this route again" }).click();
  const question = page.getByRole("dialog", { name: "Replace your unfinished booking?" });
  await question.getByRole("button", { name: "Use this route" }).click();
  await page.getByRole("button", { name: "Continue", exact: true }).waitFor();

  await goTo(page, `/en/business?facilityId=${site}&capacityPoolId=${pool}&facilityDirection=pickup`);
  await page.getByRole("button", { name: "Continue", exact: true }).click();
  // The last slot on offer is taken, whatever time that is; the check at the end compares with the
  // stored booking, not with a fixed hour.
  await page.getByRole("region", { name: "Time slot" }).getByRole("button").last().click();
  await page.getByLabel("Cost centre").fill("4711");
  const placeOrder = page.getByRole("button", { name: /^Place order for/ });
  await placeOrder.waitFor();
  // A review that has just opened takes no press.
  await page.waitForTimeout(400);
  await placeOrder.click();
  await expect.poll(() => orderIdOf(page)).not.toBe("");
  const bookings = platform.store.facilityBookings.list(site).filter(({ orderId }) => orderId === orderIdOf(page));
  // Matching against a list also compares its length, so there has to be exactly one booking for
  // this order.
  expect(bookings).toMatchObject([{ status: FacilityBookingStatus.CONFIRMED, capacityPoolId: pool }]);
  // The slot at the dock is when the driver comes.
  const [slot] = bookings.flatMap(({ scheduledStart }) => scheduledStart ?? []);
  // The fallbacks keep the types simple without hiding a failure: a missing time parses to NaN and
  // a missing slot stays undefined, and the two are never equal.
  const { scheduledTime = "" } = platform.store.orders.get(orderIdOf(page)) ?? {};
  expect(Date.parse(scheduledTime)).toBe(slot && timestampMs(slot));
});

it("takes a fleet's order from files, with the papers for its driver", async () => {
  const { page, platform } = await openDashboard({ signedInAs: "tobias.arndt@trovela.example" });
  // The workspace's own first page has to stand before another one is asked for.
  await page.getByRole("link", { name: "Orders", exact: true }).click();
  await page.getByRole("row").nth(3).waitFor();
  await goTo(page, "/en/fleet/dispatch?panel=create-order");
  // Returns a function instead of clicking at once, because the file helper has to start listening
  // before the menu item is pressed.
  const importing = (item: string) => async () => {
    await page.getByRole("button", { name: "Import addresses" }).click();
    await page.getByRole("menuitem", { name: item }).click();
  };
  // The column is called "street" instead of "address", so the file is refused as a whole.
  await chooseFile(page, importing("Addresses from CSV"), "a.csv", "text/csv", "street\nRing 1\nRing 2");
  await page.getByText("The file could not be read. Use the CSV template.").waitFor();
  // Three rows for three cases. The first has no quotes, so its comma puts the town into the
  // second column, and it must be found all the same; the second exists nowhere; the third is
  // quoted and has an empty latitude.
  const list =
    'address,latitude\nDillenburger Straße 71, Köln\n"Nowhere 1, 99999 Atlantis",\n"Hauptstraße 100, Leverkusen",';
  await chooseFile(page, importing("Addresses from CSV"), "a.csv", "text/csv", list);
  await page.getByText("Dillenburger Straße 71, 51105 Cologne").waitFor();
  // The row that nobody can find is the one that is asked for.
  await page.getByText("Van, long").click();
  await page.getByRole("button", { name: "Review order" }).click();
  // Asks which row holds the focus after the review was refused. It has to be the second one,
  // known by its text or its number.
  await expect
    .poll(() => page.evaluate(() => document.activeElement?.closest("[data-stop-row]")?.textContent))
    .toMatch(/Atlantis|2/);
  // Counting starts at 0, so this removes the second row and leaves a pickup and a drop-off.
  await page
    .locator("[data-stop-row]")
    .nth(1)
    .getByRole("button", { name: /remove/i })
    .click();

  // Who gets the goods comes from the directory, and is found there the next time with this address.
  await page.getByRole("button", { name: "Drop-off contact" }).click();
  const contact = page.getByRole("dialog", { name: "Drop-off contact" });
  await contact.getByRole("combobox", { name: "Customer at this stop" }).fill("Brauhaus");
  await page.getByRole("option", { name: /^Brauhaus Siegenquell/ }).click();
  await contact.getByRole("button", { name: "Save to CRM" }).click();
  await page.getByText("Saved to CRM").waitFor();
  await contact.getByRole("button", { name: "Save", exact: true }).click();
  await contact.waitFor({ state: "hidden" });

  await page.getByRole("button", { name: "Add delivery note" }).click();
  const chooseNote = () => page.getByRole("button", { name: /^PDF, JPG or PNG/ }).click();
  // Goes past the file dialog's own filter, so the form itself has to turn the text file away.
  await chooseFile(page, chooseNote, "note.txt", "text/plain", "x");
  await page.getByText("Only PDF, JPG and PNG files can be attached.").waitFor();
  // The order waits for its papers, also when the form was closed meanwhile, and keeps what is entered until they are there.
  let arrive = () => {};
  // A promise runs its function at once, so "arrive" is already the real resolver when the upload
  // starts. The first call to the storage is held until it is called.
  platform.faults.add({ path: "/storage/", times: 1, until: new Promise<void>((resolve) => (arrive = resolve)) });
  await chooseFile(page, chooseNote, "note.pdf", "application/pdf", await transportOrder());
  await page.getByRole("button", { name: "Done", exact: true }).click();
  await page.getByRole("dialog", { name: "Delivery notes" }).waitFor({ state: "hidden" });
  await page.getByRole("button", { name: "Close", exact: true }).click();
  await page.getByRole("button", { name: "Create order" }).click();
  await page.getByText("Uploading…").waitFor();
  await page.getByRole("button", { name: /^Driver and price/ }).click();
  // Typed while the upload is still under way. The value has to survive the moment when the papers
  // arrive and the form updates.
  await page.getByLabel("Order reference").fill("REF-2");
  arrive();
  await page.getByRole("button", { name: "1 delivery note" }).waitFor();
  expect(await page.getByLabel("Order reference").inputValue()).toBe("REF-2");
  await page.getByRole("button", { name: "Review order" }).click();
  // The same pause as before other submit buttons: a press right after the review opens would be
  // lost.
  await page.waitForTimeout(500);
  await page.getByRole("button", { name: /^Create order/ }).click();
  await expect.poll(() => orderIdOf(page)).not.toBe("");
  expect(platform.store.orderAttachments.list(orderIdOf(page))).toMatchObject([
    { fileName: "note.pdf", kind: OrderDocumentAttachmentKind.DELIVERY_NOTE },
  ]);
  // Nobody set this by hand: attaching a delivery note is enough to ask for a signed one at the
  // drop-off.
  expect(platform.store.proofs.get(orderIdOf(page))?.policy?.dropoffSignedDeliveryNoteRequired).toBe(true);
  // With two waypoints, index 1 is the drop-off. It alone has a contact from the directory, so
  // nothing may be left over.
  const [recipient, ...others] = platform.store.orders.get(orderIdOf(page))?.crmContext?.stopContexts ?? [];
  expect(others).toEqual([]);
  expect(recipient).toMatchObject({ waypointIndex: 1, crmAccountDisplayName: "Brauhaus Siegenquell" });
  // The saved address has to belong to the chosen customer, or it would not be found with him the
  // next time.
  expect(platform.store.crmPlaces.get(recipient?.crmPlaceId ?? "")?.accountId).toBe(recipient?.crmAccountId);

  await goTo(page, "/en/fleet/dispatch?panel=create-order");
  // The address may still name an earlier order, so the poll below waits for a different id, not
  // just for one.
  const before = orderIdOf(page);
  const [pickup = "", dropoff = ""] = ADDRESSES;
  // The first line is a trap: place, date and time of the letter must not pass for the pickup. The
  // line that counts is German, day before month, and 8:30 on 9 March is winter time, one hour
  // ahead of UTC, hence 07:30 in the check.
  const timed = await transportOrder(["Köln, 02.01.2026, 17:00", pickup, "Abholung: 9.3.2099, 8:30 Uhr", dropoff]);
  await chooseFile(page, importing("Transport order from PDF"), "order.pdf", "application/pdf", timed);
  // Moves the platform's clock five seconds on, so that work timed by it falls due without the
  // test waiting.
  platform.clock.advance(5_000);
  await page.getByText("Order created from the PDF").waitFor();
  await expect.poll(() => orderIdOf(page)).not.toBe(before);
  const imported = platform.store.orders.get(orderIdOf(page));
  expect(imported?.dropoff?.address).toContain("Bornheimer Straße 180");
  expect(imported?.scheduledTime).toBe("2099-03-09T07:30:00.000Z");
  expect(platform.store.orderAttachments.list(orderIdOf(page))).toMatchObject([{ fileName: "order.pdf" }]);

  // With one address alone somebody has to look at it.
  await goTo(page, "/en/fleet/dispatch?panel=create-order");
  const half = await transportOrder(ADDRESSES.slice(0, 1));
  await chooseFile(page, importing("Transport order from PDF"), "half.pdf", "application/pdf", half);
  platform.clock.advance(5_000);
  // The single address counts as the pickup, so the drop-off and the time are what is missing, and
  // no order is made from the file.
  await page.getByText("Missing: Dropoff address, Schedule").waitFor();
  const entry = page.getByRole("button", { name: /^half\.pdf.*Review/ });
  await entry.waitFor();
  await page.getByRole("button", { name: "Dismiss", exact: true }).click();
  await entry.waitFor({ state: "hidden" });
});

/*
 * Follows one truck through a loading site, from the dialog that creates the site to the exported
 * report. Two separate browser contexts take part: the business works on its operations page, the
 * driver on the page behind the arrival link. The booking itself is written straight into the
 * platform's store, and from there the steps build on each other, as each lane takes over the
 * booking the previous one released. What one side does is seen by the other after a refresh or
 * reload.
 */
import { readFile } from "node:fs/promises";
import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { Code } from "@connectrpc/connect";
import { expect, it } from "vitest";
import { rpcFault } from "#platform";
import { FacilityBookingSchema, FacilityBookingStatus } from "#sdk/gen/facilities/v1/facilities_pb";
import { choose, expectFocus, openInBrowser } from "../support";

it("sets up a loading site and brings a truck from its request to its departure", async () => {
  const { page, platform, browser } = await openInBrowser({
    signedInAs: "karsten.bergmann@trovela.example",
    path: "/en/business/operations",
  });
  const { store } = platform;
  // Reads the store anew on each call, so the same helper shows that there is no site, then one,
  // and never a second.
  const sites = () => store.facilities.list("org-bergmann").filter(({ label }) => label === "Halle Süd");

  await page.getByRole("button", { name: "Add site" }).click();
  const dialog = page.getByRole("dialog", { name: "Add site" });
  await dialog.getByRole("textbox", { name: "Name of the site" }).fill("Halle Süd");
  await dialog.getByRole("combobox", { name: "Address" }).fill("Lindenallee 12, Köln");
  await page
    .getByRole("option", { name: /Lindenallee 12/ })
    .first()
    .click();
  await dialog.getByRole("button", { name: "Continue" }).click();
  // Zero lies below the allowed range of 1 to 1000. The form has to say so and send nothing, hence
  // the empty list of sites after it.
  await dialog.getByRole("textbox", { name: "Concurrent vehicles" }).fill("0");
  await dialog.getByRole("button", { name: "Add dock" }).click();
  await dialog.getByRole("textbox", { name: "Name of the dock 1" }).fill("Tor Süd");
  await dialog.getByRole("button", { name: "Create site" }).click();
  await dialog.getByText("1 to 1000").waitFor();
  expect(sites()).toEqual([]);

  // The site is made, its docks are not; the next attempt goes on there.
  platform.faults.add(rpcFault("/facilities.v1.FacilityService/UpsertCapacityPool", Code.Unavailable));
  await dialog.getByRole("textbox", { name: "Concurrent vehicles" }).fill("2");
  await dialog.getByRole("button", { name: "Create site" }).click();
  // Wait until the site is stored before the form is changed again; otherwise the second attempt
  // could start while the first is still under way.
  await expect.poll(() => sites().length).toBe(1);
  // Changed from 2 to 3 between the attempts: the pool must end up with 3, which shows that the
  // retry takes what the form says now.
  await dialog.getByRole("textbox", { name: "Concurrent vehicles" }).fill("3");
  await dialog.getByRole("button", { name: "Create site" }).click();
  await page.getByText("Site created").waitFor();
  const [site, another] = sites();
  const pool = site?.capacityPools[0];
  // The second attempt must use the site of the first and not create another with the same name.
  expect(another).toBeUndefined();
  expect(pool).toMatchObject({ concurrentCapacity: 3, resources: [{ name: "Tor Süd" }] });

  const now = platform.clock.now();
  const facilityId = site?.id ?? "";
  const booking = create(FacilityBookingSchema, {
    id: "booking-test",
    version: 1n,
    facilityId,
    capacityPoolId: pool?.id,
    status: FacilityBookingStatus.REQUESTED,
    scheduledStart: timestampFromDate(now),
    scheduledEnd: timestampFromDate(new Date(now.getTime() + 30 * 60_000)),
    orderId: store.orders.list("org-bergmann")[0]?.id,
  });
  // Stored before the site is chosen, so the booking is already there when the page reads that
  // site's lanes.
  store.facilityBookings.put(booking.id, booking, facilityId);
  await choose(page.getByRole("combobox", { name: "Site" }), "Halle Süd");

  // Names match as substrings unless exact is set, so a region whose name merely contains that of
  // a lane would be found too.
  const lane = (name: string) => page.getByRole("region", { name, exact: true });
  await lane("Requested").getByRole("button", { name: "Confirm" }).press("Enter");
  const planned = lane("Planned").getByRole("listitem");
  await choose(planned.getByRole("combobox", { name: /^Dock/ }), "Tor Süd");
  await planned.getByRole("button", { name: "Link" }).click();
  const link = await page.getByRole("textbox", { name: "Arrival link" }).inputValue();
  await page.keyboard.press("Escape");

  // The driver has nothing but the link.
  const gate = await (await browser.newContext()).newPage();
  // A new context shares no cookies or storage with the first, so the business's session cannot
  // help here.
  await gate.goto(link);
  await gate.getByText("Tor Süd").waitFor();
  await gate.getByRole("link", { name: "DE" }).click();
  await gate.getByRole("textbox", { name: "Kennzeichen (optional)" }).fill("K-AB 123");
  await gate.getByRole("button", { name: "Ich bin da" }).click();
  await gate.getByText(/^Eingecheckt um/).waitFor();
  // After the check-in the address has no query string left, so nothing from one can be read or
  // copied there.
  expect(new URL(gate.url()).search).toBe("");

  await page.getByRole("button", { name: "Refresh" }).click();
  await lane("Arrived").getByText("K-AB 123").waitFor();
  await lane("Arrived").getByRole("button", { name: "Start service" }).press("Enter");
  // The truck has gone to the next lane, and takes the keyboard along.
  await expectFocus(lane("In service").getByRole("button").first());
  await lane("In service").getByRole("button", { name: "Complete" }).press("Enter");
  await lane("Done").getByRole("button", { name: /^Done/ }).press("Enter");
  await lane("Done").getByText("Completed").waitFor();

  await page.getByRole("tab", { name: "On-time performance" }).click();
  await page.getByRole("img", { name: "1 on time, 0 late, 0 no-shows" }).waitFor();
  // The wait begins before the click and is awaited later; a download that starts at once would
  // otherwise be missed.
  const download = page.waitForEvent("download");
  await page.getByRole("button", { name: "Export CSV" }).click();
  expect(await readFile(await (await download).path(), "utf8")).toContain(";Tor Süd;K-AB 123;");

  // The address has no query by now, so the page must find its booking again without one, and show
  // the state the business has set since.
  await gate.reload();
  await gate.getByText(/^Abgeschlossen um/).waitFor();
});

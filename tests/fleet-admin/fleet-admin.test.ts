/*
 * Tests what happens when the fleet's data changes behind an open page, or when an answer gets
 * lost. One person works in the browser while a colleague writes through the API, so the page
 * holds an outdated version when it saves. Expected is that both changes survive, or that the page
 * says so and a second save succeeds. The first test goes through settings, notifications, prices
 * and rules in turn; the second does the same for invitations whose outcome the page must find out
 * by itself.
 */
import { Code, createClient } from "@connectrpc/connect";
import type { Page } from "playwright-core";
import { expect, it } from "vitest";
import { type Platform, restFor, rpcFault, transportFor } from "#platform";
import {
  ShipmentNotificationService,
  ShipmentNotificationSubjectKind,
} from "#sdk/gen/communications/v1/shipment_notifications_pb";
import { FleetPricingService } from "#sdk/gen/pricing/v1/pricing_pb";
import { FleetVehicleService } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { expectFocus, goTo, openDashboard, press } from "../support";

const manager = "renate.fuchs@trovela.example";
const colleague = "sabine.kessler@trovela.example";
const fleet = "org-rheinland";

const openSection = (page: Page, section: string) => goTo(page, `/en/fleet/fleet?tab=${section}`);
const settingsOf = ({ store }: Platform) => store.fleetSettings.get(fleet);
/**
 * Tariffs are stored under the fleet and the vehicle type together, here org-rheinland/box-van.
 */
const tariffOf = ({ store }: Platform) => store.fleetTariffs.get(`${fleet}/box-van`);

it("keeps what two people change at the same time: settings, prices and rules", async () => {
  const { page, platform } = await openDashboard({ signedInAs: manager });
  const transport = await transportFor(platform, colleague);

  await openSection(page, "operations-internal-orders");
  await page.getByRole("switch", { name: "Drivers accept orders themselves" }).press("Space");
  await page.getByText("1 change not saved yet").waitFor();
  const vehicles = createClient(FleetVehicleService, transport);
  // The colleague changes another field while the page still holds its unsaved one. The check
  // after saving wants both: the switch from the page and the 15 minutes from here.
  await vehicles.updateFleetSettings({ organizationId: fleet, timeSlotMinutes: 15 });
  // A look elsewhere costs nothing, and neither does a failure.
  await openSection(page, "company-blocks");
  await page.getByRole("heading", { name: "Blocks" }).waitFor();
  await openSection(page, "operations-internal-orders");
  // Only the first save fails; the second press sends the same change again, which has to be still
  // in the form.
  platform.faults.add({ ...rpcFault("/vehicles.v1.FleetVehicleService/UpdateFleetSettings", Code.Internal), times: 1 });
  const save = page.getByRole("button", { name: "Save", exact: true });
  await save.press("Enter");
  await page.getByText("Your changes are still here").waitFor();
  await save.press("Enter");
  await page.getByText("Everything is saved").waitFor();
  expect(settingsOf(platform)).toMatchObject({ allowDriverSelf: true, timeSlotMinutes: 15 });

  await goTo(page, "/en/fleet/settings?section=notifications");
  const pickups = page.getByRole("checkbox", { name: "Pickups" });
  // The page must have read the profile before the colleague changes it, or its version would not
  // be outdated.
  await pickups.waitFor();
  const notices = createClient(ShipmentNotificationService, transport);
  const noticesOf = { subject: { kind: ShipmentNotificationSubjectKind.ORGANIZATION } };
  const { profile, version: expectedVersion } = await notices.getShipmentNotificationProfile(noticesOf);
  profile?.ccEmails.push("lager@rheinland.example");
  // The version just read goes along, so this write is accepted and the one the page knows is no
  // longer the latest.
  await notices.updateShipmentNotificationProfile({ ...noticesOf, profile, expectedVersion });
  await pickups.press("Space");
  await page.getByText("Setting updated").waitFor();
  const { profile: stored } = await notices.getShipmentNotificationProfile(noticesOf);
  // The colleague's address must still be there along with the page's change to the stop kinds, of
  // which two remain.
  expect(stored).toMatchObject({ ccEmails: profile?.ccEmails, arrivalNotice: { stopKinds: { length: 2 } } });

  await openSection(page, "services");
  await page.getByRole("row", { name: /^Box van/ }).press("Enter");
  const drawer = page.locator("[role=dialog][aria-modal=true]");
  await drawer.getByLabel("Price per km (€)").fill("1,8x");
  await drawer.getByRole("button", { name: "Save rate card" }).press("Enter");
  await drawer.getByText("Check this price.").waitFor();
  await drawer.getByLabel("Price per km (€)").fill("1,80");
  // The colleague names the version that is active now and gets through. The drawer still holds
  // the older one, so its next save meets the conflict.
  const tariff = {
    vehicleTypeId: "box-van",
    pricingSource: "platform",
    expectedActiveVersion: tariffOf(platform)?.version,
  };
  await createClient(FleetPricingService, transport).upsertFleetTariff(tariff);
  await drawer.getByRole("button", { name: "Save rate card" }).press("Enter");
  await page.getByText("Somebody else has changed this rate card meanwhile.").waitFor();
  // The page may need a moment to take in the newer version, so each round presses Save again and
  // then reads the store. A price of 1,80 € is stored as 180 cents, in a bigint.
  await expect
    .poll(async () => {
      await drawer.getByRole("button", { name: "Save rate card" }).press("Enter");
      return tariffOf(platform)?.tiers[0]?.pricePerKmCents;
    })
    .toBe(180n);
  await page.keyboard.press("Escape");

  await openSection(page, "company-blocks");
  await page.getByRole("button", { name: "Block driver or subcontractor" }).press("Enter");
  const dialog = page.locator("[role=dialog][aria-modal=true]");
  await dialog.getByRole("combobox", { name: "Driver" }).fill("Marek");
  await page.getByRole("option", { name: /Marek Nowak/ }).waitFor();
  await page.keyboard.press("Enter");
  await dialog.getByRole("button", { name: "Save" }).press("Enter");
  await dialog.getByText("Complete the marked fields.").waitFor();
  // Typed without a click: the failed save must have moved the focus to the missing reason.
  await page.keyboard.type("Licence expired");
  // However somebody leaves, he is asked, and "Keep editing" keeps what was typed.
  const question = page.getByRole("alertdialog", { name: "Discard changes?" });
  const address = page.url();
  const back = () => page.evaluate(() => history.back());
  // Goes back a second time while the question is already open. The address does change then, and
  // "Keep editing" has to bring it back.
  const backAgain = async () => {
    await back();
    await question.waitFor();
    await back();
    await expect.poll(() => page.url()).not.toBe(address);
  };
  // Three ways out, one after the other on the same dialog, so each also proves that the one
  // before left it intact.
  for (const leave of [() => page.keyboard.press("Escape"), back, backAgain]) {
    await leave();
    await question.waitFor();
    // The focus must rest on the harmless answer, as the Enter that follows takes whichever button
    // has it.
    await expectFocus(question.getByRole("button", { name: "Keep editing" }));
    await page.keyboard.press("Enter");
    await question.waitFor({ state: "hidden" });
    await expect.poll(() => page.url()).toBe(address);
  }
  const rest = await restFor(platform, colleague);
  const { rules, version } = (await rest("GET", "/api/fleet/company-rules")).body;
  // A copy of an existing window with another site, so the colleague's entry is valid and can be
  // told apart later.
  const window = { ...rules.loadingWindows[0], site: "Gate 9" };
  const changed = { ...rules, loadingWindows: [...rules.loadingWindows, window] };
  await rest("PUT", "/api/fleet/company-rules", { rules: changed, expectedVersion: version });
  // Enter goes to whatever has the focus, which has to be back in the dialog's form for this to
  // save.
  await page.keyboard.press("Enter");
  await dialog.getByText("Somebody else has saved changes meanwhile.").waitFor();
  await dialog.getByRole("button", { name: "Save" }).press("Enter");
  await page.getByRole("button", { name: /Marek Nowak.*Licence expired/ }).waitFor();
  const kept = (await rest("GET", "/api/fleet/company-rules")).body.rules;
  expect(kept.loadingWindows).toContainEqual(window);
  // A list must match in length too, so the driver is blocked once, although Save was pressed
  // again after the conflict.
  expect(kept.blockedDrivers).toMatchObject([{ reason: "Licence expired" }]);
});

it("says how an invitation fared whose answer got lost, and stays in the list", async () => {
  const { page, platform } = await openDashboard({ signedInAs: colleague });
  await openSection(page, "team");
  await press(page, "2 invitations pending");
  for (const [path, button, told] of [
    ["/auth/api/organization/invite-member", "Resend", "Invitation resent."],
    ["/api/fleet/phone-membership-invites/invite-phone-rheinland/cancel", "Cancel", "Invitation cancelled."],
  ] as const) {
    // The platform does the work and the answer is dropped, so the page sees a failure and still
    // has to report the success.
    platform.faults.add({ path, times: 1, drop: "after" });
    await page
      .getByRole("row", { name: path.includes("phone") ? /^\+49/ : /^lea/ })
      .getByRole("button", { name: button })
      .press("Enter");
    await page.getByText(told).waitFor();
  }
  const cancel = page.getByRole("row", { name: /^lea/ }).getByRole("button", { name: "Cancel" });
  // The cancelled row is gone, and the focus moves to the same button of the remaining invitation
  // instead of getting lost.
  await expectFocus(cancel);
  // A press that follows at once would still mean the invitation that stood there before.
  await page.waitForTimeout(1_200);

  // Whoever has just accepted stays a member.
  const invitation = platform.accounts.invitation.find(({ email }) => email === "lea.winter@trovela.example");
  // Changes the platform's own record without telling the page, which goes on offering Cancel.
  // Were no invitation found, the last check would fail.
  Object.assign(invitation ?? {}, { status: "accepted" });
  await cancel.press("Enter");
  await page.getByText("Invitation could not be cancelled.").waitFor();
  expect(invitation?.status).toBe("accepted");
});

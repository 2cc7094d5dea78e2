/*
 * Follows people into, within and out of a fleet or company: join requests, invitations, removal
 * and a change of role. The tests work through the page and reach into the platform where needed,
 * to add faults, edit memberships, publish events or read sent mail. Each opens its own dashboard,
 * so counts such as the 18 drivers start afresh.
 */
import { expect, it } from "vitest";
import { buildFleetToursDriverTopic } from "#sdk/gateway";
import { expectFocus, goTo, listRows, openDashboard, signIn } from "../support";

const manager = "renate.fuchs@trovela.example";

it("brings drivers into the fleet: by link, e-mail and phone", async () => {
  const { page, platform } = await openDashboard({ signedInAs: manager });
  // The refusal stays until mend() is called, so the reload below is sure to meet it.
  const mend = platform.faults.add({ path: "/api/fleet/drivers", status: 403 });
  await goTo(page, "/en/fleet/fleet?tab=drivers");
  // The page before may have read the drivers already.
  await page.reload();
  await page.getByText("We couldn't load drivers. Please try again.").waitFor();
  mend();
  // The page may have asked again by itself.
  const again = page.getByRole("button", { name: "Try again" });
  // If the page has already recovered, the button is gone and the click times out after three
  // seconds. The catch accepts just that case: a button that is still there but could not be
  // clicked fails the test.
  await again.click({ timeout: 3_000 }).catch(() => expect(again.count()).resolves.toBe(0));
  const rows = listRows(page);
  await expect.poll(() => rows.count()).toBe(18);

  // Somebody came through the link; the list hears of him by itself.
  await page.getByText("Emre Yildiz wants to join").waitFor();
  // One confirmation request is disturbed. The click must still end in the success message and in
  // one more row, 18 becoming 19.
  platform.faults.add({ path: "/api/membership/access-requests/", method: "POST", times: 1, drop: "after" });
  await page.getByRole("button", { name: "Confirm" }).press("Enter");
  await page.getByText("Emre Yildiz is now in your fleet.").waitFor();
  await expectFocus(page.getByRole("button", { name: "1 invitation pending" }));
  await expect.poll(() => rows.count()).toBe(19);

  await page.getByRole("searchbox").fill("emre yil");
  // The press below needs exactly one match, since Playwright refuses to act on a locator that
  // finds several elements.
  await expect.poll(() => rows.count()).toBe(1);
  await rows.press("Enter");
  await page.locator("[aria-modal=true]").getByText("Never seen online").waitFor();
  await page.getByRole("button", { name: "Message", exact: true }).click();
  await page.waitForURL(/\/fleet\/inbox\?conversationId=/);
  await expectFocus(page.getByRole("textbox", { name: "Message" }));
  await goTo(page, "/en/fleet/fleet?tab=drivers");

  await page.getByRole("button", { name: "Invite driver" }).click();
  const dialog = page.locator("[aria-modal=true]");
  // One text holds two people, an e-mail address and a phone number parted by a semicolon, hence
  // "Send 2 invitations" below.
  await dialog.getByRole("textbox").fill("jana.hoffmann@trovela.example; 0151 55501234");
  await page.keyboard.press("Enter");
  // Only the phone route fails, and only once. So the e-mail goes out, the number stays in the
  // form, and the second attempt gets through.
  platform.faults.add({ path: "/api/fleet/phone-membership-invites", method: "POST", times: 1, status: 503 });
  await dialog.getByRole("button", { name: "Send 2 invitations" }).click();
  await page.getByText("1 sent; 1 could not be sent and remain in the form.").waitFor();
  await dialog.getByRole("button", { name: "Send invitation" }).click();
  await dialog.waitFor({ state: "detached" });
  // The one invitation that was pending before and the two just sent make three.
  await page.getByRole("button", { name: "3 invitations pending" }).click();
  await dialog.getByRole("row", { name: /jana\.hoffmann/ }).waitFor();
});

it("lets an invited person in, who signs in on the way", async () => {
  const { application, page } = await openDashboard({ path: "/en/accept-invitation/invitation-jana-bergmann" });
  await page.getByRole("heading", { name: "Sign in to continue" }).waitFor();
  await signIn(application, page, "jana.hoffmann@trovela.example");
  await page.getByText("You're now a member of Bergmann Küchen GmbH.").waitFor();
  await page.getByRole("button", { name: "Go to workspace" }).press("Enter");
  await page.waitForURL(/\/en\/business/);
});

it("leads a driver out whom the fleet has removed", async () => {
  const { page, platform } = await openDashboard({
    signedInAs: "anton.weber@trovela.example",
    path: "/en/fleet/driver/assignments",
  });
  await listRows(page).first().waitFor();
  const { member } = platform.accounts;
  const place = member.findIndex(({ userId }) => userId === "user-driver-01");
  member.splice(place, 1);
  // The event carries an empty payload, so the membership has to be gone from the store before it
  // is published.
  platform.events.publish(buildFleetToursDriverTopic("org-rheinland", "user-driver-01"), {});
  await page.waitForURL(/\/account-select/);
  // He has no other workspace.
  await page.getByText("Create fleet workspace").waitFor();
});

it("changes a member's role and reminds another of his setup", async () => {
  const { page, platform } = await openDashboard({
    signedInAs: manager,
    language: "de-DE",
    path: "/de/fleet/fleet?tab=team",
  });
  const row = page.getByRole("row", { name: /Anton Weber/ });
  await row.getByRole("button", { name: /Rolle ändern/ }).press("Enter");
  // A locator looks its element up anew at each use, so this one serves the role dialog and later
  // the reminder dialog.
  const dialog = page.locator("[aria-modal=true]");
  await dialog.getByRole("combobox").press("Enter");
  // A manager makes nobody more than a manager.
  expect(await page.getByRole("option").allTextContents()).toEqual(["Flottenmanager", "Disponent", "Fahrer"]);
  await page.getByRole("option", { name: "Disponent" }).press("Enter");
  await dialog.getByRole("button", { name: "Rolle speichern" }).press("Enter");
  // The row has to show both roles, although only "Disponent" was picked in the dialog.
  await row.getByText("Disponent, Fahrer").waitFor();

  await page
    .getByRole("row", { name: /Tanja Seidel/ })
    .getByRole("button", { name: /Einrichtung/ })
    .press("Enter");
  await dialog.getByText("Hallo Tanja Seidel").waitFor();
  await dialog.getByRole("button", { name: "Erinnerung senden" }).press("Enter");
  await dialog.getByText("Erinnerung").first().waitFor();
  // Polled because the mail may arrive after the dialog has changed; while the outbox is empty,
  // the value is simply undefined.
  await expect.poll(() => platform.outbox.at(-1)?.to).toBe("tanja.seidel@trovela.example");
});

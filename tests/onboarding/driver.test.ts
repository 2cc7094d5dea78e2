/*
 * Follows a driver's application from the first form to the fleet's offer and into the new
 * workspace. The driver acts through the page, while the fleet's owner answers through the
 * platform's REST interface, so one window is enough for both sides. The steps depend on each
 * other: the application must be visible before the owner can find it, and accepted before an
 * offer can be shown.
 */
import { expect, it } from "vitest";
import { restFor } from "#platform";
import { expectFocus, expectPath, goTo, sharedDashboard } from "../support";

const APPLICATION = "/api/driver-onboarding";

// Has signed up, and has no workspace yet.
const dashboard = sharedDashboard({ signedInAs: "nora.lindner@trovela.example" });

it("brings somebody without a workspace to a fleet", async () => {
  const { page, platform } = dashboard();
  const button = (name: string) => page.getByRole("button", { name, exact: true });
  await goTo(page, "/en/onboarding/driver");
  await button("Continue").click();
  await page.getByText("Select at least one licence class.").waitFor();
  // Several fields are missing, and the focus goes to the date of birth. The digits typed next
  // rely on that, as nothing is clicked before them.
  await expect.poll(() => page.evaluate(() => document.activeElement?.id)).toBe("driver-identity-date-of-birth");

  await page.keyboard.type("06051990");
  await page.getByRole("combobox", { name: "Street and number" }).fill("Lindenallee 12");
  await page.getByLabel("Postcode").fill("50667");
  await page.getByLabel("City").fill("Köln");
  await button("B").click();
  await page.getByLabel("Licence since (year)").fill("2010");
  // The platform refuses the first attempt. The second sends the same form without filling
  // anything in again, which shows that the entries were kept.
  const mend = platform.faults.add({ path: APPLICATION, status: 503 });
  await button("Continue").click();
  await page.getByText("Unable to update identity information.").waitFor();
  mend();
  await button("Continue").click();
  await page.getByRole("heading", { name: "Find your next job" }).waitFor();
  // One press of Tab must reach the first control of the new step. This fails if the focus stayed
  // behind on the old one.
  await page.keyboard.press("Tab");
  await expectFocus(button("View example full screen"));

  // Whoever leaves in the middle comes back to the same step, by any way into the new workspace.
  await goTo(page, "/en/driver");
  await expectPath(page, "/en/onboarding/driver");
  await button("Go to training slide 7").click();
  await button("Skip for now").click();
  await page.getByRole("radio", { name: "Join a Fleet" }).click();
  await button("Continue with fleet").click();
  await page.getByText("Choose at least one option.").waitFor();
  await button("Part-time").click();
  await button("Continue with fleet").click();
  await page.getByRole("heading", { name: "Your application is visible" }).waitFor();

  const sabine = await restFor(platform, "sabine.kessler@trovela.example");
  const requests = "/api/fleet/drivers/join-requests";
  const { joinRequests } = (await sabine("GET", requests)).body;
  // The platform may hold requests of other drivers too, so hers is picked by name to get the id
  // for the address below.
  const { id } = joinRequests.find(({ driver }: { driver: { name: string } }) => driver.name === "Nora Lindner");
  const offer = { employmentType: "part_time", compensation: "18 €", vehicleProvided: true, message: null };
  await sabine("PATCH", `${requests}/${id}/accept`, offer);
  // The acceptance happened outside the page, which is asked to fetch the new status before the
  // offer is awaited.
  await button("Refresh status").click();
  await page.getByRole("heading", { name: "Rheinland Transporte GmbH wants to work with you" }).waitFor();
  await page.getByLabel("Write to the fleet").fill("When can I start?");
  await button("Send message").click();
  await page.getByText("Message sent to the fleet.").waitFor();
  await button("Accept offer").click();
  await expectPath(page, "/en/fleet/driver/assignments");
});

/*
 * Takes one newcomer through registering a company, looking at her profile and adding a personal
 * account. The tests share a dashboard and run in order, each going on with the account as the
 * previous one left it. Mistakes in the form, a map out of reach and a refusing platform are tried
 * on the way, and the form must keep what was typed.
 */
import { expect, it } from "vitest";
import { expectPath, goTo, sharedDashboard } from "../support";

// Has signed up, and has no workspace yet.
const dashboard = sharedDashboard({ signedInAs: "nora.lindner@trovela.example" });

it("lets a company register, and leads it into its workspace", async () => {
  const { page, platform } = dashboard();
  await goTo(page, "/en/onboarding/business");
  const create = page.getByRole("button", { name: "Create workspace" });
  await create.waitFor();
  await create.press("Enter");
  await page.getByText("Please enter your organization name.").waitFor();

  await page.getByLabel("Company name").fill("Lindner Keramik");
  // A street without a number is left in on purpose, so that the next submission fails on that
  // alone.
  await page.getByRole("combobox", { name: "Street and number" }).fill("Hauptstraße");
  await page.getByLabel("Postcode").fill("50674");
  await page.getByLabel("City").fill("Köln");
  await create.press("Enter");
  await page.getByText("The house number is missing.").waitFor();

  await page.getByRole("button", { name: "Add a different billing address" }).press("Enter");
  const dialog = page.getByRole("dialog");
  // The dialog starts with the address from the form. Only the city is emptied and then changed,
  // which is why the line below reads "Hauptstraße, 50674 Bonn, DE".
  await dialog.getByLabel("City").fill("");
  await dialog.getByLabel("City").press("Enter");
  await dialog.getByText("Fill in every field of the billing address.").waitFor();
  await dialog.getByLabel("City").fill("Bonn");
  await dialog.getByLabel("City").press("Enter");
  await page.getByText("Billing address: Hauptstraße, 50674 Bonn, DE").waitFor();

  // A map that is out of reach keeps nobody from registering; a refusal of the platform is told.
  platform.faults.add({ path: "/api/maps/geocode", status: 503 });
  await page.getByRole("combobox", { name: "Street and number" }).fill("Hauptstraße 12");
  // `add` returns a function that takes back this one fault. The map's fault stays in force, so
  // the registration that succeeds below does so without geocoding.
  const mend = platform.faults.add({
    path: "/auth/api/organization/create",
    status: 422,
    body: { message: "No more companies today" },
  });
  await create.press("Enter");
  await page.getByText("No more companies today").waitFor();
  // The refusal must not empty the form, since the next attempt sends it again as it stands.
  expect(await page.getByLabel("Company name").inputValue()).toBe("Lindner Keramik");
  mend();
  await create.press("Enter");
  await expectPath(page, "/en/business");
  await page.locator("header").getByText("Lindner Keramik").waitFor();

  // Who has a company already gets to it.
  await goTo(page, "/en/onboarding/business");
  await page.getByLabel("Company name").fill("Lindner");
  await page.getByRole("combobox", { name: "Street and number" }).fill("Hauptstraße 12");
  await page.getByLabel("Postcode").fill("50674");
  await page.getByLabel("City").fill("Köln");
  await create.press("Enter");
  await expectPath(page, "/en/business");
});

it("shows her profile outside workspaces", async () => {
  const { page } = dashboard();
  await goTo(page, "/en/account-profile");
  await page.getByRole("heading", { name: "Profile & settings" }).waitFor();
  // The heading can be there before the account's data, so the value is polled.
  await expect.poll(() => page.getByLabel("First name").inputValue()).toBe("Nora");
});

it("lets her book for herself too", async () => {
  const { page, platform } = dashboard();
  // The map's fault from the first test is still set on the shared platform and would otherwise
  // reach into this one.
  platform.faults.clear();
  await goTo(page, "/de/onboarding/business");
  await page.getByRole("button", { name: "Workspace anlegen" }).waitFor();
  // The personal form is opened after the business one and brings her name along from the account,
  // so only the address is left to fill in.
  await goTo(page, "/de/onboarding/personal");
  await expect.poll(() => page.getByLabel("Vor- und Nachname").inputValue()).toBe("Nora Lindner");
  await page.getByRole("combobox", { name: "Straße und Hausnummer" }).fill("Hauptstraße 12");
  await page.getByLabel("Postleitzahl").fill("50674");
  await page.getByLabel("Ort").fill("Köln");
  await page.getByRole("button", { name: "Account erstellen" }).press("Enter");
  await expectPath(page, "/de");
  await page.locator("header").getByText("Nora Lindner").waitFor();
});

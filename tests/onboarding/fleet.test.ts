/*
 * Covers how a transport company is set up: the registration with its guided steps, and the later
 * completion of its details from the commercial register. Each test opens its own dashboard, for a
 * newcomer and for the owner of an existing company. Failures are placed at the points where
 * something is saved, and each time the same button must work at the next press without anything
 * being entered again.
 */
import type { Page } from "playwright-core";
import { expect, it } from "vitest";
import { goTo, openDashboard, press } from "../support";

const heading = (page: Page, name: string) => page.getByRole("heading", { name, exact: true });

/**
 * Two rows go in, but the second has the type "Spezial" and neither make nor model. The import
 * offers to add one vehicle, not two.
 */
const vehicles = {
  name: "fuhrpark.csv",
  mimeType: "text/csv",
  buffer: Buffer.from(
    "Kennzeichen;Fahrzeugtyp;Marke;Modell\nK-LT 101;Kofferfahrzeug;Halvar;Cargo L2\nK-LT 102;Spezial;;\n",
  ),
};

it("leads a transport company from its registration into its workspace", async () => {
  // Has signed up, and has no workspace yet.
  const { page, platform } = await openDashboard({
    signedInAs: "nora.lindner@trovela.example",
    language: "de-DE",
    path: "/de/onboarding/fleet",
  });
  await page.getByRole("radio", { name: "1 Fahrer" }).click();
  await page.getByRole("radio", { name: "Ja, ich fahre selbst" }).click();
  // A single driver who drives himself is pointed to another kind of workspace. The hint doesn't
  // block the form: a larger fleet is chosen next and the registration goes on.
  await page.getByText("Ein Fahrer-Workspace passt besser zu dir").waitFor();
  await page.getByRole("radio", { name: "6–15 Fahrer" }).click();
  await press(page, "Weiter");

  await press(page, "Weiter");
  await page.getByText("Gib den Firmennamen ein.").waitFor();
  // What is typed next lands in the field that is missing.
  await expect.poll(() => page.evaluate(() => document.activeElement?.id)).toBe("fleet-company-name");
  await page.getByLabel("Name des Unternehmens").fill("Lindner Transporte GmbH");
  await page.getByRole("combobox", { name: "Adresse des Unternehmens" }).fill("Lindenallee 12, Köln");
  // The suggestion supplies what the typed text lacks. Postcode and country appear only after it
  // is chosen.
  await page.getByRole("option", { name: "Lindenallee 12" }).first().click();
  await page.getByText("50968 Köln, Deutschland").waitFor();
  await press(page, "Weiter");

  // A platform that fails takes nothing away.
  await page.getByRole("checkbox", { name: /^Aufträge von Trovela/ }).click();
  await page.getByRole("checkbox", { name: /^Disposition für eigene Aufträge/ }).click();
  const mend = platform.faults.add({ path: "/auth/api/organization/create", status: 500, body: {} });
  await press(page, "Flotte anlegen");
  await page.getByText("Die Flotte konnte nicht eingerichtet werden. Versuche es erneut.").waitFor();
  // With the fault gone, the same button is pressed again; the name, the address and both
  // checkboxes are still those entered before.
  mend();
  await press(page, "Flotte anlegen");

  await heading(page, "Fahrzeugtypen").waitFor();
  // A sentence in plain words fills the form. Its second half, "ich fahre selbst", has to turn on
  // the switch checked below.
  await page.getByRole("textbox").fill("Nur Kofferfahrzeuge, und ich fahre selbst");
  await page.getByRole("textbox").press("Enter");
  await page.getByText("Verstanden. Prüfe bitte die Felder.").waitFor();
  await expect.poll(() => page.getByRole("switch", { name: "Ich fahre auch selbst" }).isChecked()).toBe(true);
  await press(page, "Weiter");
  await heading(page, "Plattformaufträge").waitFor();

  // A new start goes on where the setup stood.
  await page.reload();
  await press(page, "Später");
  await page.locator("input[type=file]").setInputFiles(vehicles);
  await press(page, "1 Fahrzeug hinzufügen");
  await page.getByText("1 Fahrzeug hinzugefügt.").waitFor();
  // Taken back, though the answer gets lost, and added once more.
  platform.faults.add({ path: "/vehicles.v1.FleetVehicleService/DeleteFleetVehicle", times: 1, drop: "after" });
  await press(page, "Rückgängig machen");
  await press(page, "1 Fahrzeug hinzufügen");
  await page.getByText("1 Fahrzeug hinzugefügt.").waitFor();
  await press(page, "Weiter");
  await heading(page, "Fahrer").waitFor();
  await press(page, "Weiter");
  await heading(page, "Plattformzugang").waitFor();
  await press(page, "Später");

  // The name in the header and the list of first steps show that the setup is over, even though
  // two of its steps were put off.
  await page.locator("header").getByText("Lindner Transporte GmbH").waitFor();
  await page.getByRole("complementary", { name: "Erste Schritte" }).getByText("Ersten Auftrag anlegen").waitFor();
});

it("takes the company's details from the commercial register", async () => {
  const { page, platform } = await openDashboard({ signedInAs: "ole.hansen@trovela.example", language: "de-DE" });
  await heading(page, "Zugang zum Marktplatz").waitFor();
  await goTo(page, "/de/fleet/settings?section=invoices");
  await press(page, "Firmendaten bearbeiten");
  const drawer = page.getByRole("dialog");
  await drawer.getByRole("button", { name: "Suchen" }).press("Enter");
  await drawer.getByRole("button", { name: /Hansen Logistik GmbH$/ }).press("Enter");
  // The number comes from the register's entry, not from typing, and is polled because the entry
  // is fetched after the choice.
  await expect.poll(() => drawer.getByLabel("Registernummer").inputValue()).toBe("HRB 21877");

  await drawer.getByRole("button", { name: "Weiter" }).press("Enter");
  await drawer.getByLabel("Geschäftsführer", { exact: true }).fill("Ole Hansen");
  // The fault strikes one save only. The drawer must stay open with an alert, and the next press
  // of the same button goes through.
  platform.faults.add({ path: "/payments.v1.OnboardingService/SaveBusinessProfile", times: 1, status: 503 });
  await drawer.getByRole("button", { name: "Weiter" }).press("Enter");
  await drawer.getByRole("alert").waitFor();
  await drawer.getByRole("button", { name: "Weiter" }).press("Enter");
  await drawer.waitFor({ state: "hidden" });
  // The settings page itself has to show the saved entry, so closing the drawer alone doesn't
  // count as success.
  await page.getByText("Amtsgericht Kiel, HRB 21877").waitFor();
});

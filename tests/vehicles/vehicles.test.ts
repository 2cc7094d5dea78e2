/*
 * Tests the vehicle pages against the emulated platform: by keyboard in English, then the import,
 * damages and papers in German. The tests of one `describe` share a dashboard through `open()` and
 * build on each other, so their order counts; the photo test, for one, needs the vehicle and the
 * open editor that the test before it leaves behind. Most steps act in the page and then look into
 * the store. RPC clients play the others who change the same vehicle meanwhile, to show that a
 * form doesn't overwrite their changes.
 */
import { Code, createClient } from "@connectrpc/connect";
import { describe, expect, it } from "vitest";
import { type Platform, rpcFault, transportFor } from "#platform";
import {
  FleetVehicleDamageService,
  FleetVehicleDocumentService,
  FleetVehicleService,
  FleetVehicleStatus,
  VehicleDamageSeverity,
  VehicleDocumentStatus,
} from "#sdk/gen/vehicles/v1/vehicles_pb";
import { choose, expectFocus, goTo, listRows, ONE_POINT, pictureFile, sharedDashboard } from "../support";

const manager = "renate.fuchs@trovela.example";
const fleet = "org-rheinland";
const SERVICE = "/vehicles.v1.FleetVehicleService";

/**
 * Compares the plate exactly as it is stored, capitals, hyphen and space included.
 */
const findPlate = (platform: Platform, plate: string) =>
  platform.store.fleetVehicles.list(fleet).find(({ licensePlate }) => licensePlate === plate);

/** What the driver's app does once somebody has scanned the code. */
async function takePhoto(platform: Platform, id: string): Promise<void> {
  const transport = await transportFor(platform, manager);
  const documents = createClient(FleetVehicleDocumentService, transport);
  const file = { organizationId: fleet, vehicleId: id, contentType: "image/png" };
  // The upload takes three steps: this answer tells where to send the bytes, the PUT sends them,
  // and the patch ties the photo to the vehicle with the token given here.
  const { uploadUrl, headers, photoUrl, uploadToken } = await documents.prepareFleetVehicleFileUpload(file);
  await fetch(uploadUrl, { method: "PUT", headers, body: ONE_POINT });
  const patch = { photoUrl, photoUploadToken: uploadToken };
  await createClient(FleetVehicleService, transport).updateFleetVehicle({ id, organizationId: fleet, patch });
}

describe("by keyboard", () => {
  // Each test begins where the one before has ended: with the list.
  const open = sharedDashboard({ signedInAs: manager });

  it("finds a vehicle and changes its status", async () => {
    const { page, platform } = open();
    // The first loading of the list is refused, so the message and its button can be tried; the
    // second one gets through.
    platform.faults.add({ ...rpcFault(`${SERVICE}/ListFleetVehicles`, Code.PermissionDenied), times: 1 });
    await goTo(page, "/en/fleet/fleet?tab=vehicles");
    await page.getByText("The vehicles could not be loaded.").waitFor();
    await page.getByRole("button", { name: "Try again" }).press("Enter");
    await page.getByText("25 vehicles").waitFor();

    // The search finds K-RT 330 without its hyphen and space.
    await page.getByRole("searchbox").fill("krt330");
    await expect.poll(() => listRows(page).count()).toBe(1);
    // A locator is looked up again at each use, so this one means the status of whichever row the
    // search leaves. It needs the list to be down to one row.
    const status = listRows(page).getByRole("combobox");
    const fault = rpcFault(`${SERVICE}/ToggleFleetVehicleStatus`, Code.Unavailable);
    // The half second leaves time to search for another vehicle before the refusal arrives.
    platform.faults.add({ ...fault, delayMs: 500 });
    const chooseOperational = async () => {
      await choose(status, "Operational", "keyboard");
    };
    await chooseOperational();
    // He reads of it also when the vehicle has left the list.
    await page.getByRole("searchbox").fill("krt214");
    await status.getByText("In the workshop").waitFor({ state: "detached" });
    // The message names the plate, since the row it speaks of is no longer in the list.
    await page.getByText("The status of K-RT 330 could not be changed. Try again.").waitFor();
    await page.getByRole("searchbox").fill("krt330");
    // The status that was shown ahead of the answer has been taken back.
    await status.getByText("In the workshop").waitFor();
    expect(await status.textContent()).toContain("In the workshop");
    await chooseOperational();
    // Page and store are both polled, as the choice returns before the platform has answered.
    await expect.poll(() => findPlate(platform, "K-RT 330")?.status).toBe(FleetVehicleStatus.OPERATIONAL);
    await expect.poll(() => status.textContent()).toContain("Operational");

    // The next test goes on in this page and should find the whole list.
    await page.getByRole("searchbox").fill("");
  });

  it("adds a vehicle, after saying what is missing", async () => {
    const { page, platform } = open();
    await page.getByRole("button", { name: "Add vehicle" }).press("Enter");
    const editor = page.locator("[role=dialog][aria-modal=true]");
    const save = editor.getByRole("button", { name: "Save vehicle" });
    // Saving the empty form leads the focus to the first field that lacks something, here the
    // vehicle type.
    await save.press("Enter");
    await editor.getByText("Choose a vehicle type.").waitFor();
    await expectFocus(editor.locator("[data-vehicle-field=vehicleTypeId]").getByRole("button").first());
    await editor.getByRole("button", { name: /^Box van/ }).press("Enter");
    // Choosing a type moves the focus on to the plate by itself.
    await expectFocus(editor.getByLabel("Licence plate", { exact: true }));
    await save.press("Enter");
    const plate = editor.getByLabel("Licence plate", { exact: true });
    // The typing below goes to whatever has the focus, so it depends on this check.
    await expectFocus(plate);
    await editor.getByText("Choose a model.").waitFor();

    // Another vehicle has this plate in capitals; the clash is found when the form is saved,
    // although it is typed small.
    await page.keyboard.type("k-rt 214");
    await editor.getByRole("combobox", { name: "Make" }).focus();
    await page.keyboard.type("halv");
    await page.getByRole("option", { name: "Halvar" }).waitFor();
    await page.keyboard.press("Enter");
    const model = editor.getByRole("combobox", { name: "Model" });
    await model.focus();
    await page.keyboard.type("Cargo L9");
    // No model has this name yet, so the list offers to add it.
    await page.getByRole("option", { name: "Add “Cargo L9”" }).waitFor();
    await page.keyboard.press("Enter");
    // The field rests until the platform has answered; its text stands there before.
    const isKnown = () => platform.store.vehicleModels.list().some(({ name }) => name === "Cargo L9");
    // The model is in the store before the field can be used again, hence two waits: one for the
    // platform, one for the page.
    await expect.poll(isKnown).toBe(true);
    await expect.poll(() => model.isEnabled()).toBe(true);
    await editor.getByRole("radio", { name: "White" }).press("Space");
    await save.press("Enter");
    await editor.getByText("Another vehicle already has this licence plate.").waitFor();
    // Typed small again, but stored as "K-RT 900", which is how `findPlate` looks for it.
    await plate.fill("k-rt 900");
    await save.press("Enter");

    // The editor stays open after saving and waits for the photo, and the next test begins from
    // there.
    await editor.getByText("Waiting for the photo…").waitFor();
    const added = findPlate(platform, "K-RT 900");
    expect(added).toMatchObject({ modelName: "Cargo L9", color: "white", vehicleTypeId: "box-van" });
  });

  it("shows the photo that a phone has taken, and gives the vehicle its driver", async () => {
    const { page, platform } = open();
    const editor = page.locator("[role=dialog][aria-modal=true]");
    // Made by the test before, so this test can't run by itself.
    const added = findPlate(platform, "K-RT 900");
    await takePhoto(platform, added?.id ?? "");
    await page.getByText("Photo updated").waitFor();
    // The picture is shown from a blob address, so it has been loaded and isn't merely linked.
    await editor.locator("img[src^=blob]").waitFor();

    // Whoever changes something else must not send a damaged vehicle back to work.
    const transport = await transportFor(platform, "sabine.kessler@trovela.example");
    const damaged = { id: added?.id ?? "", organizationId: fleet, status: FleetVehicleStatus.DAMAGED };
    // Somebody else sets the status while the editor is open, so the form was filled before the
    // vehicle was damaged.
    await createClient(FleetVehicleService, transport).toggleFleetVehicleStatus(damaged);
    await editor.getByRole("radio", { name: "Red" }).press("Space");
    await editor.getByRole("combobox", { name: "Driver" }).focus();
    await page.keyboard.type("Anton");
    await page.getByRole("option", { name: /Anton Weber/ }).waitFor();
    await page.keyboard.press("Enter");
    await editor.getByRole("button", { name: "Save vehicle" }).press("Enter");
    await editor.waitFor({ state: "hidden" });
    // Driver and colour are the form's changes, the status is the other person's. Had the form
    // sent all its fields, the status would have gone back to its old value.
    expect(findPlate(platform, "K-RT 900")).toMatchObject({
      assignedDriverId: "user-driver-01",
      color: "red",
      status: FleetVehicleStatus.DAMAGED,
    });
  });
});

describe("in German", () => {
  const open = sharedDashboard({ signedInAs: manager, language: "de-DE", path: "/de/fleet/fleet?tab=vehicles" });

  it("imports a list", async () => {
    const { page, platform } = open();
    // 25 again, although a vehicle was added above: this `describe` works on data of its own.
    await page.getByText("25 Fahrzeuge").waitFor();

    await page.getByRole("button", { name: "CSV importieren" }).click();
    const dialog = page.getByRole("dialog");
    const importFile = async (...lines: string[]) => {
      // The header goes before the given lines, and the rows are counted without it: the faulty
      // second line is reported as "Row 2".
      const text = ["reference,brandId,modelId,licensePlate,vehicleTypeId", ...lines].join("\n");
      const file = { name: "fuhrpark.csv", mimeType: "text/csv", buffer: Buffer.from(text) };
      await dialog.locator("input[type=file]").setInputFiles(file);
      await dialog.getByRole("button", { name: "Importieren" }).click();
    };
    const good = "Neu,halvar,halvar-cargo-l3,K-RT 991,box-van";
    // The second line lacks its brand. One such line stops the whole file, so the good one counts
    // as failed too: 0 created, 2 failed.
    await importFile(good, "Alt,,halvar-cargo-l3,K-1,box-van");
    await dialog.getByText("0 Fahrzeuge angelegt, 2 fehlgeschlagen").waitFor();
    await dialog.getByText("Row 2: brandId missing").waitFor();
    expect(findPlate(platform, "K-RT 991")).toBeUndefined();
    // That a vehicle is there already doesn't tell that it has just come.
    const mend = platform.faults.add(rpcFault(`${SERVICE}/BulkImportFleetVehicles`, Code.Internal));
    await importFile("Doppelt,halvar,halvar-cargo-l3,K-RT 214,box-van");
    await dialog.getByRole("alert").waitFor();
    // Takes the fault away again, so that the next import reaches the platform.
    mend();
    // A plate that is taken fails by itself, unlike a missing brand: the good line is created, the
    // other one refused.
    await importFile(good, "Doppelt,halvar,halvar-cargo-l3,K-RT 214,box-van");
    await dialog.getByText("1 Fahrzeug angelegt, 1 fehlgeschlagen").waitFor();
    // The message begins with the reference from the first column.
    await dialog.getByText("Doppelt: Dieses Kennzeichen hat schon ein anderes Fahrzeug.").waitFor();
    await page.keyboard.press("Escape");
    // 25 and the one imported vehicle.
    await page.getByText("26 Fahrzeuge").waitFor();
  });

  it("records a damage and a paper with their pictures", async () => {
    const { page, platform } = open();
    // The row opens by keyboard and gets the focus back.
    const row = listRows(page).filter({ hasText: "K-RT 118" });
    await row.press("Enter");
    const drawer = page.getByRole("dialog").filter({ hasText: "K-RT 118" });
    await drawer.getByRole("button", { name: "Schaden melden" }).click();
    await page.getByRole("textbox", { name: "Titel" }).fill("Delle hinten");
    // Only the answer gets lost, also to the browser's own second try.
    const path = "/vehicles.v1.FleetVehicleDamageService/ReportFleetVehicleDamage";
    platform.faults.add({ path, times: 1, drop: "after" });
    // This call never arrives, so the case in the store comes from the first one, and the form has
    // to find out that it exists.
    platform.faults.add({ path, drop: "before" });
    await page.keyboard.press("Enter");
    const damage = drawer.getByRole("article").filter({ hasText: "Delle hinten" });
    await damage.locator("input[type=file]").setInputFiles(pictureFile("delle.png"));
    // The link appears when the upload is done. Adding the attachment earlier would find the field
    // without it.
    await expect.poll(() => damage.getByPlaceholder("Link zur Datei").inputValue()).toContain("/storage/");
    await damage.getByRole("button", { name: "Anhang hinzufügen" }).click();
    await damage.getByRole("button", { name: "delle.png" }).click();
    await page.getByRole("dialog", { name: "delle.png" }).locator("img[src^=blob]").waitFor();
    await page.keyboard.press("Escape");

    // What a colleague has said of the damage stays, though this form still shows the old state.
    const vehicle = findPlate(platform, "K-RT 118");
    // Looks the case up at each call, to see both the colleague's change and the form's.
    const reportedCase = () =>
      platform.store.damageCases.list(vehicle?.id).find(({ title }) => title === "Delle hinten");
    const damages = createClient(FleetVehicleDamageService, await transportFor(platform, manager));
    await damages.updateFleetVehicleDamageCase({
      id: reportedCase()?.id ?? "",
      organizationId: fleet,
      patch: { severity: VehicleDamageSeverity.CRITICAL },
    });
    await damage.getByLabel("Tatsächliche Kosten").fill("450");
    await damage.getByRole("button", { name: "Änderungen speichern" }).click();
    // Euros become cents, as a bigint: 450 × 100 = 45,000.
    await expect.poll(() => reportedCase()?.actualRepairCostCents).toBe(45_000n);
    // The form changed the costs alone, and the colleague's severity is still there.
    expect(reportedCase()?.severity).toBe(VehicleDamageSeverity.CRITICAL);

    await drawer.getByRole("button", { name: "Dokument hinzufügen" }).click();
    const form = page.getByRole("dialog", { name: "Dokument hinzufügen" });
    const paper = form.locator("input[type=file]");
    // A PDF is turned down with a message, and the same field then takes the picture.
    await paper.setInputFiles({ name: "schein.pdf", mimeType: "application/pdf", buffer: Buffer.from("%PDF-1.7") });
    await form.getByText("Wählen Sie ein Bild als JPEG oder PNG.").waitFor();
    await paper.setInputFiles(pictureFile("schein.png"));
    await form.getByText("schein.png").waitFor();
    await form.getByRole("button", { name: "Dokument speichern" }).click();
    await form.waitFor({ state: "hidden" });
    await drawer.getByRole("article").getByRole("button", { name: "Öffnen" }).click();
    await page.getByRole("dialog", { name: "Fahrzeugschein" }).locator("img[src^=blob]").waitFor();
    const reported = platform.store.damageCases.list(findPlate(platform, "K-RT 118")?.id);
    // Exactly one case, although the report was sent more than once.
    expect(reported.filter(({ title }) => title === "Delle hinten")).toHaveLength(1);
    const papers = platform.store.vehicleDocuments.list(findPlate(platform, "K-RT 118")?.id);
    expect(papers.at(-1)?.status).toBe(VehicleDocumentStatus.PENDING);
    // The first Escape closes the picture, the second one the drawer, and then the focus is back
    // on the row.
    await page.keyboard.press("Escape");
    await page.keyboard.press("Escape");
    await expectFocus(row);
  });
});

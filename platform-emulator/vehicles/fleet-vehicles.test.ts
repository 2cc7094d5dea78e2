/*
 * Runs the vehicle services end to end against one platform, started before the first test and
 * stopped after the last. Each test signs in as a person with certain rights and calls through a
 * typed client, so a refusal arrives as a Connect error code. The tests share the platform's
 * state, so what one of them stores can be seen by those after it.
 */
import { Code, createClient } from "@connectrpc/connect";
import { afterAll, beforeAll, expect, it } from "vitest";
import { FleetVehicleDocumentService, FleetVehicleService, FleetVehicleStatus } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { type Platform, startPlatform } from "../platform";
import { transportFor } from "../testing/sign-in";

const organizationId = "org-rheinland";
const id = "vehicle-k-rt-907";

let platform: Platform;
beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.stop());

const vehiclesOf = async (person: string) =>
  createClient(FleetVehicleService, await transportFor(platform, `${person}@trovela.example`));

it("lets a dispatcher take a broken vehicle out of dispatch, but not change it", async () => {
  const vehicles = await vehiclesOf("tobias.arndt");
  const { vehicle } = await vehicles.toggleFleetVehicleStatus({
    id,
    organizationId,
    status: FleetVehicleStatus.DAMAGED,
  });
  expect(vehicle?.status).toBe(FleetVehicleStatus.DAMAGED);
  // Left without await, so that the rejection itself can be matched in the next statement.
  const change = vehicles.updateFleetVehicle({ id, organizationId, patch: { color: "red" } });
  await expect(change).rejects.toMatchObject({ code: Code.PermissionDenied });
});

it("remembers who may add vehicles, and imports only models that it knows", async () => {
  const vehicles = await vehiclesOf("sabine.kessler");
  await vehicles.updateFleetSettings({ organizationId, vehicleTypeAdditionPolicy: { driverVehicleTypeIds: [] } });
  const { settings } = await vehicles.getFleetSettings({ organizationId });
  // The saved policy lists no vehicle types, and an empty list still counts as configured.
  expect(settings?.vehicleTypeAdditionPolicy?.configured).toBe(true);

  // The rows differ only in how they spell brand and model, and get the plates K-RT 990 and K-RT
  // 991. The unknown spelling fails in its own result, while the call as a whole succeeds.
  const { results } = await vehicles.bulkImportFleetVehicles({
    organizationId,
    rows: [
      ["halvar", "halvar-cargo-l3"],
      ["Halvar", "Cargo L3"],
    ].map(([brandId, modelId], index) => ({
      reference: `row-${index}`,
      payload: { brandId, modelId, licensePlate: `K-RT 99${index}`, vehicleTypeId: "box-van" },
    })),
  });
  expect(results).toMatchObject([{ success: true }, { success: false, errorMessage: "unknown brand or model" }]);
});

it("stores only pictures for vehicles", async () => {
  const papers = createClient(
    FleetVehicleDocumentService,
    await transportFor(platform, "sabine.kessler@trovela.example"),
  );
  const upload = papers.prepareFleetVehicleFileUpload({
    organizationId,
    vehicleId: id,
    contentType: "application/pdf",
  });
  await expect(upload).rejects.toMatchObject({ code: Code.InvalidArgument });
});

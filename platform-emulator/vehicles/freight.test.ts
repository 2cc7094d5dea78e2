/*
 * Checks the version rule of freight profiles on a freshly started platform. It needs a vehicle
 * without a profile, because the first read expects none and the versions are counted from there.
 */
import { Code, createClient } from "@connectrpc/connect";
import { afterAll, beforeAll, expect, it } from "vitest";
import { FleetFreightService, FreightFuelType } from "#sdk/gen/vehicles/v1/freight_pb";
import { type Platform, startPlatform } from "../platform";
import { transportFor } from "../testing/sign-in";

let platform: Platform;
beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.stop());

it("keeps a freight profile from being overwritten by somebody who has not seen it", async () => {
  const freight = createClient(FleetFreightService, await transportFor(platform, "renate.fuchs@trovela.example"));
  const vehicle = { organizationId: "org-rheinland", fleetVehicleId: "vehicle-k-rt-907" };
  const save = (fuelType: FreightFuelType, expectedVersion?: bigint) =>
    freight.upsertFleetVehicleFreightProfile({
      organizationId: vehicle.organizationId,
      expectedVersion,
      profile: { fleetVehicleId: vehicle.fleetVehicleId, fuelType },
    });

  expect((await freight.getFleetVehicleFreightProfile(vehicle)).profile).toBeUndefined();
  const { profile } = await save(FreightFuelType.DIESEL);
  // The first save made version 1, so sending 1 is accepted and makes version 2.
  await save(FreightFuelType.ETHANOL, profile?.version);
  // Both attempts now meet version 2: one names no version, the other the outdated 1. The last
  // read shows that neither changed the fuel type.
  for (const version of [undefined, profile?.version]) {
    await expect(save(FreightFuelType.GASOLINE, version)).rejects.toMatchObject({ code: Code.Aborted });
  }
  expect((await freight.getFleetVehicleFreightProfile(vehicle)).profile?.fuelType).toBe(FreightFuelType.ETHANOL);
});

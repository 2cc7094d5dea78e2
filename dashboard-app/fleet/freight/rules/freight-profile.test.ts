/*
 * Checks that saving keeps only the drive values that suit the chosen engine type and carries the
 * rest of the stored profile over.
 */
import { create } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import {
  FreightElectricityType as Electricity,
  FreightEmissionStandard as Emission,
  FreightEngineType as Engine,
  FleetVehicleFreightProfileSchema,
  FreightFuelType as Fuel,
} from "#sdk/gen/vehicles/v1/freight_pb";
import { toFreightForm, toFreightProfile } from "./freight-profile";

/**
 * A hybrid has both fuel and electricity values, and the ones here differ from zero, so a cleared
 * field is noticeable.
 */
const stored = create(FleetVehicleFreightProfileSchema, {
  engineType: Engine.HYBRID,
  fuelType: Fuel.DIESEL,
  electricityType: Electricity.BATTERY,
  averageFuelConsumptionPer100Km: 9,
  averageElectricityConsumptionKwhPer100Km: 12,
  bioFuelRatioPercent: 7,
  hybridRatioPercent: 40,
  emissionStandard: Emission.EURO_6,
  co2EmissionClass: 3,
  emptyWeightKg: 2100,
  truckRoutePreferences: ["no-toll"],
});

// Electric also replaces the stored CO2 class 3 with 5, while combustion leaves it at 3.
it.each([
  {
    engineType: Engine.COMBUSTION,
    saved: {
      fuelType: Fuel.DIESEL,
      electricityType: Electricity.NONE,
      averageElectricityConsumptionKwhPer100Km: 0,
      hybridRatioPercent: 0,
      co2EmissionClass: 3,
    },
  },
  { engineType: Engine.HYBRID, saved: { electricityType: Electricity.BATTERY, hybridRatioPercent: 40 } },
  {
    engineType: Engine.ELECTRIC,
    saved: {
      fuelType: Fuel.NONE,
      electricityType: Electricity.BATTERY,
      averageFuelConsumptionPer100Km: 0,
      bioFuelRatioPercent: 0,
      hybridRatioPercent: 0,
      emissionStandard: Emission.NONE,
      co2EmissionClass: 5,
    },
  },
])("saves what engine type $engineType has", ({ engineType, saved }) => {
  // Only the engine type differs from the stored profile, as if the user had changed nothing else.
  // The route preferences must survive, and `commercial` must be true although the stored profile
  // doesn't set it.
  const profile = toFreightProfile("v", { ...toFreightForm(stored), engineType }, stored);
  expect(profile).toMatchObject({
    ...saved,
    emptyWeightKg: 2100,
    truckRoutePreferences: ["no-toll"],
    commercial: true,
  });
});

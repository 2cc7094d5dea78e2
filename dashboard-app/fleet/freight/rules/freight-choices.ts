/*
 * Holds the options of the freight form as pairs of enum value and name, in the order in which the
 * selects and checkboxes show them. In FREIGHT_CHOICES the name is a translation key that the
 * drawer resolves, while the other two lists carry finished text. Fuel and electricity include
 * their own NONE entry; for emission standards and tunnel codes the drawer adds it, because that
 * name has to be translated.
 */
import {
  FreightElectricityType as Electricity,
  FreightEmissionStandard as Emission,
  FreightEngineType as Engine,
  FreightFuelType as Fuel,
  FreightHazardousMaterial as Hazard,
  FreightTunnelRestrictionCode as Tunnel,
} from "#sdk/gen/vehicles/v1/freight_pb";

/** The choices of a freight profile, with the keys of their names below `freight.truck`. */
export const FREIGHT_CHOICES = {
  engineType: [
    [Engine.COMBUSTION, "engineType.combustion"],
    [Engine.HYBRID, "engineType.hybrid"],
    [Engine.ELECTRIC, "engineType.electric"],
  ],
  fuelType: [
    [Fuel.DIESEL, "fuelType.diesel"],
    [Fuel.GASOLINE, "fuelType.gasoline"],
    [Fuel.COMPRESSED_NATURAL_GAS, "fuelType.compressedNaturalGas"],
    [Fuel.LIQUEFIED_NATURAL_GAS, "fuelType.liquefiedNaturalGas"],
    [Fuel.LIQUEFIED_PETROLEUM_GAS, "fuelType.liquefiedPetroleumGas"],
    [Fuel.ETHANOL, "fuelType.ethanol"],
    [Fuel.NONE, "fuelType.none"],
  ],
  electricityType: [
    [Electricity.BATTERY, "electricityType.battery"],
    [Electricity.HYDROGEN_FUEL_CELL, "electricityType.hydrogenFuelCell"],
    [Electricity.NONE, "electricityType.none"],
  ],
  hazardousMaterials: [
    [Hazard.HAZARDOUS_TO_WATER, "hazard.hazardousToWater"],
    [Hazard.EXPLOSIVE, "hazard.explosive"],
    [Hazard.FLAMMABLE, "hazard.flammable"],
    [Hazard.RADIOACTIVE, "hazard.radioactive"],
    [Hazard.INHALATION_HAZARD, "hazard.inhalationHazard"],
    [Hazard.MEDICAL_WASTE, "hazard.medicalWaste"],
    [Hazard.OTHER, "hazard.other"],
  ],
} as const;

/** Written the same way in every language. */
export const EMISSION_STANDARDS: readonly (readonly [Emission, string])[] = [
  [Emission.EURO_6, "Euro 6"],
  [Emission.EURO_EEV, "EEV"],
  [Emission.EURO_5, "Euro 5"],
  [Emission.EURO_4, "Euro 4"],
  [Emission.EURO_3, "Euro 3"],
  [Emission.EURO_2, "Euro 2"],
  [Emission.EURO_1, "Euro 1"],
];
/**
 * The letters are shown as they are. The drawer puts its translated NONE choice before them,
 * whereas for emission standards it comes last.
 */
export const TUNNEL_CODES: readonly (readonly [Tunnel, string])[] = [
  [Tunnel.B, "B"],
  [Tunnel.C, "C"],
  [Tunnel.D, "D"],
  [Tunnel.E, "E"],
];

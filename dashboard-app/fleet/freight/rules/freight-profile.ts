/*
 * Translates a freight profile between what is stored and what the form edits. toFreightForm reads
 * zeros and missing values as empty fields or defaults, and toFreightProfile writes empty fields
 * back as zero. On the way back the engine type decides which fuel and electricity values survive.
 * Both directions run over FREIGHT_NUMBERS, so a number added there is carried both ways.
 */
import {
  type FleetVehicleFreightProfile,
  FreightElectricityType,
  FreightEmissionStandard,
  FreightEngineType,
  FreightFuelType,
  type FreightHazardousMaterial,
  FreightTunnelRestrictionCode,
} from "#sdk/gen/vehicles/v1/freight_pb";

/** Numbers of the profile, in the units of their fields. */
export const FREIGHT_NUMBERS = [
  "averageFuelConsumptionPer100Km",
  "averageElectricityConsumptionKwhPer100Km",
  "bioFuelRatioPercent",
  "hybridRatioPercent",
  "co2EmissionClass",
  "emptyWeightKg",
  "loadWeightKg",
  "totalPermittedWeightKg",
  "totalTechnicallyPermittedWeightKg",
  "axleWeightKg",
  "numberOfAxles",
  "numberOfTires",
  "heightCm",
  "lengthCm",
  "widthCm",
] as const;
export type FreightNumber = (typeof FREIGHT_NUMBERS)[number];

/**
 * null stands for an empty number field.
 */
export type FreightProfileForm = Record<FreightNumber, number | null> & {
  defaultTrailerId: string;
  engineType: FreightEngineType;
  fuelType: FreightFuelType;
  electricityType: FreightElectricityType;
  emissionStandard: FreightEmissionStandard;
  hazardousMaterials: FreightHazardousMaterial[];
  tunnelRestrictionCode: FreightTunnelRestrictionCode;
};

/** The stored profile for the form; a vehicle without one begins as the usual diesel. */
export function toFreightForm(profile: FleetVehicleFreightProfile | null): FreightProfileForm {
  // A stored 0 becomes null as well, so the field shows empty; saving turns null into 0 again.
  const numbers = FREIGHT_NUMBERS.map((name) => [name, profile?.[name] || null]);
  // With `||` an enum value of 0 falls to the default too, which `??` would keep. The hazardous
  // materials are copied, so changing the form's list leaves the stored profile as it was.
  return {
    ...(Object.fromEntries(numbers) as Record<FreightNumber, number | null>),
    defaultTrailerId: profile?.defaultTrailerId ?? "",
    engineType: profile?.engineType || FreightEngineType.COMBUSTION,
    fuelType: profile?.fuelType || FreightFuelType.DIESEL,
    electricityType: profile?.electricityType || FreightElectricityType.NONE,
    emissionStandard: profile?.emissionStandard || FreightEmissionStandard.EURO_6,
    hazardousMaterials: [...(profile?.hazardousMaterials ?? [])],
    tunnelRestrictionCode: profile?.tunnelRestrictionCode || FreightTunnelRestrictionCode.NONE,
  };
}

/**
 * Both checks exclude just the one opposite type, so an engine that is neither ELECTRIC nor
 * COMBUSTION passes both and counts as a hybrid.
 */
export const burnsFuel = (engineType: FreightEngineType): boolean => engineType !== FreightEngineType.ELECTRIC;
export const usesElectricity = (engineType: FreightEngineType): boolean => engineType !== FreightEngineType.COMBUSTION;

/** CO2 class of vehicles that emit none. */
const EMISSION_FREE_CLASS = 5;

/** The profile as it is saved. What an engine does not have is zero or none, whatever stands in the form. */
export function toFreightProfile(
  fleetVehicleId: string,
  form: FreightProfileForm,
  stored: FleetVehicleFreightProfile | null,
) {
  const hasFuel = burnsFuel(form.engineType);
  const hasElectricity = usesElectricity(form.engineType);
  const isHybrid = hasFuel && hasElectricity;
  const numbers = Object.fromEntries(FREIGHT_NUMBERS.map((name) => [name, form[name] ?? 0])) as Record<
    FreightNumber,
    number
  >;
  // Later entries win: the numbers replace the form's nulls, then the engine's rules replace both.
  // An ELECTRIC form with 30 for fuel consumption and class 3 is saved with 0 and class 5. The
  // last lists have no field in the form and are carried over from the stored profile; otherwise
  // saving would empty them.
  return {
    ...form,
    ...numbers,
    fleetVehicleId,
    fuelType: hasFuel ? form.fuelType : FreightFuelType.NONE,
    electricityType: hasElectricity ? form.electricityType : FreightElectricityType.NONE,
    averageFuelConsumptionPer100Km: hasFuel ? numbers.averageFuelConsumptionPer100Km : 0,
    averageElectricityConsumptionKwhPer100Km: hasElectricity ? numbers.averageElectricityConsumptionKwhPer100Km : 0,
    bioFuelRatioPercent: hasFuel ? numbers.bioFuelRatioPercent : 0,
    hybridRatioPercent: isHybrid ? numbers.hybridRatioPercent : 0,
    emissionStandard: hasFuel ? form.emissionStandard : FreightEmissionStandard.NONE,
    co2EmissionClass: hasFuel ? numbers.co2EmissionClass : EMISSION_FREE_CLASS,
    lowEmissionZoneApprovals: stored?.lowEmissionZoneApprovals ?? [],
    electronicTollSubscriptions: stored?.electronicTollSubscriptions ?? [],
    truckRoutePreferences: stored?.truckRoutePreferences ?? [],
    commercial: true,
  };
}

/*
 * Builds the vehicle catalog and the fleets of three organizations, then their papers, damages,
 * prices and settings. `seedFleets` leads: it turns the short tables of plates into vehicle
 * records, joins them into one list and passes that on. Several later steps pick vehicles by their
 * position in this list, so the order of the tables is part of the data. The platform's own
 * tariffs must already be in the store, because the fleet's prices are derived from them.
 */
import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { ItemSizePreset } from "#sdk/gen/common/v1/types_pb";
import { CarrierCostProfileSchema } from "#sdk/gen/pricing/v1/carrier_costing_pb";
import { FleetTariffSchema } from "#sdk/gen/pricing/v1/pricing_pb";
import {
  FleetItemCatalogSchema,
  FleetSettingsSchema,
  type FleetVehicle,
  FleetVehicleDamageCaseSchema,
  FleetVehicleDocumentSchema,
  FleetVehicleSchema,
  FleetVehicleStatus,
  InternalOrderVehicleLayout,
  MarketplaceOrderVisibility,
  VehicleBrandSchema,
  VehicleDamageSeverity,
  VehicleDamageSource,
  VehicleDamageStatus,
  VehicleDamageType,
  VehicleDocumentStatus,
  VehicleDocumentType,
  VehicleEnergyClass,
  VehicleModelSchema,
} from "#sdk/gen/vehicles/v1/vehicles_pb";
import { PLATFORM_TARIFF_OWNER } from "../pricing/tariff-owner";
import type { Store } from "../store/store";
import { drawnPhotoUrl } from "../vehicles/drawn-photos";
import { maskPlate } from "../vehicles/plate-mask";
import { dayAt } from "./days";
import type { Random } from "./random";
import { VEHICLE_TYPE_IDS } from "./vehicle-types";

/**
 * The vehicle tables refer to these rows by position, so new models belong at the end. A row put
 * in earlier would turn existing vehicles into other models.
 */
const MODELS: [brand: string, model: string, typeId: string][] = [
  ["Corvo", "City", "small-van"],
  ["Corvo", "City Electric", "small-van"],
  ["Halvar", "Transit 35", "long-van"],
  ["Halvar", "Cargo L2", "box-van"],
  ["Halvar", "Cargo L3", "box-van"],
  ["Norvik", "T75", "truck-7-5"],
  ["Norvik", "T120", "truck-12"],
  ["Norvik", "Longline 460", "semi-trailer"],
];

/**
 * Makes an id out of names: "Halvar" and "Cargo L2" give "halvar-cargo-l2". Catalog and vehicles
 * both use it, which is how a vehicle's brand and model ids match the catalog.
 */
const idOf = (...names: string[]) => names.join("-").toLowerCase().replaceAll(" ", "-");

export function seedVehicleCatalog(store: Store): void {
  for (const [brand, model, typeId] of MODELS) {
    const brandId = idOf(brand);
    // A brand comes up once per model and is written again under the same id with the same
    // content, so the repetition does no harm.
    store.vehicleBrands.put(brandId, create(VehicleBrandSchema, { id: brandId, name: brand, slug: brandId }));
    const id = idOf(brand, model);
    // Trucks and the semi-trailer count as "lkw", the three vans as "transporter".
    const category = typeId.startsWith("truck") || typeId === "semi-trailer" ? "lkw" : "transporter";
    const record = create(VehicleModelSchema, {
      id,
      brandId,
      name: model,
      slug: idOf(model),
      category,
      yearFrom: 2015,
    });
    store.vehicleModels.put(id, record, brandId);
  }
}

/** Plate, model and year; the first ones have a driver each. */
type VehicleSeed = [plate: string, model: number, year: number, status?: FleetVehicleStatus];

const { MAINTENANCE, INACTIVE, DAMAGED } = FleetVehicleStatus;

/**
 * The first 18 get a driver. Positions 18 to 20 hold the vehicles out of service, and papers and
 * damages below refer to positions 3, 18, 20 and 21, so new vehicles belong at the end, and even
 * then the driver gap in `seedFleets` grows with the list.
 */
const RHEINLAND: VehicleSeed[] = [
  ["K-RT 214", 4, 2023],
  ["K-RT 482", 2, 2024],
  ["K-RT 907", 5, 2021],
  ["K-RT 118", 4, 2022],
  ["K-RT 655", 7, 2020],
  ["K-RT 549", 0, 2024],
  ["K-RT 803", 3, 2023],
  ["K-RT 426", 5, 2018],
  ["K-RT 371E", 1, 2025],
  ["K-RT 295", 2, 2022],
  ["K-RT 740", 4, 2024],
  ["K-RT 163", 6, 2021],
  ["K-RT 584", 2, 2023],
  ["K-RT 812", 3, 2020],
  ["K-RT 447", 7, 2022],
  ["K-RT 938", 5, 2023],
  ["K-RT 601E", 1, 2025],
  ["K-RT 276", 2, 2021],
  ["K-RT 330", 2, 2021, MAINTENANCE],
  ["K-RT 771", 0, 2019, INACTIVE],
  ["K-RT 519", 4, 2020, DAMAGED],
  ["K-RT 864", 3, 2019],
  ["K-RT 107", 6, 2017],
  ["K-RT 692", 0, 2023],
  ["K-RT 353", 2, 2018],
];

const LAHN: VehicleSeed[] = [
  ["MR-LK 41", 2, 2022],
  ["MR-LK 58", 0, 2023],
  ["MR-LK 73", 3, 2021],
  ["MR-LK 90", 5, 2020],
];

const YILDIZ: VehicleSeed[] = [["K-EY 77", 2, 2023]];

const COLORS = ["white", "white", "silver", "navy", "gray"];

/**
 * Stores one vehicle per seed and returns the records in the same order. Drivers are matched by
 * position: where `driverIds` is shorter than the seeds, the remaining vehicles have no driver.
 */
function addVehicles(
  store: Store,
  organizationId: string,
  seeds: VehicleSeed[],
  driverIds: readonly string[],
  now: Date,
): FleetVehicle[] {
  return seeds.map(([licensePlate, modelIndex, year, status], index) => {
    const [brandName, modelName, vehicleTypeId] = MODELS[modelIndex] as (typeof MODELS)[number];
    // The plate decides, not the model: one that ends in E makes the vehicle electric. That in
    // turn selects whether battery data or a consumption in litres is filled in, and the energy
    // reports rely on the same class.
    const isElectric = licensePlate.endsWith("E");
    // The id comes from the plate, "K-RT 214" giving "vehicle-k-rt-214", so plates must be unique
    // across the fleets.
    const vehicle = create(FleetVehicleSchema, {
      id: `vehicle-${idOf(licensePlate)}`,
      organizationId,
      brandId: idOf(brandName),
      brandName,
      modelId: idOf(brandName, modelName),
      modelName,
      year,
      color: COLORS[index % COLORS.length],
      licensePlate,
      maskedPlate: maskPlate(licensePlate),
      vehicleTypeId,
      photoUrl: drawnPhotoUrl("side", vehicleTypeId),
      status: status ?? FleetVehicleStatus.OPERATIONAL,
      assignedDriverId: driverIds[index],
      energyClass: isElectric ? VehicleEnergyClass.ELECTRIC : VehicleEnergyClass.DIESEL,
      ...(isElectric
        ? { batteryCapacityKwh: 75, usableBatteryPercent: 94, practicalRangeKm: 260, consumptionKwhPer100Km: 27 }
        : { consumptionLitersPer100Km: vehicleTypeId === "semi-trailer" ? 29 : 10.5 }),
      createdAt: timestampFromDate(dayAt(now, -400, 9)),
      updatedAt: timestampFromDate(dayAt(now, -20, 9)),
    });
    return store.fleetVehicles.put(vehicle.id, vehicle, organizationId);
  });
}

/** Vehicles with their papers and damages, and how each fleet works. */
export function seedFleets(
  store: Store,
  now: Date,
  random: Random,
  driverIds: readonly string[],
  vehicleCount: number,
): void {
  seedVehicleCatalog(store);
  // Beyond the named vehicles; the first of them have a driver each.
  const further = Array.from(
    { length: vehicleCount - RHEINLAND.length },
    (_, index): VehicleSeed => [`K-RW ${1000 + index}`, index % MODELS.length, 2022],
  );
  // Blanks for the named vehicles from position 18 on, seven at present. They fill the gap so that
  // the nineteenth driver lands on the first further vehicle instead of on one in the workshop.
  // `vehicleCount` is the size of this fleet alone; below 25 the list of further vehicles is
  // simply empty and the named ones remain.
  const unassigned = RHEINLAND.slice(18).map(() => "");
  // The largest fleet must come first, because the positions used for papers and damages count
  // from the start of this joined list. The other two fleets have one driver each, who gets the
  // first vehicle.
  const vehicles = [
    ...addVehicles(
      store,
      "org-rheinland",
      [...RHEINLAND, ...further],
      [...driverIds.slice(0, 18), ...unassigned, ...driverIds.slice(18)],
      now,
    ),
    ...addVehicles(store, "org-lahn", LAHN, ["user-holger"], now),
    ...addVehicles(store, "org-yildiz", YILDIZ, ["user-emre"], now).map((vehicle) =>
      Object.assign(vehicle, { equipmentIds: ["tail_lift"] }),
    ),
  ];
  // The index runs on across the fleets, so position 21 occurs once and exactly one inspection is
  // overdue.
  for (const [index, vehicle] of vehicles.entries()) seedPapers(store, vehicle, index, now, random);
  seedDamages(store, vehicles, now);
  seedTariffs(store, now);

  // The independent driver's organization gets neither settings nor an item catalog here.
  for (const organizationId of ["org-rheinland", "org-lahn"]) {
    const settings = create(FleetSettingsSchema, {
      maxVehiclesPerDriver: 2,
      maxVehiclesPerFleet: 500,
      marketplaceOrderVisibility: MarketplaceOrderVisibility.DISPATCHER_ONLY,
      proofOfDeliveryPolicy: { pickupMinPhotoCount: 1, dropoffMinPhotoCount: 1, dropoffSignatureRequired: true },
      internalOrderTimeWindowsEnabled: true,
      internalOrderCreatePricingVisible: true,
      internalOrderStopActivitiesEnabled: true,
      internalOrderStopCustomersEnabled: true,
      internalOrderVehicleLayout: InternalOrderVehicleLayout.CAROUSEL,
      timeWindowToleranceMinutes: 15,
      timeSlotMinutes: 30,
      enabledVehicleTypeIds: VEHICLE_TYPE_IDS,
      serviceCatalogConfigured: true,
      driverJoinRequestsEnabled: true,
    });
    store.fleetSettings.put(organizationId, settings, organizationId);
    const { SMALL_ITEM, LARGE_ITEM, BULKY_ITEM, EURO_PALLET } = ItemSizePreset;
    // The item's id starts with the organization's id, so the same item in two catalogs stays
    // distinct. Weight is in grams, 85,000 being 85 kg.
    const catalog = create(FleetItemCatalogSchema, {
      revision: 1n,
      enabledPresets: [SMALL_ITEM, LARGE_ITEM, BULKY_ITEM, EURO_PALLET],
      namedItems: [
        {
          id: `${organizationId}-gitterbox`,
          name: "Gitterbox",
          enabled: true,
          dimensions: { lengthMm: 1240, widthMm: 835, heightMm: 970 },
          unitWeightGrams: 85_000n,
        },
      ],
    });
    store.fleetItemCatalogs.put(organizationId, catalog, organizationId);
  }
}

/** The fleet's own prices for its vans; for the trucks it takes the platform's. */
function seedTariffs(store: Store, now: Date): void {
  for (const vehicleTypeId of VEHICLE_TYPE_IDS) {
    // Keys join owner and vehicle type, the same pattern under which the fleet's own tariff is
    // stored below.
    const standard = store.fleetTariffs.get(`${PLATFORM_TARIFF_OWNER}/${vehicleTypeId}`);
    const isOwn = vehicleTypeId.endsWith("van");
    // A van takes the platform's base fare plus 4 euros, the same minimum fare, and a price of
    // 1.45 euros per km. This needs the platform's tariff to be there. Trucks get no fares of
    // their own, just the note that the source is the platform.
    const tariff = create(FleetTariffSchema, {
      vehicleTypeId,
      ...(isOwn && standard
        ? {
            baseFareCents: standard.baseFareCents + 400n,
            minFareCents: standard.minFareCents,
            tiers: [{ startMeters: 0, endMeters: 0, pricePerKmCents: 145n }],
          }
        : {}),
      currencyCode: "EUR",
      version: 1n,
      pricingSource: isOwn ? "custom" : "platform",
      updatedAt: timestampFromDate(dayAt(now, -80, 9)),
    });
    store.fleetTariffs.put(`org-rheinland/${vehicleTypeId}`, tariff, "org-rheinland");
  }
  // Amounts are in cents, so an hour of driving costs 24.50 euros. The margin is in basis points,
  // where 1,500 means 15 percent.
  const costs = create(CarrierCostProfileSchema, {
    id: "costs-vans",
    name: "Transporter",
    currencyCode: "EUR",
    vehicleCostPerKmCents: 32n,
    driverCostPerHourCents: 2_450n,
    fixedCostPerOrderCents: 350n,
    fuelCostPerUnitCents: 165n,
    electricityCostPerKwhCents: 38n,
    targetMarginBasisPoints: 1_500,
    isDefault: true,
    version: 1n,
  });
  store.costProfiles.put(costs.id, costs, "org-rheinland");
}

/**
 * Gives a vehicle one document of each of four types. The type is part of the id, so a vehicle
 * cannot hold two of the same type.
 */
function seedPapers(store: Store, vehicle: FleetVehicle, index: number, now: Date, random: Random): void {
  const { REGISTRATION, INSURANCE, INSPECTION, UVV } = VehicleDocumentType;
  for (const documentType of [REGISTRATION, INSURANCE, INSPECTION, UVV]) {
    // One inspection has run out, so that there is something to do.
    const days = documentType === INSPECTION && index === 21 ? -6 : random.int(20, 500);
    const isExpired = days < 0;
    // Issue and expiry lie 730 days apart. With 100 days left, a paper was issued 630 days ago,
    // and even the longest remaining time of 500 days puts the issue in the past. The registration
    // does not expire, but its drawn number still sets the date of issue.
    const document = create(FleetVehicleDocumentSchema, {
      id: `${vehicle.id}-${documentType}`,
      organizationId: vehicle.organizationId,
      fleetVehicleId: vehicle.id,
      documentType,
      status: isExpired ? VehicleDocumentStatus.EXPIRED : VehicleDocumentStatus.APPROVED,
      jurisdictionCountry: "DE",
      issuedAt: timestampFromDate(dayAt(now, days - 730, 10)),
      expiresAt: documentType === REGISTRATION ? undefined : timestampFromDate(dayAt(now, days, 10)),
      createdAt: timestampFromDate(dayAt(now, -300, 10)),
    });
    store.vehicleDocuments.put(document.id, document, vehicle.id);
  }
}

function seedDamages(store: Store, vehicles: FleetVehicle[], now: Date): void {
  const { MODERATE, MAJOR, MINOR } = VehicleDamageSeverity;
  // The first number is a position in the joined vehicle list: 20 is the vehicle marked as
  // damaged, 18 the one in maintenance, and 3 one that keeps driving with a scratch. The last
  // number counts days from today and is negative for the past.
  const damages: [
    index: number,
    title: string,
    type: VehicleDamageType,
    severity: VehicleDamageSeverity,
    days: number,
  ][] = [
    [20, "Ladebordwand verzogen", VehicleDamageType.CARGO_AREA, MAJOR, -4],
    [18, "Bremsen schleifen", VehicleDamageType.MECHANICAL, MODERATE, -2],
    [3, "Kratzer an der Beifahrertür", VehicleDamageType.BODY, MINOR, -11],
  ];
  for (const [index, title, type, severity, days] of damages) {
    const vehicle = vehicles[index] as FleetVehicle;
    // Reported an hour after it happened. The id uses the position, so a vehicle can appear in the
    // table once.
    const damage = create(FleetVehicleDamageCaseSchema, {
      id: `damage-${index}`,
      organizationId: vehicle.organizationId,
      fleetVehicleId: vehicle.id,
      source: VehicleDamageSource.DRIVER,
      type,
      severity,
      status: VehicleDamageStatus.IN_REVIEW,
      title,
      occurredAt: timestampFromDate(dayAt(now, days, 14)),
      reportedAt: timestampFromDate(dayAt(now, days, 15)),
      createdAt: timestampFromDate(dayAt(now, days, 15)),
    });
    store.damageCases.put(damage.id, damage, vehicle.id);
  }
}

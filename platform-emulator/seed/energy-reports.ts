/*
 * Invents fuel and charging receipts for the first 18 vehicles of one fleet, walking from 58 days
 * ago towards today. It reads the vehicles from the store, so they must be seeded first. Distance,
 * consumption and unit price give quantity and amount, and the age of a receipt decides how far it
 * has been processed.
 */
import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import {
  FleetEnergyQuantityUnit,
  FleetEnergyReportSchema,
  FleetEnergyReportSource,
  FleetEnergyReportStatus,
  FleetEnergyType,
  OdometerUnit,
  VehicleEnergyClass,
} from "#sdk/gen/vehicles/v1/vehicles_pb";
import { dayAt } from "./days";
import type { SeedWorld } from "./order-builder";
import { createRandom } from "./random";

const STATIONS = ["Rastpunkt Köln-Süd", "Tankhof Leverkusen", "Autohof Frechen", "Rheintank Neuss"];
const CHARGING = ["Ladepark Köln-Ossendorf", "Depot Köln"];

const { FUEL_CARD, DRIVER, FLEET_OPERATOR } = FleetEnergyReportSource;
const { SUBMITTED, APPROVED, EXPORTED } = FleetEnergyReportStatus;

/** Two months of receipts for the vehicles that drive every day. Those of the last week still wait for a look. */
export function seedEnergyReports({ store, now }: SeedWorld): void {
  // Its own chance: what else the platform begins with stays as it is.
  const random = createRandom(77_310);
  for (const [index, vehicle] of store.fleetVehicles.list("org-rheinland").slice(0, 18).entries()) {
    const isElectric = vehicle.energyClass === VehicleEnergyClass.ELECTRIC;
    // The least number of days between two receipts; up to three are added by chance.
    const everyDays = isElectric ? 6 : 9;
    const per100Km = isElectric ? 27 : vehicle.consumptionLitersPer100Km;
    let odometer = 40_000 + index * 11_300;
    // `days` shrinks with each round, so it is unique per vehicle and can serve as part of the id.
    for (let days = 58; days > 0; days -= everyDays + random.int(0, 3)) {
      const distance = isElectric ? random.int(150, 240) : random.int(380, 640);
      odometer += distance;
      // Rounds to two decimals: 500 km at 10.5 litres per 100 km is 5,250, divided by 100 gives
      // 52.5 litres.
      const quantity = Math.round(distance * per100Km) / 100;
      const centsPerUnit = isElectric ? random.int(39, 59) : random.int(158, 172);
      // Indexes 4, 9 and 14 are reported by the driver, 6 and 13 by the operator, the rest by fuel
      // card.
      const source = index % 5 === 4 ? DRIVER : index % 7 === 6 ? FLEET_OPERATOR : FUEL_CARD;
      const at = timestampFromDate(dayAt(now, -days, random.int(6, 19), random.int(0, 59)));
      const id = `energy-${vehicle.id}-${days}`;
      // Receipts of the sixth vehicle that are 10 to 19 days old. They would be approved by age,
      // but stay submitted and carry an anomaly.
      const isOdd = index === 5 && days < 20 && days > 9;
      const report = create(FleetEnergyReportSchema, {
        id,
        organizationId: vehicle.organizationId,
        fleetVehicleId: vehicle.id,
        driverId: vehicle.assignedDriverId,
        submittedByUserId: source === DRIVER ? vehicle.assignedDriverId : "",
        source,
        status: days > 30 ? EXPORTED : days > 7 && !isOdd ? APPROVED : SUBMITTED,
        energyType: isElectric ? FleetEnergyType.ELECTRICITY : FleetEnergyType.DIESEL,
        quantity,
        quantityUnit: isElectric ? FleetEnergyQuantityUnit.KILOWATT_HOUR : FleetEnergyQuantityUnit.LITER,
        // Some drivers never read it.
        odometerValue: index === 12 ? 0 : odometer,
        odometerUnit: OdometerUnit.KILOMETER,
        occurredAt: at,
        reportedAt: at,
        vendorName: random.pick(isElectric ? CHARGING : STATIONS),
        vendorCountry: "DE",
        currency: "EUR",
        grossAmountCents: BigInt(Math.round(quantity * centsPerUnit)),
        anomalies: isOdd ? [{ code: "tank_capacity", message: "More fuel than the tank holds" }] : [],
        createdAt: at,
        updatedAt: at,
      });
      store.energyReports.put(id, report, vehicle.organizationId);
    }
  }
}

/*
 * Turns a flat list of receipts into one row per vehicle and into totals for the fleet. The
 * receipts are grouped by vehicle, each group is summed into a row with a recommendation, and the
 * fleet's figures are then computed from the rows. Money stays in cents, and distance comes from
 * odometer readings, so a price per kilometre exists only where readings differ. The functions
 * keep no state and leave their input unchanged.
 */
import { type EnergyReport, energyKind, estimateCo2eKg } from "./energy-report";

/** From so much spent on fuel a vehicle is worth a thought about an electric one. */
const REPLACEMENT_SPEND_CENTS = 25_000;

export type EnergyRecommendation = "already_electrifying" | "replace_candidate" | "collect_odometer" | "monitor";

export type VehicleEnergyRow = {
  vehicleId: string;
  fossilSpendCents: number;
  electricSpendCents: number;
  totalSpendCents: number;
  estimatedCo2eKg: number;
  fossilQuantity: number;
  electricKwh: number;
  distanceKm: number;
  /** Null while no distance is known. */
  costPerKmCents: number | null;
  reportCount: number;
  recommendation: EnergyRecommendation;
};

/**
 * Only the fields the sums need, so a caller can pass less than a full report.
 */
type Analysed = Pick<EnergyReport, "fleetVehicleId" | "energyType" | "quantity" | "grossAmountCents" | "odometerValue">;

/**
 * Rounds to whole cents, so 10_000 cents over 500 km give 20. Null avoids a division by zero and
 * keeps an unknown price apart from a price of 0.
 */
const costPerKm = (spendCents: number, distanceKm: number): number | null =>
  distanceKm > 0 ? Math.round(spendCents / distanceKm) : null;

function recommend({
  electricSpendCents,
  fossilSpendCents,
  distanceKm,
}: Pick<VehicleEnergyRow, "electricSpendCents" | "fossilSpendCents" | "distanceKm">): EnergyRecommendation {
  // The order decides: any spend on electricity wins over dear fuel. The count of replacement
  // candidates in analyseFleetEnergy repeats this condition, so both must change together.
  if (electricSpendCents > 0) return "already_electrifying";
  if (fossilSpendCents >= REPLACEMENT_SPEND_CENTS) return "replace_candidate";
  // Reached only below the limit: 24_999 cents without a distance ask for odometer readings, with
  // a distance they are merely watched.
  return distanceKm === 0 ? "collect_odometer" : "monitor";
}

function vehicleRow(vehicleId: string, reports: readonly Analysed[]): VehicleEnergyRow {
  const sum = (values: readonly number[]) => values.reduce((total, value) => total + value, 0);
  // Energy without a kind, such as AdBlue, lands in neither list. Its cost stays out of the spend,
  // while its emissions and its receipt still count in the row.
  const ofKind = (kind: "fossil" | "electric") => reports.filter(({ energyType }) => energyKind(energyType) === kind);
  const spendOf = (some: readonly Analysed[]) => sum(some.map(({ grossAmountCents }) => grossAmountCents));
  const quantityOf = (some: readonly Analysed[]) => sum(some.map(({ quantity }) => quantity));
  // A missing reading becomes an empty array, which flatMap drops. Math.min would take null for 0
  // and report the whole odometer as distance.
  const readings = reports.flatMap(({ odometerValue }) => odometerValue ?? []);
  const [fossil, electric] = [ofKind("fossil"), ofKind("electric")];
  const spend = { fossilSpendCents: spendOf(fossil), electricSpendCents: spendOf(electric) };
  const totalSpendCents = spend.fossilSpendCents + spend.electricSpendCents;
  // The span between the lowest and the highest reading, whatever the order of the receipts: 1_000
  // and 1_500 give 500. A single reading gives 0, and the guard keeps an empty list from yielding
  // minus infinity.
  const distanceKm = readings.length > 0 ? Math.max(...readings) - Math.min(...readings) : 0;
  return {
    vehicleId,
    ...spend,
    totalSpendCents,
    estimatedCo2eKg: sum(reports.map(({ energyType, quantity }) => estimateCo2eKg(energyType, quantity))),
    fossilQuantity: quantityOf(fossil),
    electricKwh: quantityOf(electric),
    distanceKm,
    costPerKmCents: costPerKm(totalSpendCents, distanceKm),
    reportCount: reports.length,
    recommendation: recommend({ ...spend, distanceKm }),
  };
}

/** What the fleet's receipts say about its vehicles, those with the dearest fuel first. */
export function analyseFleetEnergy(reports: readonly Analysed[]) {
  // A Map keeps the order in which vehicles first appear, and the stable sort at the end preserves
  // it between equal fuel spend.
  const byVehicle = new Map<string, Analysed[]>();
  for (const report of reports) {
    byVehicle.set(report.fleetVehicleId, [...(byVehicle.get(report.fleetVehicleId) ?? []), report]);
  }
  const rows = [...byVehicle].map(([vehicleId, own]) => vehicleRow(vehicleId, own));
  const sum = (some: readonly VehicleEnergyRow[], read: (row: VehicleEnergyRow) => number) =>
    some.reduce((total, row) => total + read(row), 0);
  const fossilSpend = (row: VehicleEnergyRow) => row.fossilSpendCents;
  const electricSpend = (row: VehicleEnergyRow) => row.electricSpendCents;
  const distance = (row: VehicleEnergyRow) => row.distanceKm;
  // What was spent without a known distance would make every kilometre look dearer than it was.
  const measured = rows.filter(({ distanceKm }) => distanceKm > 0);
  // Divides summed spend by summed distance instead of averaging the vehicles' prices, so a
  // vehicle weighs by its kilometres. Without spenders the distance is 0 and the price null.
  const perKm = (spend: (row: VehicleEnergyRow) => number) => {
    const spenders = measured.filter((row) => spend(row) > 0);
    return costPerKm(sum(spenders, spend), sum(spenders, distance));
  };
  return {
    estimatedCo2eKg: sum(rows, (row) => row.estimatedCo2eKg),
    knownDistanceKm: sum(measured, distance),
    costPerKmCents: costPerKm(
      sum(measured, (row) => row.totalSpendCents),
      sum(measured, distance),
    ),
    fossilCostPerKmCents: perKm(fossilSpend),
    electricCostPerKmCents: perKm(electricSpend),
    fossilSpendCents: sum(rows, fossilSpend),
    electricSpendCents: sum(rows, electricSpend),
    electricVehicleCount: rows.filter((row) => row.electricSpendCents > 0).length,
    replacementCandidateCount: rows.filter(
      (row) => row.fossilSpendCents >= REPLACEMENT_SPEND_CENTS && row.electricSpendCents === 0,
    ).length,
    vehicleRows: rows.toSorted((a, b) => b.fossilSpendCents - a.fossilSpendCents),
  };
}
export type FleetEnergyAnalysis = ReturnType<typeof analyseFleetEnergy>;

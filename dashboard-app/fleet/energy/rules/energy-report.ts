/*
 * Translates the platform's messages for receipts, summaries and exports into records for the app,
 * and holds the tables behind energy types and statuses. The record types are derived from the
 * readers, so a change to a reader's options reaches whoever uses the type. The small lookups
 * share the two tables and cope with values that have no entry, mostly by a fallback.
 */
import { recordReader } from "#app/fleet/vehicles";
import {
  type FleetEnergyReport as EnergyReportMessage,
  FleetEnergyExportSchema,
  FleetEnergyQuantityUnit,
  FleetEnergyReportSchema,
  FleetEnergyReportStatus,
  FleetEnergySummarySchema,
  FleetEnergyType,
} from "#sdk/gen/vehicles/v1/vehicles_pb";
import type { BadgeProps } from "#ui/foundation";

/**
 * A protobuf scalar without presence arrives as empty text or 0 when nobody set it. The fields
 * under emptyIsNull become null in that case, so an odometer of 0 is no reading; absentIsNull
 * names fields that can be missing altogether.
 */
const readReport = recordReader(FleetEnergyReportSchema, {
  emptyIsNull: [
    "driverId",
    "submittedByUserId",
    "relatedOrderId",
    "odometerValue",
    "vendorName",
    "vendorCountry",
    "vendorVatId",
    "stationExternalId",
    "latitude",
    "longitude",
    "coordinateAccuracyMeters",
    "paymentMethod",
    "fuelCardProvider",
    "externalTransactionId",
    "reviewedByUserId",
    "reviewNote",
  ],
  absentIsNull: [
    "occurredAt",
    "reportedAt",
    "netAmountCents",
    "vatAmountCents",
    "vatRateBps",
    "reviewedAt",
    "exportedAt",
    "lockedAt",
    "createdAt",
    "updatedAt",
  ],
});

export function toEnergyReport(message: EnergyReportMessage) {
  // The anomalies are reduced to their number, and a receipt without a currency counts as euros,
  // the currency the form sends.
  const { anomalies, currency, ...report } = readReport(message);
  return { ...report, currency: currency || "EUR", anomalyCount: anomalies.length };
}
/** A fuel or charging receipt of a vehicle. */
export type EnergyReport = ReturnType<typeof toEnergyReport>;

export const toEnergySummary = recordReader(FleetEnergySummarySchema);
/** What the fleet has spent on energy, and where the receipts stand. */
export type EnergySummary = ReturnType<typeof toEnergySummary>;

export const toEnergyExport = recordReader(FleetEnergyExportSchema, {
  emptyIsNull: ["downloadUrl", "checksumSha256"],
  absentIsNull: ["periodStart", "periodEnd", "createdAt", "updatedAt"],
});
/** Receipts that went to accounting together. */
export type EnergyExport = ReturnType<typeof toEnergyExport>;

const { DIESEL, PETROL, ELECTRICITY, ADBLUE, CNG, LNG, HYDROGEN, OTHER } = FleetEnergyType;
const { LITER, KILOWATT_HOUR, KILOGRAM } = FleetEnergyQuantityUnit;

type Energy = {
  key: "diesel" | "petrol" | "electricity" | "adblue" | "cng" | "lng" | "hydrogen" | "other";
  unit: FleetEnergyQuantityUnit;
  /** What a unit of it sets free, with the German mix of electricity. */
  co2eKg: number;
  /**
   * Left out where the energy counts neither as fuel nor as electricity in the spend.
   */
  kind?: "fossil" | "electric";
};

/**
 * Partial, because an unspecified type has no entry; the lookups below therefore use optional
 * access. Each factor belongs to the unit beside it, so 10 litres of diesel give 26.5 kg.
 */
const ENERGIES: Partial<Record<FleetEnergyType, Energy>> = {
  [DIESEL]: { key: "diesel", unit: LITER, co2eKg: 2.65, kind: "fossil" },
  [PETROL]: { key: "petrol", unit: LITER, co2eKg: 2.37, kind: "fossil" },
  [ELECTRICITY]: { key: "electricity", unit: KILOWATT_HOUR, co2eKg: 0.38, kind: "electric" },
  [ADBLUE]: { key: "adblue", unit: LITER, co2eKg: 0.24 },
  [CNG]: { key: "cng", unit: KILOGRAM, co2eKg: 2.74, kind: "fossil" },
  [LNG]: { key: "lng", unit: KILOGRAM, co2eKg: 2.75, kind: "fossil" },
  [HYDROGEN]: { key: "hydrogen", unit: KILOGRAM, co2eKg: 0 },
  [OTHER]: { key: "other", unit: LITER, co2eKg: 0 },
};

/** What a user can choose. */
export const ENERGY_TYPES: readonly FleetEnergyType[] = [
  DIESEL,
  PETROL,
  ELECTRICITY,
  ADBLUE,
  CNG,
  LNG,
  HYDROGEN,
  OTHER,
];

export const energyTypeKey = (type: FleetEnergyType) => ENERGIES[type]?.key ?? "unspecified";
/**
 * Falls back to litres, so a form always has a unit to send.
 */
export const defaultEnergyUnit = (type: FleetEnergyType) => ENERGIES[type]?.unit ?? LITER;
/**
 * Undefined both for a type without a kind and for a type without an entry, so callers must
 * compare with the kind they want.
 */
export const energyKind = (type: FleetEnergyType) => ENERGIES[type]?.kind;
/**
 * Expects the quantity in the unit of the type's entry: 100 kWh of electricity give 38 kg. A type
 * without an entry adds 0 instead of turning a sum into NaN.
 */
export const estimateCo2eKg = (type: FleetEnergyType, quantity: number) => (ENERGIES[type]?.co2eKg ?? 0) * quantity;

/**
 * Whatever is neither kilowatt-hours nor kilograms reads as litres, an unspecified unit included.
 */
export const energyUnitKey = (unit: FleetEnergyQuantityUnit) =>
  unit === KILOWATT_HOUR ? "kilowattHour" : unit === KILOGRAM ? "kilogram" : "liter";

type StatusKey = "draft" | "submitted" | "inReview" | "approved" | "rejected" | "exported" | "locked" | "unspecified";

/**
 * Pairs of text key and badge variant. A status added to the enum needs a pair here, or it shows
 * as unspecified.
 */
const STATUSES: Partial<Record<FleetEnergyReportStatus, [StatusKey, BadgeProps["variant"]]>> = {
  [FleetEnergyReportStatus.DRAFT]: ["draft", "secondary"],
  [FleetEnergyReportStatus.SUBMITTED]: ["submitted", "warning"],
  [FleetEnergyReportStatus.IN_REVIEW]: ["inReview", "warning"],
  [FleetEnergyReportStatus.APPROVED]: ["approved", "success"],
  [FleetEnergyReportStatus.REJECTED]: ["rejected", "destructive"],
  [FleetEnergyReportStatus.EXPORTED]: ["exported", "info"],
  [FleetEnergyReportStatus.LOCKED]: ["locked", "secondary"],
};

export function energyStatusLook(status: FleetEnergyReportStatus) {
  // The const assertion keeps the fallback a pair of literals, so that both parts fit the types of
  // the table's entries.
  const [key, variant] = STATUSES[status] ?? (["unspecified", "secondary"] as const);
  return { key, variant };
}

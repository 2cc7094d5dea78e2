/*
 * Holds the receipt form's starting values, its checks and its translation into a request. The
 * form keeps gaps as null or empty text, energyFormProblems names the gaps that block sending, and
 * toEnergyReportRequest fills the others with defaults. The request function does not check
 * anything itself, so the problems have to be empty before it is called.
 */
import type { MessageInitShape } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { DISPLAY_TIME_ZONE, formatZonedLocalDateTime, zonedLocalToUtc } from "#app/runtime";
import {
  type FleetEnergyReportSchema,
  FleetEnergyReportSource,
  FleetEnergyReportStatus,
  FleetEnergyType,
  OdometerUnit,
} from "#sdk/gen/vehicles/v1/vehicles_pb";
import { defaultEnergyUnit } from "./energy-report";

/** A receipt as it is typed. */
export type EnergyForm = {
  vehicleId: string;
  /**
   * May stay empty; no problem is reported for it.
   */
  driverId: string;
  energyType: FleetEnergyType;
  quantity: number | null;
  /** In units of the currency. */
  grossAmount: number | "";
  odometer: number | null;
  /** Local date and time. */
  occurredAt: string;
  vendorName: string;
  vendorCountry: string;
  latitude: number | null;
  longitude: number | null;
};

/**
 * A fresh form already has its date, in the display time zone, and lacks vehicle, quantity and
 * amount.
 */
export const newEnergyForm = (now: Date): EnergyForm => ({
  vehicleId: "",
  driverId: "",
  energyType: FleetEnergyType.DIESEL,
  quantity: null,
  grossAmount: "",
  odometer: null,
  occurredAt: formatZonedLocalDateTime(now, DISPLAY_TIME_ZONE),
  vendorName: "",
  vendorCountry: "DE",
  latitude: null,
  longitude: null,
});

export type EnergyFormProblem = "vehicleRequired" | "quantityPositive" | "costNonNegative" | "occurredAtRequired";

/** What the receipt lacks, in the order of the form. */
export function energyFormProblems(form: EnergyForm): EnergyFormProblem[] {
  const { vehicleId, quantity, grossAmount, occurredAt } = form;
  // Each entry is a problem or false, and the order of the entries is the order of the answer.
  // Null, 0 and NaN all fail as a quantity, whereas an amount of 0 passes because a receipt may be
  // free.
  const problems: (EnergyFormProblem | false)[] = [
    !vehicleId.trim() && "vehicleRequired",
    !(quantity && quantity > 0) && "quantityPositive",
    (grossAmount === "" || grossAmount < 0) && "costNonNegative",
    // Accounting takes receipts by month.
    !zonedLocalToUtc(occurredAt, DISPLAY_TIME_ZONE) && "occurredAtRequired",
  ];
  return problems.filter((problem) => problem !== false);
}

/** A receipt that the fleet itself hands in. */
export function toEnergyReportRequest(
  form: EnergyForm,
  organizationId: string,
): MessageInitShape<typeof FleetEnergyReportSchema> {
  // The same conversion as in the check, so a date that passed there is present here; otherwise
  // the field is left out.
  const occurredAt = zonedLocalToUtc(form.occurredAt, DISPLAY_TIME_ZONE);
  // Missing numbers go out as 0, which toEnergyReport reads back as null for odometer and
  // coordinates. The amount is rounded before BigInt, which throws on fractions: 19.99 * 100 falls
  // just short of 1999.
  return {
    organizationId,
    fleetVehicleId: form.vehicleId.trim(),
    driverId: form.driverId.trim(),
    source: FleetEnergyReportSource.FLEET_OPERATOR,
    status: FleetEnergyReportStatus.SUBMITTED,
    energyType: form.energyType,
    quantity: form.quantity ?? 0,
    quantityUnit: defaultEnergyUnit(form.energyType),
    odometerValue: form.odometer ?? 0,
    odometerUnit: OdometerUnit.KILOMETER,
    ...(occurredAt && { occurredAt: timestampFromDate(occurredAt) }),
    vendorName: form.vendorName.trim(),
    vendorCountry: form.vendorCountry.trim() || "DE",
    latitude: form.latitude ?? 0,
    longitude: form.longitude ?? 0,
    currency: "EUR",
    grossAmountCents: BigInt(Math.round(Number(form.grossAmount) * 100)),
  };
}

/*
 * Turns the values of an inspection form into the fields of a report, with at most one finding.
 * The result sets the severity of that finding, and the entered texts decide whether it is
 * included at all.
 */
import {
  VehicleDamageSeverity,
  VehicleDamageType,
  VehicleInspectionResult,
  type VehicleInspectionType,
} from "#sdk/gen/vehicles/v1/vehicles_pb";

/** An inspection as it is entered. */
export type InspectionEntry = {
  inspectionType: VehicleInspectionType;
  result: VehicleInspectionResult;
  /**
   * Null when no reading was entered; it is passed on as null, not as 0.
   */
  odometer: number | null;
  notes: string;
  /**
   * When false, component and description are ignored even if they still hold text.
   */
  hasFinding: boolean;
  component: string;
  description: string;
  safetyAffecting: boolean;
};

export type InspectionReport = ReturnType<typeof toInspectionReport>;

/** What is wrong with an unsafe vehicle weighs more. A defect without a word is none. */
export function toInspectionReport(
  { inspectionType, result, odometer, notes, hasFinding, component, description, safetyAffecting }: InspectionEntry,
  signatureAttestation: string,
) {
  const isUnsafe = result === VehicleInspectionResult.UNSAFE;
  const finding = {
    damageType: VehicleDamageType.OTHER,
    severity: isUnsafe ? VehicleDamageSeverity.MODERATE : VehicleDamageSeverity.MINOR,
    safetyAffecting,
    component,
    description,
  };
  // Spaces alone do not count as a description. Trimming serves this check only; the finding
  // carries the texts as typed.
  const isDescribed = hasFinding && (component.trim() || description.trim());
  return {
    inspectionType,
    result,
    odometerValue: odometer,
    notes,
    signatureAttestation,
    findings: isDescribed ? [finding] : [],
  };
}

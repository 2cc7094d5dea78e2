/*
 * Ties the numbers of the vehicle service's enums to translation keys, one map for each subject.
 * careLabelKey picks the map by subject, looks the number up and falls back to a general key, so
 * its callers get a key for any number. The types are derived from the maps, so a new entry or
 * subject widens them without further edits. The entries are const because their keys would
 * otherwise be typed as plain strings, and a mistyped key would go unnoticed.
 */
import {
  VehicleDamageStatus as DamageStatus,
  VehicleDamageType as DamageType,
  VehicleDocumentStatus as DocumentStatus,
  VehicleDocumentType as DocumentType,
  VehicleEnergyClass as EnergyClass,
  VehicleInspectionResult as InspectionResult,
  VehicleInspectionType as InspectionType,
  DispatchEligibilityBlocker as Reason,
  VehicleDamageSeverity as Severity,
} from "#sdk/gen/vehicles/v1/vehicles_pb";

/** The keys of `vehicleDetail` that name what the platform sends as numbers, in the order in which choices show them. */
export const CARE_LABELS = {
  damageType: new Map([
    [DamageType.BODY, "damageType.body"],
    [DamageType.GLASS, "damageType.glass"],
    [DamageType.TIRE, "damageType.tire"],
    [DamageType.INTERIOR, "damageType.interior"],
    [DamageType.MECHANICAL, "damageType.mechanical"],
    [DamageType.CARGO_AREA, "damageType.cargoArea"],
    [DamageType.ACCIDENT, "damageType.accident"],
    [DamageType.OTHER, "damageType.other"],
  ] as const),
  damageSeverity: new Map([
    [Severity.MINOR, "damageSeverity.minor"],
    [Severity.MODERATE, "damageSeverity.moderate"],
    [Severity.MAJOR, "damageSeverity.major"],
    [Severity.CRITICAL, "damageSeverity.critical"],
  ] as const),
  damageStatus: new Map([
    [DamageStatus.REPORTED, "damageStatus.reported"],
    [DamageStatus.IN_REVIEW, "damageStatus.inReview"],
    [DamageStatus.ACCEPTED, "damageStatus.accepted"],
    [DamageStatus.REJECTED, "damageStatus.rejected"],
    [DamageStatus.REPAIR_SCHEDULED, "damageStatus.repairScheduled"],
    [DamageStatus.IN_REPAIR, "damageStatus.inRepair"],
    [DamageStatus.RESOLVED, "damageStatus.resolved"],
    [DamageStatus.CLOSED, "damageStatus.closed"],
  ] as const),
  documentType: new Map([
    [DocumentType.REGISTRATION, "documentType.registration"],
    [DocumentType.INSURANCE, "documentType.insurance"],
    [DocumentType.INSPECTION, "documentType.inspection"],
    [DocumentType.SAFETY_INSPECTION, "documentType.safetyInspection"],
    [DocumentType.UVV, "documentType.uvv"],
    [DocumentType.LICENSE, "documentType.license"],
    [DocumentType.OTHER, "documentType.other"],
  ] as const),
  documentStatus: new Map([
    [DocumentStatus.PENDING, "documentStatus.pending"],
    [DocumentStatus.APPROVED, "documentStatus.approved"],
    [DocumentStatus.REJECTED, "documentStatus.rejected"],
    [DocumentStatus.EXPIRED, "documentStatus.expired"],
    [DocumentStatus.ARCHIVED, "documentStatus.archived"],
  ] as const),
  inspectionType: new Map([
    [InspectionType.PRE_TRIP, "inspectionType.preTrip"],
    [InspectionType.POST_TRIP, "inspectionType.postTrip"],
    [InspectionType.PERIODIC, "inspectionType.periodic"],
    [InspectionType.AD_HOC, "inspectionType.adHoc"],
  ] as const),
  inspectionResult: new Map([
    [InspectionResult.SAFE, "inspectionResult.safe"],
    [InspectionResult.DEFECTS_FOUND, "inspectionResult.defectsFound"],
    [InspectionResult.UNSAFE, "inspectionResult.unsafe"],
  ] as const),
  energyClass: new Map([
    [EnergyClass.DIESEL, "energy.diesel"],
    [EnergyClass.PETROL, "energy.petrol"],
    [EnergyClass.HYBRID, "energy.hybrid"],
    [EnergyClass.ELECTRIC, "energy.electric"],
    [EnergyClass.CNG, "energy.cng"],
    [EnergyClass.LNG, "energy.lng"],
    [EnergyClass.HYDROGEN, "energy.hydrogen"],
    [EnergyClass.OTHER, "energy.other"],
  ] as const),
  reason: new Map([
    [Reason.VEHICLE_INACTIVE, "reasons.vehicleInactive"],
    [Reason.VEHICLE_BLOCKED, "reasons.vehicleBlocked"],
    [Reason.VEHICLE_IN_MAINTENANCE, "reasons.vehicleInMaintenance"],
    [Reason.CRITICAL_DAMAGE_OPEN, "reasons.criticalDamageOpen"],
    [Reason.REQUIRED_DOCUMENT_EXPIRED, "reasons.requiredDocumentExpired"],
    [Reason.REQUIRED_DOCUMENT_MISSING, "reasons.requiredDocumentMissing"],
    [Reason.REQUIRED_DOCUMENT_REJECTED, "reasons.requiredDocumentRejected"],
  ] as const),
};

/**
 * Follows the table: a map added there is a valid subject at once.
 */
export type CareSubject = keyof typeof CARE_LABELS;
/**
 * Takes the value side of a map, which here holds the translation keys, not the side that Map
 * itself calls its keys. Given a union of maps, it works through them one by one and yields the
 * union of their texts.
 */
type KeysOf<Labels> = Labels extends Map<unknown, infer Key> ? Key : never;

/** The key of a value's name; what is not known yet has a word for that. */
export function careLabelKey(
  subject: CareSubject,
  value: number,
): KeysOf<(typeof CARE_LABELS)[CareSubject]> | "unknown" | "reasons.unspecified" {
  // The maps have different enums as their key types, so the wider type is needed to look up a
  // plain number in whichever one was picked. It also has no set, which keeps the shared table
  // from being changed here.
  const labels: ReadonlyMap<number, KeysOf<(typeof CARE_LABELS)[CareSubject]>> = CARE_LABELS[subject];
  // A number without an entry, such as one the service has added since, does not fail. For
  // "reason" it gives "reasons.unspecified", so a blocker still reads as a reason; for
  // "damageType" and the other subjects it gives "unknown".
  return labels.get(value) ?? (subject === "reason" ? "reasons.unspecified" : "unknown");
}

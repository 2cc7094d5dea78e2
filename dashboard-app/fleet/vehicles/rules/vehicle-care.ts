import {
  FleetVehicleDamageAttachmentSchema,
  FleetVehicleDamageCaseSchema,
  FleetVehicleDispatchEligibilitySchema,
  FleetVehicleDocumentSchema,
  FleetVehicleInspectionFindingSchema,
  FleetVehicleInspectionSchema,
  FleetVehicleRouteReadinessSchema,
} from "#sdk/gen/vehicles/v1/vehicles_pb";
import { recordReader } from "./record-reader";

export const toEligibility = recordReader(FleetVehicleDispatchEligibilitySchema);
/** Whether dispatch may use a vehicle now. */
export type FleetVehicleDispatchEligibility = ReturnType<typeof toEligibility>;

export const toRouteReadiness = recordReader(FleetVehicleRouteReadinessSchema, {
  emptyIsNull: ["recommendation"],
  absentIsNull: ["evaluatedAt"],
});
/** Whether the energy of a vehicle suffices for a route. */
export type FleetVehicleRouteReadiness = ReturnType<typeof toRouteReadiness>;

export const toDamageCase = recordReader(FleetVehicleDamageCaseSchema, {
  emptyIsNull: ["reportedByUserId", "reportedByDriverId", "relatedOrderId", "description", "resolvedByUserId"],
});
/** A damage from its report to its repair. */
export type FleetVehicleDamageCase = ReturnType<typeof toDamageCase>;

export const toDamageAttachment = recordReader(FleetVehicleDamageAttachmentSchema);
export type FleetVehicleDamageAttachment = ReturnType<typeof toDamageAttachment>;

export const toInspection = recordReader(FleetVehicleInspectionSchema, {
  emptyIsNull: [
    "driverId",
    "performedByUserId",
    "relatedOrderId",
    "signedByUserId",
    "signatureAttestation",
    "notes",
    "odometerValue",
  ],
});
/** A check of a vehicle, signed by whoever did it. */
export type FleetVehicleInspection = ReturnType<typeof toInspection>;

export const toInspectionFinding = recordReader(FleetVehicleInspectionFindingSchema, {
  emptyIsNull: ["component", "description", "photoUrl", "damageCaseId"],
});
export type FleetVehicleInspectionFinding = ReturnType<typeof toInspectionFinding>;

export const toVehicleDocument = recordReader(FleetVehicleDocumentSchema, {
  emptyIsNull: ["jurisdictionCountry", "fileUrl", "reviewedByUserId", "rejectionReason", "createdByUserId"],
});
/** A paper of a vehicle, such as its registration. */
export type FleetVehicleDocument = ReturnType<typeof toVehicleDocument>;

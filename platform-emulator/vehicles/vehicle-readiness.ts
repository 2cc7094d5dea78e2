/*
 * Judges whether a vehicle can be sent out from its status, its open damages and the expiry of its
 * documents. openMatters gathers the findings, dispatchEligibility turns them into blocking and
 * warning reasons with counts, and isVehicleReady reduces these to yes or no for one organization.
 * No verdict is stored: each call reads the store and the backend's clock again, so an answer can
 * change with time alone.
 */
import { create } from "@bufbuild/protobuf";
import { timestampDate } from "@bufbuild/protobuf/wkt";
import {
  DispatchEligibilityBlocker,
  type FleetVehicle,
  type FleetVehicleDispatchEligibility,
  FleetVehicleDispatchEligibilitySchema,
  FleetVehicleStatus,
  VehicleDamageSeverity,
  VehicleDamageStatus,
  VehicleDocumentStatus,
} from "#sdk/gen/vehicles/v1/vehicles_pb";
import type { Backend } from "../backend";

/**
 * Rejected cases count here too. A case in one of these three states drops out of the open
 * damages, even a critical one.
 */
const REPAIRED = [VehicleDamageStatus.RESOLVED, VehicleDamageStatus.CLOSED, VehicleDamageStatus.REJECTED];

/**
 * A status without an entry gives undefined, which dispatchEligibility filters out. isVehicleReady
 * is stricter and accepts OPERATIONAL alone.
 */
const STATUS_BLOCKERS: Partial<Record<FleetVehicleStatus, DispatchEligibilityBlocker>> = {
  [FleetVehicleStatus.INACTIVE]: DispatchEligibilityBlocker.VEHICLE_INACTIVE,
  [FleetVehicleStatus.BLOCKED]: DispatchEligibilityBlocker.VEHICLE_BLOCKED,
  [FleetVehicleStatus.MAINTENANCE]: DispatchEligibilityBlocker.VEHICLE_IN_MAINTENANCE,
};

/** Damages and papers of a vehicle that still need somebody. */
export function openMatters({ store, clock }: Backend, vehicleId: string) {
  const now = clock.now();
  const damages = store.damageCases.list(vehicleId).filter(({ status }) => !REPAIRED.includes(status));
  const documents = store.vehicleDocuments.list(vehicleId);
  // The lists overlap: critical is part of damages, and a document can be both expired and
  // rejected. Without expiresAt a document does not expire; one that expires exactly now already
  // has.
  return {
    damages,
    critical: damages.filter(({ severity }) => severity === VehicleDamageSeverity.CRITICAL),
    expired: documents.filter(({ expiresAt }) => expiresAt && timestampDate(expiresAt) <= now),
    rejected: documents.filter(({ status }) => status === VehicleDocumentStatus.REJECTED),
    documents,
  };
}

/** Whether dispatch may use a vehicle now. Damages and old papers of a usable vehicle only warn. */
export function dispatchEligibility(backend: Backend, vehicle: FleetVehicle): FleetVehicleDispatchEligibility {
  const { critical, expired, rejected } = openMatters(backend, vehicle.id);
  // One reason for each kind, however many cases there are: a blocked vehicle with two critical
  // damages gets two reasons, and the count of 2 stands in its own field.
  const blockingReasons = [
    STATUS_BLOCKERS[vehicle.status],
    critical.length > 0 ? DispatchEligibilityBlocker.CRITICAL_DAMAGE_OPEN : undefined,
    expired.length > 0 ? DispatchEligibilityBlocker.REQUIRED_DOCUMENT_EXPIRED : undefined,
  ].filter((blocker) => blocker !== undefined);
  return create(FleetVehicleDispatchEligibilitySchema, {
    organizationId: vehicle.organizationId,
    fleetVehicleId: vehicle.id,
    eligible: blockingReasons.length === 0,
    vehicleStatus: vehicle.status,
    blockingReasons,
    warningReasons: rejected.length > 0 ? [DispatchEligibilityBlocker.REQUIRED_DOCUMENT_REJECTED] : [],
    expiredDocumentCount: expired.length,
    criticalOpenDamageCount: critical.length,
    rejectedDocumentCount: rejected.length,
  });
}

/** Whether a fleet may send this vehicle of its own out now. */
export function isVehicleReady(backend: Backend, vehicle: FleetVehicle | undefined, organizationId: string): boolean {
  // A missing vehicle ends here as well, because undefined differs from the organization's id.
  // That is why the status can be read without another check.
  if (vehicle?.organizationId !== organizationId || vehicle.status !== FleetVehicleStatus.OPERATIONAL) return false;
  return dispatchEligibility(backend, vehicle).eligible;
}

/*
 * Turns whatever was thrown while accepting a job into one kind that callers can branch on. The
 * value is unwrapped and made a ConnectError; a failed precondition is then explained by its
 * details, and other failures by their code or else by an HTTP status. The kind in turn decides
 * whether another try makes sense.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { errorReasons } from "#app/runtime";

/**
 * Ids that the server did not send are empty strings here, so test for emptiness and not for
 * undefined.
 */
export type VehicleSwitch = { driverVehicleId: string; vehicleTypeId: string; requiredVehicleTypeId: string };

/**
 * The kind tells which ids exist, so it must be checked before they are read.
 */
type Reason =
  | { kind: "debt_limit" | "state_conflict" | "stale_version" | "permission" | "terminal_availability" | "retryable" }
  | ({ kind: "vehicle_switch_required" } & VehicleSwitch)
  | ({ kind: "vehicle_switch_after_tour"; tourDriverVehicleId: string } & VehicleSwitch)
  | { kind: "vehicle_unsuitable"; requiredVehicleTypeId: string };

/** Why a driver did not get a job. */
export type DriverAcceptanceFailure = { code: Code } & Reason;

export type DriverAcceptanceFailureKind = DriverAcceptanceFailure["kind"];

/**
 * The null check is needed because typeof null is "object" too.
 */
const isObject = (value: unknown): value is Record<string, unknown> => typeof value === "object" && value !== null;

const kindsByCode: Partial<Record<Code, "stale_version" | "permission" | "terminal_availability">> = {
  [Code.Aborted]: "stale_version",
  [Code.PermissionDenied]: "permission",
  [Code.NotFound]: "terminal_availability",
  [Code.AlreadyExists]: "terminal_availability",
};

/**
 * Keyed by unknown so that any status can be looked up unchecked. Only numbers match: the text
 * "409" finds nothing.
 */
const kindsByStatus = new Map<unknown, "state_conflict" | "stale_version" | "permission" | "terminal_availability">([
  [412, "state_conflict"],
  [409, "stale_version"],
  [403, "permission"],
  [404, "terminal_availability"],
]);

/** Tells from any failure why a job could not be accepted. */
export function classifyDriverAcceptanceError(thrown: unknown): DriverAcceptanceFailure {
  // Some errors carry the real one in data. One level is unwrapped, and the outer value is kept
  // for its status.
  const inner = isObject(thrown) && thrown.data instanceof ConnectError ? thrown.data : thrown;
  const failure = toConnectError(inner);
  const { code } = failure;
  // Decided before any status is looked at, since only the details tell these refusals apart.
  if (code === Code.FailedPrecondition) return { code, ...reasonOf(failure) };
  // A plain error with status 409 becomes Code.Unknown, which has no entry, so the status makes it
  // stale_version. With status 500 neither table answers and it is retryable. The code returned
  // stays Unknown in both cases.
  const kind = kindsByCode[code] ?? (isObject(thrown) ? kindsByStatus.get(thrown.status) : undefined);
  return { code, kind: kind ?? "retryable" };
}

function toConnectError(value: unknown): ConnectError {
  // Requests that were broken off come as errors of the browser.
  const isBrokenOff = isObject(value) && (value.name === "AbortError" || value.name === "TimeoutError");
  return isBrokenOff ? new ConnectError(String(value.message ?? ""), Code.Canceled) : ConnectError.from(value);
}

/** The first detail that names a reason we know decides. */
function reasonOf(failure: ConnectError): Reason {
  // A reason without a case below falls out of the switch, and the loop goes on to the next
  // detail.
  for (const { reason, metadata } of errorReasons(failure)) {
    const text = (name: string) => metadata[name]?.trim() ?? "";
    const requiredVehicleTypeId = text("required_vehicle_type_id");
    const vehicle = {
      driverVehicleId: text("driver_vehicle_id"),
      vehicleTypeId: text("vehicle_type_id"),
      requiredVehicleTypeId,
    };
    switch (reason) {
      case "MARKETPLACE_DEBT_LIMIT_REACHED":
        return { kind: "debt_limit" };
      case "DRIVER_VEHICLE_SWITCH_REQUIRED":
        // Without an id there is no vehicle to switch to, so the refusal becomes a final one.
        return vehicle.driverVehicleId
          ? { kind: "vehicle_switch_required", ...vehicle }
          : { kind: "vehicle_unsuitable", requiredVehicleTypeId };
      case "DRIVER_VEHICLE_SWITCH_AFTER_TOUR":
        return {
          kind: "vehicle_switch_after_tour",
          ...vehicle,
          tourDriverVehicleId: text("tour_driver_vehicle_id"),
        };
      case "DRIVER_VEHICLE_UNSUITABLE":
        return { kind: "vehicle_unsuitable", requiredVehicleTypeId };
    }
  }
  // Reached when there are no details or none with a known reason.
  return { kind: "state_conflict" };
}

/**
 * Left out are stale_version, retryable and both vehicle switches, where a later or changed
 * attempt can still succeed.
 */
const FINAL_KINDS: readonly DriverAcceptanceFailureKind[] = [
  "terminal_availability",
  "state_conflict",
  "permission",
  "debt_limit",
  "vehicle_unsuitable",
];

/** Whether trying again is of no use. */
export const isFinalDriverAcceptanceFailure = ({ kind }: Pick<DriverAcceptanceFailure, "kind">): boolean =>
  FINAL_KINDS.includes(kind);

/**
 * Trimmed so that " o1 " and "o1" share the key "accept:o1".
 */
export const driverAcceptanceKey = (orderId: string): string => `accept:${orderId.trim()}`;

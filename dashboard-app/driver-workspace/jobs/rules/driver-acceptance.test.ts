/*
 * Checks how thrown values are turned into a kind of refusal, and which kinds are final. A helper
 * builds errors with the details a server would attach, and a table pairs each error with its
 * expected kind and finality.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { expect, it } from "vitest";
import {
  classifyDriverAcceptanceError,
  driverAcceptanceKey,
  isFinalDriverAcceptanceFailure,
} from "./driver-acceptance";

/** A refusal as it arrives over the network: the details carry their JSON form. */
function refused(...infos: { reason?: string; metadata?: Record<string, unknown>; type?: string }[]) {
  const error = new ConnectError("no", Code.FailedPrecondition);
  // The type is split off, so that debug holds just the reason and metadata. Passing another type
  // gives a detail that must be passed over.
  error.details = infos.map(({ type = "google.rpc.ErrorInfo", ...debug }) => ({
    type,
    value: new Uint8Array(),
    debug: debug as never,
  }));
  return error;
}

const unsuitable = { reason: "DRIVER_VEHICLE_UNSUITABLE" };
const debt = { reason: "MARKETPLACE_DEBT_LIMIT_REACHED" };
/**
 * The id is unknown so that a number can be tried as well. The spaces around the type show that
 * values are trimmed.
 */
const switchTo = (driver_vehicle_id: unknown) => ({
  reason: "DRIVER_VEHICLE_SWITCH_REQUIRED",
  metadata: { driver_vehicle_id, required_vehicle_type_id: " van " },
});

// The order of details counts: OTHER is skipped, then the first known reason wins over the next. A
// switch whose vehicle id is the number 7 ends as unsuitable, and a 404 status does not outweigh a
// failed precondition.
it.each([
  [refused(), "state_conflict", true],
  [refused({ ...debt, type: "google.rpc.Help" }), "state_conflict", true],
  [refused({ reason: "OTHER" }, unsuitable, debt), "vehicle_unsuitable", true],
  [refused(debt, unsuitable), "debt_limit", true],
  [refused(switchTo(" v1 ")), "vehicle_switch_required", false],
  [refused(switchTo(7)), "vehicle_unsuitable", true],
  [refused({ reason: "DRIVER_VEHICLE_SWITCH_AFTER_TOUR" }), "vehicle_switch_after_tour", false],
  [Object.assign(refused(), { status: 404 }), "state_conflict", true],
  [new ConnectError("", Code.Aborted), "stale_version", false],
  [{ data: new ConnectError("", Code.NotFound) }, "terminal_availability", true],
  [Object.assign(new Error("x"), { status: 409 }), "stale_version", false],
  [Object.assign(new Error("x"), { status: 500 }), "retryable", false],
  [new DOMException("", "AbortError"), "retryable", false],
  [null, "retryable", false],
])("knows why a job was not given, case %#", (error, kind, isFinal) => {
  const failure = classifyDriverAcceptanceError(error);
  expect([failure.kind, isFinalDriverAcceptanceFailure(failure)]).toEqual([kind, isFinal]);
});

it("keeps the vehicle that the job asks for", () => {
  // The vehicle type is missing from the metadata and so comes out as an empty string, not as
  // undefined.
  expect(classifyDriverAcceptanceError(refused(switchTo(" v1 ")))).toEqual({
    code: Code.FailedPrecondition,
    kind: "vehicle_switch_required",
    driverVehicleId: "v1",
    vehicleTypeId: "",
    requiredVehicleTypeId: "van",
  });
  expect(classifyDriverAcceptanceError(new DOMException("", "TimeoutError")).code).toBe(Code.Canceled);
  expect(driverAcceptanceKey(" o1 ")).toBe("accept:o1");
});

/*
 * Checks three rules that work without a server: the external driver's next step, the shipment
 * numbers of a tour from typed text to sent input and label, and the switch between overlays. Each
 * test feeds plain values or a created message into the functions and compares what comes back.
 */
import { create } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import { OrderExecutionAction, OrderExecutionSchema, WaypointKind } from "#sdk/gen/orders/v1/order_pb";
import { nextExclusiveOverlay } from "./exclusive-overlay";
import { nextExternalExecutionStep } from "./external-execution-step";
import {
  buildExternalTmsReferenceInput,
  draftExternalTmsReference,
  parseShipmentNumbers,
  setStopShipmentNumbers,
  stopShipmentLabel,
} from "./external-tms-reference";

const pickup = { kind: WaypointKind.PICKUP, index: 0, waypointId: "w0" };
const dropoff = { kind: WaypointKind.DROPOFF, index: 1, waypointId: "w1" };

// Columns are the expected label, whether the job is acknowledged, the next waypoint and the last
// one reached. The first row has a next waypoint as well, which shows that acknowledging goes
// first.
it.each([
  ["acknowledge", false, dropoff, pickup],
  ["complete", true, dropoff, dropoff],
  ["arrived", true, dropoff, pickup],
  [undefined, true, undefined, dropoff],
])("an external driver's next step is %s", (label, assignmentAcknowledged, nextWaypoint, lastArrivedWaypoint) => {
  const routeProgress = { nextWaypoint, lastArrivedWaypoint };
  const execution = create(OrderExecutionSchema, { assignmentAcknowledged, routeProgress });
  expect(nextExternalExecutionStep(execution)?.label).toBe(label);
  if (label === "complete") {
    expect(nextExternalExecutionStep(execution)?.action).toBe(OrderExecutionAction.COMPLETED);
  }
});

it("keeps the shipment numbers of a customer's tour with their stops", () => {
  // Comma, semicolon and line break all separate, and the second A1 is dropped.
  const numbers = parseShipmentNumbers("A1, B2;A1\nC3");
  expect(numbers).toEqual(["A1", "B2", "C3"]);

  // The spaces around 4711 stay in the draft and go only when the input is built.
  const typed = setStopShipmentNumbers(draftExternalTmsReference(undefined, " 4711 "), "form-2", numbers);
  const sent = buildExternalTmsReferenceInput(typed, ["form-1", "form-2"], " Spedion ");
  // "form-2" is second in the list of stops, hence index 1; "form-1" has no numbers and is left
  // out.
  expect(sent).toEqual({
    system: "Spedion",
    tourNumber: "4711",
    stops: [{ waypointIndex: 1, shipmentNumbers: ["A1", "B2", "C3"] }],
  });
  // The only stop with numbers has left the form, so the whole reference is dropped.
  expect(buildExternalTmsReferenceInput(typed, ["form-1"])).toBeUndefined();
  expect(setStopShipmentNumbers(typed, "form-2", [" "])?.stops).toEqual([]);

  const stored = {
    system: "",
    tourNumber: "4711",
    stops: [{ waypointId: "w1", waypointIndex: 0, shipmentNumbers: ["A1"] }],
  };
  // The id finds the stop although its stored index is 0 and the one asked for is 1.
  expect(stopShipmentLabel(stored, { waypointId: "w1", waypointIndex: 1 })).toEqual({
    system: "",
    numbers: "A1",
    count: 1,
  });
  expect(stopShipmentLabel(stored, { waypointId: "w2", waypointIndex: 2 })).toBeUndefined();
});

it("opens one overlay at a time", () => {
  expect(nextExclusiveOverlay<string>("labels", { overlay: "issue", open: true })).toBe("issue");
  // Closing an overlay that is not the open one changes nothing.
  expect(nextExclusiveOverlay<string>("labels", { overlay: "issue", open: false })).toBe("labels");
});

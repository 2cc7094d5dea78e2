/*
 * Checks the rules behind the Cloud4Log screens without a server: which stops can be chosen, which
 * legs are possible, and how archive states and error codes are put into words.
 */
import { create } from "@bufbuild/protobuf";
import { Code, ConnectError } from "@connectrpc/connect";
import { expect, it } from "vitest";
import { DocumentRenderStatus } from "#sdk/gen/documents/v1/documents_pb";
import { OrderSchema, WaypointKind } from "#sdk/gen/orders/v1/order_pb";
import { cloud4logErrorKind, cloud4logLeg, cloud4logNoteStatus, isCloud4LogLeg, listCloud4LogStops } from "./cloud4log";

const stop = (index: number, waypointId: string) => ({ waypoint: { kind: WaypointKind.STOP, index, waypointId } });

it("names the stops that the order knows, and the legs between them", () => {
  // The first id that isn't empty wins, searched in activities, then time windows, then goods:
  // stop 1 skips "" and takes "w1" before "late". Stop 2 has only a reference of kind PICKUP, so
  // it is left out, yet D keeps position 3.
  const order = create(OrderSchema, {
    pickup: { address: "A" },
    stops: [{ address: "B" }, { address: "C" }, { address: "D" }],
    dropoff: { address: "E" },
    stopActivities: [stop(1, ""), { waypoint: { kind: WaypointKind.PICKUP, index: 2, waypointId: "wrong" } }],
    waypointTimeWindows: [stop(1, "w1")],
    goodsAllocations: [stop(1, "late"), stop(3, "w3")],
  });
  const stops = listCloud4LogStops(order);
  expect(stops.map(({ position, waypointId, address }) => `${position} ${waypointId} ${address}`)).toEqual([
    "0 pickup A",
    "1 w1 B",
    "3 w3 D",
    "4 dropoff E",
  ]);
  // Positions 0 and 1 are shown as 1 and 2.
  expect(cloud4logLeg({ pickupWaypointId: "pickup", deliveryWaypointId: "w1" }, stops)).toBe("1 → 2");
  expect(cloud4logLeg({ pickupWaypointId: "pickup", deliveryWaypointId: "gone" }, stops)).toBeNull();
  expect([
    isCloud4LogLeg(stops[1], stops[0]),
    isCloud4LogLeg(undefined, stops[1]),
    isCloud4LogLeg(stops[0], stops[1]),
  ]).toEqual([false, false, true]);
});

it.each([
  [DocumentRenderStatus.FINAL, "ready"],
  [DocumentRenderStatus.RETRY_WAIT, "preparing"],
  [DocumentRenderStatus.FAILED, "failed"],
])("a note in state %s is %s", (archiveState, status) => {
  expect(cloud4logNoteStatus({ archiveState })).toBe(status);
});

// A deadline has no entry in the table and falls back to "unavailable". Something not found reads
// like something not allowed.
it.each([
  [Code.Aborted, "changed"],
  [Code.NotFound, "forbidden"],
  [Code.DeadlineExceeded, "unavailable"],
])("code %s is %s", (code, kind) => {
  expect(cloud4logErrorKind(new ConnectError("refused", code))).toBe(kind);
});

import { Code, ConnectError } from "@connectrpc/connect";
import type { Cloud4LogDeliveryNote } from "#sdk/gen/documents/v1/cloud4log_pb";
import { DocumentRenderStatus } from "#sdk/gen/documents/v1/documents_pb";
import { type Order, WaypointKind } from "#sdk/gen/orders/v1/order_pb";

type Failure = "changed" | "invalid" | "notReady" | "forbidden" | "limit" | "unavailable";

const FAILURES: Partial<Record<Code, Failure>> = {
  [Code.Aborted]: "changed",
  [Code.InvalidArgument]: "invalid",
  [Code.FailedPrecondition]: "notReady",
  [Code.PermissionDenied]: "forbidden",
  [Code.Unauthenticated]: "forbidden",
  [Code.NotFound]: "forbidden",
  [Code.ResourceExhausted]: "limit",
};

/** Why Cloud4Log did not answer, as the key of the text that says so. */
export const cloud4logErrorKind = (error: unknown): Failure => FAILURES[ConnectError.from(error).code] ?? "unavailable";

/** Names the exchange in which a note lies: only one of them is the real one. */
export const cloud4logEnvironment = (environment: string): "production" | "apitest" =>
  environment === "production" ? "production" : "apitest";

export function cloud4logNoteStatus({ archiveState }: Pick<Cloud4LogDeliveryNote, "archiveState">) {
  if (archiveState === DocumentRenderStatus.FINAL) return "ready";
  return archiveState === DocumentRenderStatus.FAILED ? "failed" : "preparing";
}

/** A stop between which a delivery note moves. The pickup has position 0. */
export type Cloud4LogStop = { position: number; waypointId: string; address: string };

type Route = Pick<
  Order,
  "pickup" | "stops" | "dropoff" | "stopActivities" | "waypointTimeWindows" | "goodsAllocations"
>;

/** The stops that notes can be tied to: those in between only as far as the order names them. */
export function listCloud4LogStops(order: Route): Cloud4LogStop[] {
  const references = [...order.stopActivities, ...order.waypointTimeWindows, ...order.goodsAllocations];
  const idAt = (position: number) =>
    references.find(
      ({ waypoint }) => waypoint?.kind === WaypointKind.STOP && waypoint.index === position && waypoint.waypointId,
    )?.waypoint?.waypointId ?? "";
  const between = order.stops.map(({ address }, index) => ({
    position: index + 1,
    waypointId: idAt(index + 1),
    address,
  }));
  return [
    { position: 0, waypointId: "pickup", address: order.pickup?.address ?? "" },
    ...between.filter(({ waypointId }) => waypointId),
    { position: order.stops.length + 1, waypointId: "dropoff", address: order.dropoff?.address ?? "" },
  ];
}

/** The leg of a note, such as "1 → 3"; nothing when the route has changed since. */
export function cloud4logLeg(
  { pickupWaypointId, deliveryWaypointId }: Pick<Cloud4LogDeliveryNote, "pickupWaypointId" | "deliveryWaypointId">,
  stops: readonly Cloud4LogStop[],
): string | null {
  const ends = [pickupWaypointId, deliveryWaypointId].map((id) => stops.find(({ waypointId }) => waypointId === id));
  return ends.every((stop) => stop !== undefined) ? ends.map(({ position }) => position + 1).join(" → ") : null;
}

/** Whether goods can go from one stop to the other. Both have to be chosen. */
export function isCloud4LogLeg(pickup: Cloud4LogStop | undefined, delivery: Cloud4LogStop | undefined): boolean {
  return pickup !== undefined && delivery !== undefined && delivery.position > pickup.position;
}

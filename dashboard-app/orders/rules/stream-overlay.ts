import { type Timestamp, timestampMs } from "@bufbuild/protobuf/wkt";
import { isRecord } from "#app/runtime";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import type { OrderTrackingStage } from "#sdk/gen/orders/v1/order_pb";
import type { LiveOrder } from "./order-live-event";
import { type EnumToken, trackingStageKey } from "./order-status";

/** For live events that carry nothing else of an order. @public */
export function readTrackingStage(payload: unknown): EnumToken {
  const stage = isRecord(payload) ? payload.trackingStage : undefined;
  return typeof stage === "string" || typeof stage === "number" || stage === null ? stage : undefined;
}

type LiveStatus = Pick<LiveOrder, "status" | "trackingStage" | "etaMinutes"> & { updatedAt?: string | null };

/** An order of a list with what the gateway has reported since the list was read. */
export function applyStreamOverlay<
  Item extends { status: OrderStatus; trackingStage: OrderTrackingStage; updatedAt?: Timestamp },
>(order: Item, overlay: LiveStatus | undefined): Item & { etaMinutes?: number | null } {
  // After a lost connection, the platform's answer can be newer than the last report.
  const isOutdated = order.updatedAt && Date.parse(overlay?.updatedAt ?? "") < timestampMs(order.updatedAt);
  if (!overlay || isOutdated) return order;
  return {
    ...order,
    // An event that only moves the driver says nothing about the status.
    status: overlay.status === OrderStatus.UNSPECIFIED ? order.status : overlay.status,
    trackingStage: trackingStageKey(overlay.trackingStage) ? overlay.trackingStage : order.trackingStage,
    etaMinutes: overlay.etaMinutes,
  };
}

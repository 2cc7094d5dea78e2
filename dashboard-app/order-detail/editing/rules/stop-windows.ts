import { Code, ConnectError } from "@connectrpc/connect";
import type { OrderStop } from "#app/order-creation";
import { waypointIdAt } from "#app/orders";
import { findWaypointTimeWindow, timeWindowInputsEqual, toTimeWindowInput, toWaypointTimeWindows } from "#app/runtime";
import { shows } from "#app/runtime/changes";
import type { TimeWindow } from "#sdk/gen/common/v1/types_pb";
import { type Order, TimeWindowType } from "#sdk/gen/orders/v1/order_pb";

/** The window that one stop is to have; none takes it away. */
export type WaypointWindowUpdate = {
  waypointId: string;
  timeWindow: TimeWindow | undefined;
  windowType: TimeWindowType;
};

export function toWindowUpdate(waypointId: string, window: OrderStop["timeWindow"]): WaypointWindowUpdate {
  const [input] = window ? toWaypointTimeWindows([{ timeWindow: window }]) : [];
  return { waypointId, timeWindow: input?.timeWindow, windowType: input?.windowType ?? TimeWindowType.HARD };
}

/** Whether a stop has the window that it was to get. */
export function hasWindow(order: Order, { waypointId, timeWindow, windowType }: WaypointWindowUpdate): boolean {
  const stored = order.waypointTimeWindows.find(({ waypoint }) => waypoint?.waypointId === waypointId);
  return timeWindow ? shows(stored, { timeWindow, windowType }) : !stored?.timeWindow;
}

/** What has to be stored so that an order's stops are served as a form says. */
export function stopWindowUpdates(order: Order, stops: readonly OrderStop[], timeZone: string): WaypointWindowUpdate[] {
  return stops.flatMap(({ timeWindow }, index) => {
    const stored = toTimeWindowInput(findWaypointTimeWindow(order.waypointTimeWindows, index), timeZone);
    return timeWindowInputsEqual(timeWindow, stored) ? [] : toWindowUpdate(waypointIdAt(order, index), timeWindow);
  });
}

/** Why a window was not stored, as a key of `timeWindows`. */
export function timeWindowErrorKey(error: unknown): "stale" | "locked" | "saveFailed" {
  const { code } = ConnectError.from(error);
  if (code === Code.Aborted) return "stale";
  return code === Code.FailedPrecondition ? "locked" : "saveFailed";
}

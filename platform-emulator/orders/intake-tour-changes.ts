/*
 * Lets a dispatcher look at, apply, undo or discard a change to an order. A change starts in
 * REVIEW and goes to APPLIED or DISCARDED, and from APPLIED to UNDONE. Each method looks up order
 * and change together through find and checks the state before it acts. Applying remembers the
 * order's etag, and undoing is possible only while the order still has it, so that later edits are
 * not overwritten.
 */
import { create } from "@bufbuild/protobuf";
import { Code, type ServiceImpl } from "@connectrpc/connect";
import {
  type IntakeTourChange,
  IntakeTourChangeItemKind,
  IntakeTourChangeState,
  type Order,
  type OrderService,
  OrderWaypointTimeWindowSchema,
} from "#sdk/gen/orders/v1/order_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { callerWith } from "../rpc/caller-context";
import { notFound, refusal } from "../rpc/refusal";
import { changeOrder, findOrder } from "./order-changes";

const { REVIEW, APPLIED, UNDONE, DISCARDED } = IntakeTourChangeState;

/** What customers change in tours that are orders already. A dispatcher decides. */
export function intakeTourChangeMethods(backend: Backend): Partial<ServiceImpl<typeof OrderService>> {
  const { store } = backend;
  /** The order's etag right after a change: with another one, somebody has edited it since. */
  const appliedKey = (changeId: string) => `intake-change-etag/${changeId}`;

  // Gets the order first, so access to it is checked before the change is read. A change that
  // belongs to another order counts as not found.
  function find(caller: Caller, orderId: string, changeId: string): { order: Order; change: IntakeTourChange } {
    const order = findOrder(backend, caller, orderId);
    const change = store.intakeTourChanges.get(changeId);
    if (change?.orderId !== orderId) throw notFound("change");
    // Worked out anew at each lookup, because any edit of the order in the meantime ends the
    // chance to undo.
    change.undoable = change.state === APPLIED && store.values.get(appliedKey(changeId)) === order.etag;
    return { order, change };
  }

  function expectState(change: IntakeTourChange, state: IntakeTourChangeState): void {
    if (change.state === state) return;
    throw refusal(Code.FailedPrecondition, "INTAKE_CHANGE_NOT_APPLICABLE", "the change is decided already");
  }

  /** Puts the new windows and addresses into the order, or the old ones back. */
  function write(order: Order, { items }: IntakeTourChange, version: "before" | "after"): string {
    const changed = changeOrder(backend, order, "", (draft) => {
      for (const item of items) {
        const window = version === "after" ? item.afterWindow : item.beforeWindow;
        // Looks for an existing window of this stop, which is then replaced; a second entry for
        // the same stop would leave two windows.
        const planned = draft.waypointTimeWindows.find(({ waypoint }) => waypoint?.index === item.waypointIndex);
        if (item.kind === IntakeTourChangeItemKind.TIME_WINDOW) {
          const waypoint = draft.routeWaypoints[item.waypointIndex];
          if (planned) planned.timeWindow = window;
          else draft.waypointTimeWindows.push(create(OrderWaypointTimeWindowSchema, { waypoint, timeWindow: window }));
        }
        const address = version === "after" ? item.afterAddress : item.beforeAddress;
        // Index 0 is the pickup, then come the stops, then the dropoff: with two stops, the
        // dropoff is index 3. An index beyond that finds no place and is skipped.
        const place = [draft.pickup, ...draft.stops, draft.dropoff][item.waypointIndex];
        if (item.kind === IntakeTourChangeItemKind.ADDRESS && place) place.address = address;
      }
      return undefined;
    });
    return changed.etag;
  }

  return {
    getIntakeTourChange: ({ orderId, changeId }, context) => ({
      change: find(callerWith(context, "fleetControl"), orderId, changeId).change,
    }),

    applyIntakeTourChange: ({ orderId, changeId }, context) => {
      const caller = callerWith(context, "fleetControl");
      const { order, change } = find(caller, orderId, changeId);
      expectState(change, REVIEW);
      // Written before the state changes: if write throws, the change stays in REVIEW and can be
      // applied again.
      store.values.set(appliedKey(changeId), write(order, change, "after"));
      change.state = APPLIED;
      // Looked up once more so that undoable is computed from the new state and etag.
      return { change: find(caller, orderId, changeId).change };
    },

    undoIntakeTourChange: ({ orderId, changeId }, context) => {
      const caller = callerWith(context, "fleetControl");
      const { order, change } = find(caller, orderId, changeId);
      // The state comes first, so a change that was not applied is refused as such and not as an
      // order edited since.
      expectState(change, APPLIED);
      if (!change.undoable) throw refusal(Code.Aborted, "INTAKE_CHANGE_ORDER_MOVED", "the order was edited since");
      write(order, change, "before");
      change.state = UNDONE;
      // Set by hand because the answer returns this object without another find, and it still says
      // true from the lookup above.
      change.undoable = false;
      return { change };
    },

    discardIntakeTourChange: ({ orderId, changeId }, context) => {
      const { change } = find(callerWith(context, "fleetControl"), orderId, changeId);
      expectState(change, REVIEW);
      // The order itself is left untouched, and no etag is kept since there is nothing to undo.
      change.state = DISCARDED;
      return { change };
    },
  };
}

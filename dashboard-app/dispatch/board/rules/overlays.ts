/*
 * Holds what is open over the dispatch board as one state with two independent slots, a detail and
 * a dialog. The reducer replaces one slot for each action and leaves the other alone, so a dialog
 * can open and close above a detail that stays. Each slot holds one thing at a time: opening a
 * driver takes the place of an open order.
 */
import type { Order } from "#sdk/gen/orders/v1/order_pb";

type OrderDetail = { kind: "order"; orderId: string };
type DriverDetail = { kind: "driver"; driverId: string; assignOrderId?: string | undefined };
/** `order` for one that the lists behind do not hold. */
type AssignDialog = {
  kind: "assign";
  orderId: string;
  order?: Order | undefined;
  initialDriverId?: string | undefined;
};
type CancelDialog = { kind: "cancel"; orderId: string; order?: Order | undefined };

/** What lies over the board: a record beside it, and a step that is being done. */
export type DispatchOverlays = {
  detail: { kind: "none" } | OrderDetail | DriverDetail;
  dialog: { kind: "none" } | AssignDialog | CancelDialog;
};

/**
 * The starting state. Both slots have a `none` kind instead of being undefined, so readers can
 * switch on `kind` throughout.
 */
export const NO_OVERLAYS: DispatchOverlays = { detail: { kind: "none" }, dialog: { kind: "none" } };

/**
 * The payloads are derived from the overlay types, so a field added there is also asked for here.
 */
export type DispatchOverlayAction =
  | ({ type: "openOrderDetail" } & Omit<OrderDetail, "kind">)
  | ({ type: "openDriverDetail" } & Omit<DriverDetail, "kind">)
  | ({ type: "openAssign" } & Omit<AssignDialog, "kind">)
  | ({ type: "openCancel" } & Omit<CancelDialog, "kind">)
  | { type: "closeDetail" | "closeDialog" };

export function dispatchOverlayReducer(state: DispatchOverlays, action: DispatchOverlayAction): DispatchOverlays {
  switch (action.type) {
    case "openOrderDetail":
      return { ...state, detail: { kind: "order", orderId: action.orderId } };
    case "openDriverDetail":
      return { ...state, detail: { kind: "driver", driverId: action.driverId, assignOrderId: action.assignOrderId } };
    case "openAssign":
      // The dialog is built anew, so no `order` or `initialDriverId` of an earlier one lingers.
      return {
        ...state,
        dialog: {
          kind: "assign",
          orderId: action.orderId,
          order: action.order,
          initialDriverId: action.initialDriverId,
        },
      };
    case "openCancel":
      return { ...state, dialog: { kind: "cancel", orderId: action.orderId, order: action.order } };
    case "closeDetail":
      return { ...state, detail: { kind: "none" } };
    case "closeDialog":
      return { ...state, dialog: { kind: "none" } };
  }
}

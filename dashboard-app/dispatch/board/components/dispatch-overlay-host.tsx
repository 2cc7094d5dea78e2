/*
 * Renders what is open over the board from two independent parts of the overlay state: detail, for
 * an order or a driver, and dialog, for assigning or cancelling. Changes go back through dispatch
 * or the callbacks for orders, so the state itself belongs to the caller. Both parts can be open
 * together, as when a driver is assigned from an order's sheet. Two small hooks at the end keep
 * drawers mounted so that they can finish closing.
 */
import { type ComponentProps, type ComponentType, useRef, useState } from "react";
import type { AssignDriverDrawerProps } from "#app/dispatch/assignment";
import type { SearchParamTourSheet } from "#app/dispatch/tours/components";
import type { FleetDriver } from "#app/fleet/drivers";
import { type CancelOrderDialogProps, OrderDetailSheet } from "#app/order-detail/components";
import { cancellationVariant, isSettledByFleet, useOrderDetail } from "#app/orders";
import { createLazyClientComponent } from "#app/runtime";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import type { DispatchBoard } from "../data/use-dispatch-board";
import type { DispatchOverlayAction, DispatchOverlays } from "../rules/overlays";

/**
 * The props come in by a type import, which leaves nothing at run time. A value import from the
 * same path would pull the module in up front and undo the split.
 */
const AssignDriverDrawer = createLazyClientComponent<AssignDriverDrawerProps>(() =>
  import("#app/dispatch/assignment").then((assignment) => assignment.AssignDriverDrawer),
);
const CancelOrderDialog = createLazyClientComponent<CancelOrderDialogProps>(() =>
  import("#app/order-detail/cancelling").then((components) => components.CancelOrderDialog),
);

const TourSheet = createLazyClientComponent<ComponentProps<typeof SearchParamTourSheet>>(() =>
  import("#app/dispatch/tours/components").then((tours) => tours.SearchParamTourSheet),
);

/** The drawer with one driver, as its area offers it. */
export type DriverDetailDrawer = ComponentType<{
  driverId: string;
  /**
   * Undefined while the drivers are not loaded or when the id is not among them, so a drawer has
   * to cope with the id alone.
   */
  driver: FleetDriver | undefined;
  /** The board's orders; his own are among them. */
  orders: readonly Order[];
  onOpenOrder: (orderId: string) => void;
  /** Gives him the order that was chosen before; missing without one. */
  onAssignOrder: (() => void) | undefined;
  onClose: () => void;
}>;

export type DispatchOverlayHostProps = {
  /**
   * Narrowed to what is read here, so a caller can supply this much without a whole board.
   */
  board: Pick<DispatchBoard, "organizationId" | "jobCounts"> & {
    drivers: Pick<DispatchBoard["drivers"], "data">;
    orders: { orders: readonly Order[] };
  };
  overlays: DispatchOverlays;
  dispatch: (action: DispatchOverlayAction) => void;
  onCloseOrder: () => void;
  onOpenOrder: (orderId: string) => void;
  isTourOpen: boolean;
  DriverDetail?: DriverDetailDrawer | undefined;
};

/** What lies over the board: the record beside it, and the step that is being done. */
export function DispatchOverlayHost({
  board,
  overlays: { detail, dialog },
  dispatch,
  onCloseOrder,
  onOpenOrder,
  isTourOpen,
  DriverDetail,
}: DispatchOverlayHostProps) {
  const { organizationId, drivers, orders, jobCounts } = board;
  // Decides only when the tour sheet is first mounted. The sheet gets no open flag from here, and
  // isTourOpen turning false does not remove it.
  const hasTour = useLatchedFlag(isTourOpen);
  const closeDialog = () => dispatch({ type: "closeDialog" });
  // Gives a handler only if the driver was opened with an order in hand. The action then carries
  // both ids, so that the assignment can start with this driver.
  const assignDriver = ({
    driverId,
    assignOrderId: orderId,
  }: {
    driverId: string;
    assignOrderId?: string | undefined;
  }) => (orderId ? () => dispatch({ type: "openAssign", orderId, initialDriverId: driverId }) : undefined);
  // Undefined both without a dialog and for an order that the board does not hold.
  const listed = dialog.kind === "none" ? undefined : orders.orders.find(({ id }) => id === dialog.orderId);
  // The board holds only some orders. The others, too, are changed under the version that they have now.
  const { data: read } = useOrderDetail(dialog.kind === "none" || listed ? "" : dialog.orderId);
  // The board's order goes first, then the one read separately, then the copy that came with the
  // action. That copy bridges the time until the read is done. Without any of them the dialog
  // stays shut.
  const dialogOrder = dialog.kind === "none" ? undefined : (listed ?? read?.order ?? dialog.order);
  // Order and driver are kept as one pair, so that a drawer sliding away cannot mix the order of
  // one assignment with the driver of another.
  const assigned = useLastGiven(
    dialog.kind === "assign" && dialogOrder ? { order: dialogOrder, driverId: dialog.initialDriverId } : undefined,
  );
  // The assign drawer is mounted by the kept pair but opened by the live dialog, which lets it
  // close before its content goes. The cancel dialog has no such memory and unmounts as soon as
  // the dialog changes. The onOpenChange handlers react to closing only, since opening runs
  // through dispatch.
  return (
    <>
      <OrderDetailSheet
        orderId={detail.kind === "order" ? detail.orderId : null}
        open={detail.kind === "order"}
        onOpenChange={(isOpen) => !isOpen && onCloseOrder()}
        onAssignClick={(order) => dispatch({ type: "openAssign", orderId: order.id, order })}
      />
      {hasTour && (
        <TourSheet
          organizationId={organizationId}
          onOpenOrder={onOpenOrder}
          onCancelOrder={(orderId, order) => dispatch({ type: "openCancel", orderId, order })}
        />
      )}
      {detail.kind === "driver" && DriverDetail && (
        <DriverDetail
          driverId={detail.driverId}
          driver={drivers.data?.find(({ id }) => id === detail.driverId)}
          orders={orders.orders}
          onOpenOrder={onOpenOrder}
          onAssignOrder={assignDriver(detail)}
          onClose={() => dispatch({ type: "closeDetail" })}
        />
      )}
      {assigned && (
        <AssignDriverDrawer
          open={dialog.kind === "assign" && dialogOrder !== undefined}
          onOpenChange={(isOpen) => !isOpen && closeDialog()}
          order={assigned.order}
          organizationId={organizationId}
          jobCounts={jobCounts}
          initialDriverId={assigned.driverId}
          onSuccess={closeDialog}
        />
      )}
      {dialog.kind === "cancel" && dialogOrder && (
        <CancelOrderDialog
          open
          onOpenChange={(isOpen) => !isOpen && closeDialog()}
          orderId={dialogOrder.id}
          isInternalOrder={isSettledByFleet(dialogOrder)}
          variant={cancellationVariant(dialogOrder)}
          onSuccess={closeDialog}
        />
      )}
    </>
  );
}

/** A drawer keeps what it shows while it slides away. */
function useLastGiven<Value>(value: Value | undefined): Value | undefined {
  // Written during render, so that a new value is returned in the same pass; an effect would be
  // one render late. Undefined does not overwrite: A, undefined, B comes back as A, A, B.
  const last = useRef(value);
  if (value !== undefined) last.current = value;
  return last.current;
}

/** Once opened, a drawer stays, so that it can close the way it came. */
function useLatchedFlag(flag: boolean): boolean {
  const [latched, setLatched] = useState(flag);
  // React allows a component to set its own state while rendering, and the check of latched keeps
  // this from looping. For false, true, false the hook returns false, true, true.
  if (flag && !latched) setLatched(true);
  return flag || latched;
}

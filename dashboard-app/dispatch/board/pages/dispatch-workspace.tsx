/*
 * Picks one of three views of the dispatch board and wires up what the map and the columns have in
 * common. The schedule branches off first, before any board data is requested here. For the other
 * two, a single inner component loads the board, holds the overlay state and turns user actions
 * into overlay events or automatic assignment. The chosen view and the overlay host then work on
 * the same board object.
 */
import { type ComponentProps, useCallback, useMemo } from "react";
import { VehicleTypesProvider } from "#app/order-detail/components";
import { createLazyClientComponent } from "#app/runtime";
import { TourSheetOpenerProvider } from "#app/tours/opener";
import { useTranslations } from "#ui/environment";
import { DispatchErrorBoundary } from "../components/dispatch-error-boundary";
import type { OrderCardActions } from "../components/dispatch-order-card";
import { DispatchOverlayHost, type DriverDetailDrawer } from "../components/dispatch-overlay-host";
import { DispatchSchedulerGate, type FleetScheduler } from "../components/dispatch-scheduler-gate";
import { useDispatchAutoAssign } from "../data/use-dispatch-auto-assign";
import { useDispatchBoard } from "../data/use-dispatch-board";
import { useDispatchOverlays } from "../data/use-dispatch-overlays";
import { useDispatchView } from "../data/use-dispatch-view-segments";
import type { DispatchView } from "../rules/dispatch-views";
import type { DispatchKanban } from "./dispatch-kanban";
import { DispatchMapView } from "./dispatch-map-view";

/**
 * The import of the kanban module above is for types only and vanishes at build time, so this
 * dynamic import is what loads its code. A plain import of the component would put it in the
 * bundle of the map as well.
 */
const LazyDispatchKanban = createLazyClientComponent<ComponentProps<typeof DispatchKanban>>(() =>
  import("./dispatch-kanban").then((kanban) => kanban.DispatchKanban),
);

export type DispatchWorkspaceProps = {
  defaultView?: DispatchView;
  Scheduler: FleetScheduler;
  /**
   * Without it the map view gets no handler for opening a driver, and its driver list then offers
   * no details.
   */
  DriverDetail?: DriverDetailDrawer;
  Tenders?: ComponentProps<typeof DispatchMapView>["Tenders"];
};

/** The board from which a fleet's dispatchers run the day: on a map, as columns, or on a schedule. */
export function DispatchWorkspace({ defaultView = "workspace", Scheduler, ...pieces }: DispatchWorkspaceProps) {
  const view = useDispatchView(defaultView);
  // Returns before the boundary and the provider below, so neither surrounds the schedule. It also
  // narrows the view to the two values that DispatchBoardView accepts.
  if (view === "scheduler") return <DispatchSchedulerGate defaultView={defaultView} Scheduler={Scheduler} />;
  // A React error boundary catches only what is thrown beneath it. That is why the board's hooks
  // run in a child component and not up here.
  return (
    <DispatchErrorBoundary>
      <VehicleTypesProvider>
        <DispatchBoardView defaultView={defaultView} view={view} {...pieces} />
      </VehicleTypesProvider>
    </DispatchErrorBoundary>
  );
}

type DispatchBoardViewProps = Pick<DispatchWorkspaceProps, "DriverDetail" | "Tenders"> & {
  defaultView: DispatchView;
  view: "workspace" | "kanban";
};

/**
 * Stays mounted when the user switches between map and columns, so the overlay state survives the
 * switch; going to the schedule unmounts it.
 */
function DispatchBoardView({ defaultView, view, DriverDetail, Tenders }: DispatchBoardViewProps) {
  const t = useTranslations("fleetHeader.tabs");
  const board = useDispatchBoard();
  const { organizationId } = board;
  const { overlays, dispatch, openOrder, closeOrder, openTour, isTourOpen } = useDispatchOverlays();
  const { schedule, pendingOrderIds } = useDispatchAutoAssign();
  // The order id is present only if an order that can be assigned was picked before the driver.
  const openDriver = useCallback(
    (driverId: string, assignOrderId?: string) => dispatch({ type: "openDriverDetail", driverId, assignOrderId }),
    [dispatch],
  );
  // Lacks the selection handler, which the map view adds itself. The object is memoized because
  // the map view builds its own actions from it and would otherwise rebuild them on each render.
  const orderActions = useMemo(
    (): Omit<OrderCardActions, "onSelect"> => ({
      onOpenDetail: openOrder,
      // The cards pass just the order, so the organization is filled in here; hence it belongs to
      // the dependencies.
      onAutoAssign: (order) => schedule(order, organizationId),
      onOpenAssign: (orderId, initialDriverId) => dispatch({ type: "openAssign", orderId, initialDriverId }),
      onOpenCancel: (orderId) => dispatch({ type: "openCancel", orderId }),
    }),
    [openOrder, schedule, organizationId, dispatch],
  );
  // Orders whose automatic assignment is pending reach both views as the ones being assigned.
  const shared = { board, defaultView, assigningOrderIds: pendingOrderIds, orderActions };
  return (
    <TourSheetOpenerProvider open={openTour}>
      <h1 className="sr-only">{t("dispatch")}</h1>
      {view === "kanban" ? (
        <LazyDispatchKanban {...shared} />
      ) : (
        <DispatchMapView
          {...shared}
          onOpenDriver={DriverDetail && openDriver}
          onOpenTour={openTour}
          Tenders={Tenders}
        />
      )}
      <DispatchOverlayHost
        board={board}
        overlays={overlays}
        dispatch={dispatch}
        onCloseOrder={closeOrder}
        onOpenOrder={openOrder}
        isTourOpen={isTourOpen}
        DriverDetail={DriverDetail}
      />
    </TourSheetOpenerProvider>
  );
}

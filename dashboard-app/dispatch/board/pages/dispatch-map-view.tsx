/*
 * Shows the dispatch map with the order or driver list beside it on desktop, or in a sheet on
 * smaller screens. The board data comes in through props, while the selected order, the selected
 * driver and the map's focus are kept here and shared by the lists, the map and the order card.
 * Picking something in a list goes through the selection and then moves the map, whereas a click
 * on a marker only changes the selection. While an order is being created, the side list is hidden
 * and the entered stops steer the map instead.
 */
import { type ComponentType, Suspense, useCallback, useEffect, useMemo, useRef, useState } from "react";
import type { FleetDriver } from "#app/fleet/drivers";
import { hasFailedToLoad, useDashboardLocation, useIsDesktopBreakpoint } from "#app/runtime";
import { isCreateOrderPanelOpen, useDispatchPanelStore } from "#app/session";
import { cn } from "#ui/foundation";
import {
  DispatchListPanelContent,
  type DispatchLists,
  DispatchMobilePanelSheet,
} from "../components/dispatch-list-panel";
import { DispatchMap } from "../components/dispatch-map";
import { DispatchMapControls } from "../components/dispatch-map-controls";
import { DispatchMapLegend } from "../components/dispatch-map-legend";
import { DispatchMapOrderCard } from "../components/dispatch-map-order-card";
import type { MapFocus } from "../components/dispatch-map-overlays";
import type { OrderCardActions } from "../components/dispatch-order-card";
import { DispatchPanelResizeHandle } from "../components/dispatch-panel-resize-handle";
import { DispatchPartnerOrders } from "../components/dispatch-partner-orders";
import type { DispatchBoard } from "../data/use-dispatch-board";
import { useEnteredStops } from "../data/use-entered-stops";
import { usePrivateCapturedMarketplaceOrders } from "../data/use-partner-offers";
import { useSoughtDriver } from "../data/use-sought-driver";
import { isDueBefore, takesDriver } from "../rules/board-orders";
import { mapViewOf, orderMapStops, STRIP_PIXELS } from "../rules/dispatch-map";
import type { DispatchView } from "../rules/dispatch-views";

type DispatchMapViewProps = {
  board: DispatchBoard;
  defaultView: DispatchView;
  assigningOrderIds: ReadonlySet<string>;
  /** Everything but the choice of an order, which is made here. */
  orderActions: Omit<OrderCardActions, "onSelect">;
  /** With the open order that was picked before, which can then be given to him. */
  onOpenDriver?: ((driverId: string, assignOrderId?: string) => void) | undefined;
  onOpenTour: (tourId: string) => void;
  /** The tenders that run, above the day's orders. */
  Tenders?: ComponentType<{ organizationId: string }> | undefined;
};

/**
 * Both fallbacks live outside the component so that they keep one identity across renders. A fresh
 * empty array each time would look like changed drivers to whatever compares them.
 */
const NO_DRIVERS: FleetDriver[] = [];
const NO_COUNTS: ReadonlyMap<string, number> = new Map();

/** The fleet on the map, with its orders or its drivers beside it. */
export function DispatchMapView({
  board,
  defaultView,
  assigningOrderIds,
  orderActions,
  onOpenDriver,
  onOpenTour,
  Tenders,
}: DispatchMapViewProps) {
  const { organizationId, drivers, orders, tours, jobCounts, plates, mapCenter } = board;
  const fleetDrivers = drivers.data ?? NO_DRIVERS;
  const { leftPanel, agentDrawerOpen, openLeftPanel, closeLeftPanel } = useDispatchPanelStore();
  const isCreatingOrder = isCreateOrderPanelOpen(useDashboardLocation().searchParams);
  const isDesktop = useIsDesktopBreakpoint();
  const offers = usePrivateCapturedMarketplaceOrders(organizationId);
  const [selectedOrderId, setSelectedOrderId] = useState<string | null>(null);
  const [selectedDriverId, setSelectedDriverId] = useState<string | null>(null);
  // Stays undefined until there is a place to look at; from then on lookAt replaces it with a new
  // object.
  const [focus, setFocus] = useState<MapFocus>();

  const enteredStops = useEnteredStops(isCreatingOrder);
  /** The map has turned to the order form: it opened with the page and left a strip, or a stop was entered. */
  const [isTurned, setTurned] = useState(isCreatingOrder);
  // Goes into the map's frameKey together with one flag for each query that has data, as in
  // "0,true,false,true". The key changes when a query first gets data or when this count rises,
  // but not when a list is merely refreshed.
  const [formCount, setFormCount] = useState(0);
  // Both updates happen during rendering, so React renders again before it goes on to the
  // children. Each is guarded by the very state it changes, so it does not repeat itself straight
  // away.
  if (!isTurned && enteredStops.length > 0) setTurned(true);
  // Only a form that had turned the map is counted. One that was opened later and closed without a
  // stop leaves the count, and with it the frame key, as it was.
  if (isTurned && !isCreatingOrder) {
    setTurned(false);
    setFormCount(formCount + 1);
  }

  const list = !isCreatingOrder && (leftPanel === "orders" || leftPanel === "drivers") ? leftPanel : undefined;
  const selectedEntry = orders.sorted.find(({ order }) => order.id === selectedOrderId);
  // Set only if the picked order still lacks a driver and this fleet may name one. Picking a
  // driver keeps such an order selected, so that it can be handed on to the driver's details; any
  // other selected order is dropped at that point.
  const openOrderId =
    selectedEntry?.group === "open" && takesDriver(selectedEntry.order, organizationId) ? selectedOrderId : null;
  // Sets both ids together, so each caller has to say what becomes of the other one. It never
  // changes identity, which keeps the memoized actions below stable.
  const select = useCallback((orderId: string | null, driverId: string | null) => {
    setSelectedOrderId(orderId);
    setSelectedDriverId(driverId);
  }, []);

  // The selected order stays in even if it is due after today; otherwise picking it in the list
  // would leave nothing to show on the map.
  const mapOrders = useMemo(
    () => orders.orders.filter((order) => order.id === selectedOrderId || isDueBefore(order, board.endOfToday)),
    [orders.orders, selectedOrderId, board.endOfToday],
  );

  // The count rises with each call, so that looking at the same place twice still yields a
  // different focus: count 1, then count 2. An empty list of places leaves the view alone, and
  // mapViewOf relies on that because it cannot work without places.
  const lookAt = useCallback((...view: Parameters<typeof mapViewOf>) => {
    if (view[0].length > 0) setFocus((before) => ({ ...mapViewOf(...view), count: (before?.count ?? 0) + 1 }));
  }, []);
  // Runs again when the assistant's drawer opens or closes, since the free width changes. Passing
  // undefined picks the default width of mapViewOf; the strip is half as wide, which comes to one
  // zoom level less within the limits.
  useEffect(
    () => lookAt(enteredStops, agentDrawerOpen ? STRIP_PIXELS : undefined),
    [lookAt, enteredStops, agentDrawerOpen],
  );
  const actions = useMemo(
    (): OrderCardActions => ({
      ...orderActions,
      onSelect: (id) => {
        select(id, null);
        // Searched among all orders of the board, not just those on the map, because an order due
        // later joins the map only through this selection.
        const order = orders.orders.find((entry) => entry.id === id);
        if (order) lookAt(orderMapStops(order));
      },
    }),
    [orderActions, orders.orders, lookAt, select],
  );
  function selectDriver(id: string): void {
    select(openOrderId, id);
    // A driver without a location is still selected; the map just stays where it is.
    const location = fleetDrivers.find((driver) => driver.id === id)?.location;
    if (location) lookAt([location]);
  }
  // The map frames everything anew with each list that arrives; only then can it turn to one driver.
  const hasEverything = drivers.data !== undefined && [orders, tours].every(({ isPending }) => !isPending);
  // The drivers must have arrived with data, while for orders and tours it is enough that they are
  // no longer pending.
  useSoughtDriver(fleetDrivers, hasEverything, ({ id }) => {
    openLeftPanel("drivers");
    selectDriver(id);
  });
  // What fails, mostly fails together.
  const retry = () => {
    // The lists and the map share this one retry, so pressing it anywhere repeats each query that
    // has an error and leaves the others alone.
    for (const query of [orders, drivers, tours]) if (query.error) query.refetch();
  };
  // The desktop panel and the mobile sheet are fed from this same object, so both act on one
  // selection. The close handlers exist on desktop only.
  const lists: DispatchLists = {
    orders: {
      orders: orders.sorted,
      isLoading: orders.isPending,
      hasFailed: orders.error !== null,
      onRetry: retry,
      organizationId,
      selectedOrderId,
      assigningOrderIds,
      actions,
      onClose: isDesktop ? closeLeftPanel : undefined,
      header: (
        <>
          <DispatchPartnerOrders offers={offers} organizationId={organizationId} />
          {/* Whoever looks at the orders does not wait for what it says. */}
          <Suspense>{Tenders && <Tenders organizationId={organizationId} />}</Suspense>
        </>
      ),
    },
    drivers: {
      drivers: fleetDrivers,
      isLoading: drivers.isPending,
      hasFailed: drivers.error !== null,
      onRetry: retry,
      selectedDriverId,
      jobCounts: jobCounts.data ?? NO_COUNTS,
      plates,
      onSelect: selectDriver,
      onOpenDetail: onOpenDriver && ((id) => onOpenDriver(id, openOrderId ?? undefined)),
      onClose: isDesktop ? closeLeftPanel : undefined,
    },
  };

  const isListOpen = isDesktop && list !== undefined;
  const listPanel = useRef<HTMLDivElement>(null);
  // Whoever has opened the list from the map goes on in it.
  useEffect(() => {
    // Focus moves only if a pressed toggle holds it at the moment the list appears. If the list
    // opens in another way, for example through a marker, the focus is not taken from where it is.
    if (!isListOpen || !list || !document.activeElement?.matches("[aria-pressed=true]")) return;
    listPanel.current?.querySelector<HTMLElement>("input, button")?.focus();
  }, [isListOpen, list]);
  /** As the user has set it. */
  const [width, setWidth] = useState<number>();

  // As long as the width is undefined, the panel's classes decide its size. Once the handle has
  // set it, the inline width wins over both vw classes, but the minimum and maximum classes still
  // bound it.
  return (
    <div className="flex h-[calc(100dvh-var(--dashboard-header-height))] bg-white lg:h-full">
      {isListOpen && (
        <>
          <div
            ref={listPanel}
            style={{ width }}
            className={cn("w-[28vw] min-w-90 max-w-[60%] shrink-0", agentDrawerOpen && "w-[36vw]")}
          >
            <DispatchListPanelContent view={list} {...lists} />
          </div>
          <DispatchPanelResizeHandle panel={listPanel} onResize={setWidth} />
        </>
      )}
      <div key="map" className="@container relative min-w-0 flex-1">
        <DispatchMap
          organizationId={organizationId}
          drivers={fleetDrivers}
          mapCenter={mapCenter}
          orders={mapOrders}
          tours={tours.shown}
          routePreviewStops={enteredStops}
          selectedDriverId={selectedDriverId}
          selectedOrderId={selectedOrderId}
          tourDataState={tours.data ? "ready" : hasFailedToLoad(tours) ? "error" : "loading"}
          onRetryTourData={retry}
          // Once the form has closed, everything shows anew.
          frameKey={[formCount, ...[orders, drivers, tours].map(({ data }) => data !== undefined)].join()}
          focus={focus}
          onMapClick={() => select(null, null)}
          onMarkerClick={(type, id) => {
            // An order takes the place of a selected driver, while a driver joins an order that
            // can still be given to him.
            if (type === "order") select(id, null);
            else select(openOrderId, id);
            if (type === "driver" && list !== "drivers") openLeftPanel("drivers");
          }}
          // It would cover the way that a new order takes.
          legend={!isCreatingOrder && <DispatchMapLegend tours={tours.shown} onOpenTour={onOpenTour} />}
        >
          <DispatchMapControls defaultView={defaultView} />
          {selectedEntry && list !== "orders" && (
            <DispatchMapOrderCard
              entry={selectedEntry}
              organizationId={organizationId}
              isAssigning={assigningOrderIds.has(selectedEntry.order.id)}
              onClose={() => setSelectedOrderId(null)}
              actions={actions}
            />
          )}
        </DispatchMap>
        {!isDesktop && <DispatchMobilePanelSheet {...lists} />}
      </div>
    </div>
  );
}

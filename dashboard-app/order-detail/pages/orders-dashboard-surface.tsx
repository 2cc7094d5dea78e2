/*
 * Turns the address into the orders page: `view` says which order, tour or series is open, and
 * each opening or closing goes through the router instead of local state. Passing `fleet` or
 * `driver` adds the pieces of that workspace; with neither, the plain list and order drawer
 * remain. Two things live outside the address: the order picked for a driver assignment, and
 * whether the fleet's record drawers have been opened yet. The drawer and the driver's order share
 * a ref through which the order can hold back a close.
 */
import { Repeat, Route } from "lucide-react";
import { useRef, useState } from "react";
import {
  closedOrderAddress,
  closedTourAddress,
  type OrderStatusFilter,
  type OrdersView,
  orderAddress,
  orderDetailContextFromPath,
  ordersAddress,
  reportedOrderAddress,
  seriesAddress,
  tourAddress,
} from "#app/orders";
import {
  createLazyClientComponent,
  useDashboardRouter,
  useIdlePreload,
  useOnboardingStatus,
  useSearchParams,
} from "#app/runtime";
import { TourSheetOpenerProvider } from "#app/tours/opener";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { useSomeTranslations, useTranslations } from "#ui/environment";
import { ToolbarButton } from "#ui/tables";
import { LazyOrderDetailContent, OrderDrawer } from "../components/drawer/order-drawer";
import { OrdersList } from "../components/list/orders-list";
import type { DriverOrdersPieces, FleetOrdersPieces } from "./orders-page-pieces";

/**
 * The import runs when the component is first needed, which is only in a fleet's series view, so
 * the other views do not load it.
 */
const LazySeriesList = createLazyClientComponent(async () => {
  const { SeriesList } = await import("../series/components/series-list");
  return SeriesList;
});

/**
 * Gives `useIdlePreload` a function when there is no driver, since the hook itself cannot be
 * called conditionally.
 */
const nothing = async () => {};

export type OrdersDashboardSurfaceProps = {
  /** What the address says. */
  view: OrdersView;
  /** The page's own path; whatever opens here is added to it. */
  detailBase: string;
  /** Where a closed drawer leads back to. */
  closePath: string;
  /** In a fleet: what its dispatchers have here. */
  fleet?: FleetOrdersPieces;
  /** For a driver, who sees the orders that he drives. */
  driver?: DriverOrdersPieces;
  defaultStatus?: OrderStatusFilter;
  showPrice?: boolean;
  newOrderHref?: string;
};

/** The orders page of every workspace: the list, and what is open beside it. Fleets have their tours and series here too. */
export function OrdersDashboardSurface({
  view,
  detailBase,
  closePath,
  fleet,
  driver,
  defaultStatus,
  showPrice,
  newOrderHref,
}: OrdersDashboardSurfaceProps) {
  const t = useTranslations("dashboardHeader");
  const router = useDashboardRouter();
  const search = useSearchParams();
  const { data: status } = useOnboardingStatus();
  const { orderId } = view;
  // Set by the order detail's dispatch action in a fleet and cleared when the assignment closes.
  // The assignment shows only once the active organization is known too.
  const [assigned, setAssigned] = useState<Order>();
  const context = orderDetailContextFromPath(detailBase);
  const isFleet = fleet !== undefined;
  // Closing replaces the history entry, while `go` below pushes one. Back therefore closes what
  // was opened, and does not reopen what was closed here.
  const close = () => router.replace(closedOrderAddress(closePath, search), { scroll: false });
  const go = (href: string) => router.push(href, { scroll: false });
  useIdlePreload(driver?.preload ?? nothing, driver !== undefined);
  // Filled by the driver's order. When the drawer is asked to close, this runs first: true means
  // the order has dealt with it and the drawer stays, while false or an empty ref lets `close`
  // run.
  const leaveWork = useRef<() => boolean>(null);
  // Null outside fleets, which also leaves the list without its tour and series buttons and
  // without `onOpenTour`.
  const openTour = isFleet ? (id: string) => go(tourAddress(detailBase, search, id)) : null;

  // Once opened, drawers stay, so that they can close the way they came.
  const isRecordOpen = isFleet && (view.tour !== undefined || view.series !== undefined);
  // Goes from false to true and not back, so `fleet.Records` stays mounted after the address has
  // dropped its tour or series.
  const [hasRecords, setHasRecords] = useState(isRecordOpen);
  // Setting state during render makes React render again at once, before the children. The
  // `!hasRecords` check ends this after one round.
  if (isRecordOpen && !hasRecords) setHasRecords(true);

  // Shared by the driver's order and the general order content. Both also get the order id as key,
  // so moving to another order starts with fresh state.
  const details = {
    onClose: close,
    context,
    initialSupportAction: view.support,
    // Replaces the entry, so that going back does not return to an address that asks for the
    // action again.
    onSupportActionBegun: () => router.replace(reportedOrderAddress(detailBase, search), { scroll: false }),
  };
  return (
    <TourSheetOpenerProvider open={openTour}>
      <section
        aria-label={t("tabs.orders")}
        className="flex min-h-full min-w-0 flex-col gap-3 px-[calc(1rem-var(--frame-side,0px))] pt-4 sm:px-[calc(1.5rem-var(--frame-side,0px))] lg:h-full lg:overflow-hidden"
      >
        {driver && <driver.Tours onOpenTour={(id) => go(tourAddress(detailBase, search, id))} />}
        {isFleet && view.view === "series" ? (
          <LazySeriesList
            onOpenSeries={(id) => go(seriesAddress(detailBase, search, id))}
            onShowOrders={() => go(ordersAddress(detailBase, search))}
          />
        ) : (
          <OrdersList
            view={view}
            detailBase={detailBase}
            context={context}
            scope={driver ? "driver" : "customer"}
            defaultStatus={defaultStatus}
            showPrice={showPrice}
            newOrderHref={newOrderHref}
            onOpenTour={openTour ?? undefined}
            tools={
              openTour && (
                <FleetTools
                  onPlanTour={() => openTour("new")}
                  onShowSeries={() => go(seriesAddress(detailBase, search))}
                />
              )
            }
          />
        )}
        <OrderDrawer
          open={orderId !== undefined}
          shown={orderId}
          // A driver who records a stop first goes back to his order.
          onOpenChange={(isOpen) => !isOpen && !leaveWork.current?.() && close()}
        >
          {orderId &&
            (driver ? (
              <driver.Order
                {...details}
                key={orderId}
                orderId={orderId}
                leaveRef={leaveWork}
                onOpenOrder={(id) => go(orderAddress(detailBase, search, id))}
              />
            ) : (
              <LazyOrderDetailContent
                {...details}
                key={orderId}
                orderId={orderId}
                onDispatchAssign={isFleet ? setAssigned : undefined}
              />
            ))}
        </OrderDrawer>
        {fleet && assigned && status?.activeOrganizationId && (
          <fleet.AssignDriver
            organizationId={status.activeOrganizationId}
            order={assigned}
            onClose={() => setAssigned(undefined)}
          />
        )}
        {driver && (
          <driver.TourSheet
            tourId={view.tour}
            onClose={() => router.replace(closedTourAddress(closePath, search), { scroll: false })}
            onOpenOrder={(id) => go(orderAddress(detailBase, search, id))}
          />
        )}
        {fleet && hasRecords && (
          <fleet.Records view={view} organizationId={status?.activeOrganizationId ?? ""} detailBase={detailBase} />
        )}
      </section>
    </TourSheetOpenerProvider>
  );
}

type FleetToolsProps = { onPlanTour: () => void; onShowSeries: () => void };

function FleetTools({ onPlanTour, onShowSeries }: FleetToolsProps) {
  // The two labels come from different namespaces, so the root is empty and both keys are written
  // in full.
  const t = useSomeTranslations("", "series.list.button", "fleetScheduler.tourPlanner.actions.open");
  return (
    <>
      <ToolbarButton icon={Repeat} label={t("series.list.button")} onClick={onShowSeries} />
      <ToolbarButton icon={Route} label={t("fleetScheduler.tourPlanner.actions.open")} onClick={onPlanTour} />
    </>
  );
}

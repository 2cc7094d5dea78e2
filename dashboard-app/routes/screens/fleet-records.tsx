/*
 * Mounts the tour sheet, the tour planner and the series sheet beside the orders, and lets the
 * address decide which is open. Opening one from another therefore means navigating: the callbacks
 * build a new address from the current search and hand it to the router. Only the order about to
 * be cancelled lives in local state, so that dialog does not survive a reload.
 */
import { useState } from "react";
import { NEW_TOUR, SearchParamTourSheet, useCloseTour } from "#app/dispatch/tours/components";
import { TourPlannerDrawer } from "#app/dispatch/tours/planner";
import { CancelOrderDialog } from "#app/order-detail/cancelling";
import type { FleetRecordsProps } from "#app/order-detail/pages";
import { SeriesSheet } from "#app/order-detail/series/components";
import { cancellationVariant, isSettledByFleet, orderAddress, seriesAddress, tourAddress } from "#app/orders";
import { DISPLAY_TIME_ZONE, todayDateKey, useDashboardRouter, useSearchParams } from "#app/runtime";
import type { Order } from "#sdk/gen/orders/v1/order_pb";

/** What a fleet opens beside its orders: a tour, the plan of a new one, a series. The address says which. */
export default function FleetRecords({ view, organizationId, detailBase }: FleetRecordsProps) {
  const router = useDashboardRouter();
  const search = useSearchParams();
  const closeTour = useCloseTour();
  // Holds the whole order and not its id, since the dialog's variant and its internal flag are
  // worked out from it. Undefined means that no dialog is mounted.
  const [cancelled, setCancelled] = useState<Order>();
  const go = (href: string) => router.push(href, { scroll: false });
  const openOrder = (id: string) => go(orderAddress(detailBase, search, id));
  const openTour = (id: string) => go(tourAddress(detailBase, search, id));
  // If the tour sheet has only an id and no order to cancel, the order itself is opened, because
  // the dialog cannot be drawn without one.
  return (
    <>
      <SearchParamTourSheet
        organizationId={organizationId}
        onOpenOrder={openOrder}
        onCancelOrder={(id, order) => (order ? setCancelled(order) : openOrder(id))}
      />
      {cancelled && (
        <CancelOrderDialog
          open
          onOpenChange={(isOpen) => !isOpen && setCancelled(undefined)}
          orderId={cancelled.id}
          isInternalOrder={isSettledByFleet(cancelled)}
          variant={cancellationVariant(cancelled)}
          onSuccess={() => setCancelled(undefined)}
        />
      )}
      <TourPlannerDrawer
        open={view.tour === NEW_TOUR}
        organizationId={organizationId}
        defaultDate={todayDateKey(DISPLAY_TIME_ZONE)}
        timeZone={DISPLAY_TIME_ZONE}
        onClose={closeTour}
        onCreated={({ id }) => router.replace(tourAddress(detailBase, search, id), { scroll: false })}
        onSeriesCreated={(id) => {
          // Works on a copy, as `delete` would change the search that the other callbacks read.
          // The tour has to go because its value still asks for the planner, which would otherwise
          // stay open over the new series. Replacing the entry keeps the back button from
          // reopening the planner.
          const withoutTour = new URLSearchParams(search);
          withoutTour.delete("tour");
          router.replace(seriesAddress(detailBase, withoutTour, id), { scroll: false });
        }}
      />
      <SeriesSheet
        seriesId={view.series}
        organizationId={organizationId}
        onClose={() => go(seriesAddress(detailBase, search))}
        onOpenTour={openTour}
        onOpenOrder={openOrder}
      />
    </>
  );
}

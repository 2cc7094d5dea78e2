/*
 * Turns the stops of a tour and their orders into views, worked out again when the tour, the
 * orders or the row formatter change.
 */
import { useMemo } from "react";
import { useStopRowFormatter } from "#app/orders";
import type { Tour } from "#sdk/gen/orders/v1/tour_pb";
import type { OrdersById } from "../rules/tour-stop-name";
import { type TourStopView, tourStopViews } from "../rules/tour-stop-views";

/**
 * One shared array, so renders without a tour return the same reference.
 */
const NO_VIEWS: TourStopView[] = [];

export function useTourStopViews(
  tour: Pick<Tour, "stops"> | undefined,
  orders: OrdersById,
  timeZone: string,
): TourStopView[] {
  const toRows = useStopRowFormatter(timeZone);
  return useMemo(() => (tour ? tourStopViews(tour, orders, toRows) : NO_VIEWS), [tour, orders, toRows]);
}

/*
 * Gathers what the scheduler draws for some days: drivers, orders, tours and company rules. Orders
 * come from two sources, the live board and the finished ones of the period, and are merged into
 * one map by id. From that map and the tours follow the sorted lists, the orders covered by a tour
 * and the job counts. The queries are returned beside the results, so the page can tell waiting
 * from failing and retry them.
 */
import { createClient } from "@connectrpc/connect";
import { useMemo } from "react";
import { useBoardOrders, useHeldOrders, useLiveFleetDrivers } from "#app/dispatch/board/live";
import { useEffectiveFleetCompanyRules } from "#app/fleet/company-rules";
import { useFleetInternalOrderInvalidations } from "#app/fleet/drivers";
import {
  addDaysToDateKey,
  countAssignmentsByPerson,
  orderTransport,
  useOnboardingStatus,
  zonedDayRange,
} from "#app/runtime";
import { readTogether } from "#app/runtime/reading";
import { tourOrderIds, useTours } from "#app/tours";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { OrderService } from "#sdk/gen/orders/v1/order_pb";
import { type Tour, TourStatus } from "#sdk/gen/orders/v1/tour_pb";
import { isOnSchedule } from "../rules/scheduled-order";

const service = createClient(OrderService, orderTransport);
/**
 * One shared list, so that the memos below see the same value on each render while no tours have
 * arrived.
 */
const NO_TOURS: Tour[] = [];

/** The fleet's drivers with everything that is planned on some days. */
export function useSchedulerData(days: readonly string[], timeZone: string) {
  const organizationId = useOnboardingStatus().data?.activeOrganizationId ?? "";
  const from = days[0] ?? "";
  const to = days.at(-1) ?? from;
  const drivers = useLiveFleetDrivers(organizationId);
  const companyRules = useEffectiveFleetCompanyRules(organizationId);
  useFleetInternalOrderInvalidations(organizationId);
  // What begins in the evening before may go on into the first day.
  const scheduledFrom = zonedDayRange(addDaysToDateKey(from, -1), timeZone)?.start.toISOString() ?? "";
  // For the 3rd to the 9th the period runs from the start of the 2nd to the end of the 9th, both
  // in the given zone.
  const scheduledTo = zonedDayRange(to, timeZone)?.end.toISOString() ?? "";
  const board = useBoardOrders(organizationId);
  // The period is part of the name, so each one is held apart. While a new period loads, the
  // previous orders stay in place, and the filter by span below sorts out those that do not
  // belong.
  const finished = useHeldOrders(
    {
      organizationId,
      name: ["finished", scheduledFrom, scheduledTo],
      readPage: (part, options) =>
        service.listInternalOrders({ statusFilter: "completed", scheduledFrom, scheduledTo, ...part }, options),
    },
    { keepPreviousData: true },
  );
  const tours = useTours({ organizationId, from: addDaysToDateKey(from, -1), to }, { keepPreviousData: true });

  const allTours = tours.data?.tours ?? NO_TOURS;
  const ordersById = useMemo(() => {
    const span = { startMs: Date.parse(scheduledFrom), endMs: Date.parse(scheduledTo) };
    // The board comes last on purpose: when an order is in both lists, the later entry wins in the
    // map, so the board's version is shown.
    const held = [...(finished.data?.orders ?? []), ...(board.data?.orders ?? [])];
    return new Map(held.filter((order) => isOnSchedule(order, organizationId, span)).map((order) => [order.id, order]));
  }, [board.data, finished.data, organizationId, scheduledFrom, scheduledTo]);
  const shown = useMemo(() => {
    const allOrders = [...ordersById.values()];
    // A cancelled tour disappears and no longer reserves its orders, so they show up on the
    // schedule one by one.
    const openTours = allTours.filter(({ status }) => status !== TourStatus.CANCELLED);
    return {
      orders: allOrders
        .filter(({ status, scheduledTime }) => status !== OrderStatus.CANCELLED && scheduledTime !== "")
        .sort((a, b) => Date.parse(a.scheduledTime) - Date.parse(b.scheduledTime)),
      tours: openTours,
      /** They are shown with their tour. */
      reservedOrderIds: new Set(openTours.flatMap(tourOrderIds)),
    };
  }, [ordersById, allTours]);
  const jobCounts = useMemo(() => countAssignmentsByPerson([...ordersById.values()]), [ordersById]);
  // Joins the state of both order queries. The job counts carry data only once this has some, so
  // that a half-read list is not passed off as the full count.
  const allOrders = readTogether({ board, finished });

  return {
    organizationId,
    drivers,
    companyRules,
    orderQueries: [board, finished] as const,
    tourQuery: tours,
    ordersById,
    ...shown,
    jobCounts: { ...allOrders, data: allOrders.data && jobCounts },
  };
}

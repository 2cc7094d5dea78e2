/*
 * Reports how punctually the stops of a fleet's orders were reached, as a summary for a period and
 * as a paged list. Both methods take the orders the caller owns or carries, flatten them with
 * arrivalsOf into one record per evaluated stop, and sort these into days through readPeriod with
 * the timezone of the request. Nothing is stored: the records are rebuilt from the orders on each
 * call, with the executor and customer the order has at that time.
 */
import { create } from "@bufbuild/protobuf";
import { timestampMs } from "@bufbuild/protobuf/wkt";
import type { ServiceImpl } from "@connectrpc/connect";
import {
  ArrivalExecutorKind,
  AssignmentKind,
  type Order,
  type OrderService,
  WaypointArrivalPunctuality as Punctuality,
  type WaypointArrivalRecord,
  WaypointArrivalRecordSchema,
  WaypointKind,
} from "#sdk/gen/orders/v1/order_pb";
import type { Backend } from "../backend";
import { groupBy } from "../group-by";
import { isCarriedBy, isOwnOrder, isWithPartner } from "../orders/order-access";
import { orderPlaces } from "../orders/order-route";
import { callerWith } from "../rpc/caller-context";
import { tokenPage } from "../rpc/pages";
import { ordersOf } from "./order-analytics";
import { latenessBuckets, median, REPORT_PAGE_SIZE, readPeriod } from "./period";

/** Who was to be there in time. */
function executorOf(order: Order) {
  const { assignment, carrierEngagement } = order;
  // A partner goes before the assignment: while the order is with one, his organization answers
  // for the stop, whoever is assigned.
  if (carrierEngagement && isWithPartner(order)) {
    const { carrierOrganizationId: executorId, carrierName: executorName } = carrierEngagement;
    return { executorKind: ArrivalExecutorKind.PARTNER_FLEET, executorId, executorName };
  }
  if (!assignment) return {};
  const { kind, driverUserId, snapshotName, externalAssignee } = assignment;
  if (kind === AssignmentKind.EXTERNAL_DRIVER) {
    // Uses || rather than ??, so that an empty account id or company also falls back to the name
    // kept in the assignment.
    const executorId = externalAssignee?.crmAccountId || snapshotName;
    const executorName = externalAssignee?.company || snapshotName;
    return { executorKind: ArrivalExecutorKind.SUBCONTRACTOR, executorId, executorName };
  }
  const { DRIVER, MARKETPLACE_DRIVER } = ArrivalExecutorKind;
  return {
    executorKind: kind === AssignmentKind.MARKETPLACE_DRIVER ? MARKETPLACE_DRIVER : DRIVER,
    executorId: driverUserId,
    executorName: snapshotName,
  };
}

/** The stops of an order that had a time window and were reached. */
function arrivalsOf(order: Order): WaypointArrivalRecord[] {
  const places = orderPlaces(order);
  // A window without an arrival yields no record. The stop's index picks its address from the
  // order's places, and the executor is the same for all stops of an order.
  return order.waypointTimeWindows.flatMap(({ waypoint, timeWindow, arrival }) =>
    arrival
      ? create(WaypointArrivalRecordSchema, {
          orderId: order.id,
          internalReference: order.internalReference,
          customerReference: order.shipmentDetails?.referenceNumber,
          crmAccountId: order.crmContext?.crmAccountId,
          customerName: order.crmContext?.crmAccountDisplayName,
          waypoint,
          address: places[waypoint?.index ?? 0]?.address,
          timeWindow,
          evaluation: arrival,
          ...executorOf(order),
        })
      : [],
  );
}

/**
 * Stops that were early or on time are left out, not counted as 0, so a median over the result
 * tells how late the late ones were. Late by 5, late by 15 and one on time gives [5, 15].
 */
const minutesLate = (arrivals: readonly WaypointArrivalRecord[]) =>
  arrivals.flatMap(({ evaluation }) =>
    evaluation?.punctuality === Punctuality.LATE ? evaluation.deviationMinutes : [],
  );

function countsOf(arrivals: readonly WaypointArrivalRecord[]) {
  const count = (wanted: Punctuality) =>
    BigInt(arrivals.filter(({ evaluation }) => evaluation?.punctuality === wanted).length);
  // The counts are BigInt and cannot be mixed with plain numbers in arithmetic.
  return { onTime: count(Punctuality.ON_TIME), early: count(Punctuality.EARLY), late: count(Punctuality.LATE) };
}

/** Who has arrived in a period, and whether in time. */
export function arrivalMethods(backend: Backend): Partial<ServiceImpl<typeof OrderService>> {
  return {
    getWaypointPunctualitySummary: (request, context) => {
      const caller = callerWith(context, "fleetControl");
      const { days, dayOf, isCurrent, isPrevious } = readPeriod(request, request.timezone);
      const driven = ordersOf(backend, caller).filter(
        (order) => isOwnOrder(order, caller) || isCarriedBy(order, caller),
      );
      // Grouped once by local day, since the current period, the previous one and the single days
      // are all drawn from this map.
      const byDay = groupBy(driven.flatMap(arrivalsOf), ({ evaluation }) => dayOf(evaluation?.arrivedAt));
      const arrivalsIn = (belongs: (day: string) => boolean) =>
        [...byDay].flatMap(([day, arrivals]) => (belongs(day) ? arrivals : []));
      const arrivals = arrivalsIn(isCurrent);
      const late = minutesLate(arrivals);
      // The largest group comes first. Its first arrival lends the group its id and name, so keyOf
      // has to cover what identifies the group. Arrivals without an executor or customer share one
      // key and form a group of their own.
      const groupsBy = (keyOf: (arrival: WaypointArrivalRecord) => string) =>
        [...groupBy(arrivals, keyOf).values()]
          .sort((one, other) => other.length - one.length)
          .flatMap((group) =>
            group[0]
              ? { first: group[0], counts: countsOf(group), typicalDelayMinutes: median(minutesLate(group)) }
              : [],
          );
      // Stops with a time window that were completed in the period but carry no evaluation. They
      // are matched to the route progress by waypoint index and counted by the day of completion,
      // as there is no arrival time to go by.
      const unevaluated = driven.flatMap((order) => {
        const stops = backend.store.routeProgress.get(order.id)?.waypoints ?? [];
        return order.waypointTimeWindows.filter(({ waypoint, arrival }) => {
          const completedAt = stops.find((stop) => stop.waypoint?.index === waypoint?.index)?.completedAt;
          return !arrival && completedAt && isCurrent(dayOf(completedAt));
        });
      });
      // What is not a pickup counts as a delivery, so the two together make up the total. The list
      // of days follows the period and not the arrivals: a day without any is still there, with
      // zeros.
      return {
        summary: {
          counts: countsOf(arrivals),
          previousCounts: countsOf(arrivalsIn(isPrevious)),
          pickupCounts: countsOf(arrivals.filter(({ waypoint }) => waypoint?.kind === WaypointKind.PICKUP)),
          deliveryCounts: countsOf(arrivals.filter(({ waypoint }) => waypoint?.kind !== WaypointKind.PICKUP)),
          typicalDelayMinutes: median(late),
          days: days.map((date) => ({ date, counts: countsOf(byDay.get(date) ?? []) })),
          latenessBuckets: latenessBuckets(late),
          executors: groupsBy(({ executorKind, executorId }) => `${executorKind}/${executorId}`).map(
            ({ first: { executorKind, executorId, executorName }, ...group }) => ({
              ...group,
              executorKind,
              executorId,
              name: executorName,
            }),
          ),
          customers: groupsBy(({ crmAccountId }) => crmAccountId).map(
            ({ first: { crmAccountId, customerName }, ...group }) => ({ ...group, crmAccountId, name: customerName }),
          ),
          unevaluated: BigInt(unevaluated.length),
        },
      };
    },

    listWaypointArrivals: (request, context) => {
      const caller = callerWith(context, "fleetControl");
      const { dayOf, isCurrent } = readPeriod(request, request.timezone);
      const { punctuality, executorKind, executorId, crmAccountId } = request;
      // An arrival without a time gets 0 and so sorts to the end of the list, which runs from
      // newest to oldest.
      const timeOf = ({ evaluation }: WaypointArrivalRecord) =>
        evaluation?.arrivedAt ? timestampMs(evaluation.arrivedAt) : 0;
      // Chooses orders by the same condition as the summary, so the list shows the arrivals
      // counted there. A punctuality of 0 or none leaves that filter out. The executor's kind and
      // id are compared together, and an id sent without a kind has no effect.
      const arrivals = ordersOf(backend, caller)
        .filter((order) => isOwnOrder(order, caller) || isCarriedBy(order, caller))
        .flatMap(arrivalsOf)
        .filter(
          (arrival) =>
            isCurrent(dayOf(arrival.evaluation?.arrivedAt)) &&
            (!punctuality || arrival.evaluation?.punctuality === punctuality) &&
            (executorKind === undefined ||
              (arrival.executorKind === executorKind && arrival.executorId === executorId)) &&
            (crmAccountId === undefined || arrival.crmAccountId === crmAccountId),
        )
        .sort((one, other) => timeOf(other) - timeOf(one));
      // Cut into pages only after filtering and sorting, so that pages are filled with matching
      // arrivals and follow one another in time.
      const { page, nextPageToken } = tokenPage(arrivals, request, REPORT_PAGE_SIZE);
      return { arrivals: page, nextPageToken };
    },
  };
}

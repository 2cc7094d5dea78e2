/*
 * Answers the reading side of the order service from the backend's store, along with stream tokens
 * and subcontract terms, which it also writes. Lists run through listFor, which picks, sorts and
 * pages the orders and shapes them for the caller. Methods for a single order mostly start with
 * findOrder, which takes the caller, and then read what the store keeps under that order's id.
 * Ratings are worked out from the stored stars on each request.
 */
import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import type { ServiceImpl } from "@connectrpc/connect";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import {
  CarrierEngagementState,
  type Order,
  type OrderService,
  OrderTemplateSchema,
  type RatingAggregate,
  RatingAggregateSchema,
} from "#sdk/gen/orders/v1/order_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { stopBooking } from "../facilities/slots";
import { callerIn, callerOf, callerWith } from "../rpc/caller-context";
import { slicePage } from "../rpc/pages";
import { isWithDriver } from "../tours/tour-progress";
import { loadingTimeOf } from "./loading-time";
import { canSeeOrder, isBookedBy, isCarriedBy, isDriver, isOfFleet, isOwnOrder, orderFor } from "./order-access";
import { findOrder } from "./order-changes";
import { newestFirst, nextFirst, type OrderFilter, orderFilter } from "./order-filter";
import { orderPlaces } from "./order-route";
import { trackingSnapshot } from "./tracking";
import { trackingUrl } from "./tracking-page";

const STREAM_TOKEN_MINUTES = 10;

/** Lists and single orders, and what surrounds them. */
export function orderReadingMethods(backend: Backend): Partial<ServiceImpl<typeof OrderService>> {
  const { store, clock } = backend;

  // The store is read across all organizations, so belongs and canSeeOrder are what keep foreign
  // orders out. Each list brings its own belongs, while canSeeOrder applies to all of them.
  function listFor(
    caller: Caller,
    belongs: (order: Order) => boolean,
    filter: OrderFilter & { offset: number; limit: number },
  ) {
    const matches = orderFilter(filter);
    const orders = store.orders
      .list()
      .filter((order) => belongs(order) && canSeeOrder(order, caller) && matches(order))
      .sort(nextFirst);
    // The total counts all matches, not just the page, so that a client can tell whether more
    // follow. Shaping for the caller comes last and touches the page alone.
    return { orders: slicePage(orders, filter).map((order) => orderFor(order, caller)), total: orders.length };
  }

  /** What a partner offers waits for an answer among the offers. */
  const isOffer = ({ carrierEngagement }: Order) => carrierEngagement?.state === CarrierEngagementState.OFFERED;

  return {
    listOrders: (request, context) => {
      const caller = callerOf(context);
      // Offers are held back from the carrier alone. The organization that owns or booked the
      // order still finds it here while the offer is open.
      const belongs = (order: Order) =>
        isOwnOrder(order, caller) || isBookedBy(order, caller) || (isCarriedBy(order, caller) && !isOffer(order));
      return listFor(caller, belongs, request);
    },

    listInternalOrders: (request, context) => {
      const caller = callerOf(context);
      // Unlike listOrders, this leaves out orders that the caller has merely booked. An unset
      // visibility filter is falsy and lets every visibility through.
      const isInternal = (order: Order) =>
        isOfFleet(order) &&
        (isOwnOrder(order, caller) || (isCarriedBy(order, caller) && !isOffer(order))) &&
        (!request.visibilityFilter || order.visibility === request.visibilityFilter);
      return listFor(caller, isInternal, request);
    },

    listDriverOrders: (request, context) => {
      const caller = callerIn(context, request.organizationId);
      // An order on a tour shows up for the driver once the tour is with him. An order without a
      // tour, or whose tour is not in the store, is shown at once.
      const isKnown = ({ tourId }: Order) => {
        const tour = store.tours.get(tourId);
        return !tour || isWithDriver(tour);
      };
      return listFor(caller, (order) => isDriver(order, caller) && isKnown(order), request);
    },

    listOrderTemplates: ({ limit }, context) => {
      const caller = callerOf(context);
      const routes = new Map<string, Order>();
      // Newest first matters twice: the first order of a route is the one that is kept, and a Map
      // remembers the order of insertion. Orders A→B today, C→D yesterday and A→B last week give
      // two templates, A→B with today's date first.
      for (const order of store.orders.list(caller.organizationId).sort(newestFirst)) {
        // The addresses serve as key and label in one, so the same place written in two ways makes
        // two templates.
        const key = orderPlaces(order)
          .map(({ address }) => address)
          .join(" → ");
        if (!routes.has(key)) routes.set(key, order);
      }
      // A limit of zero, which is also what an unset one reads as, means five.
      const templates = [...routes]
        .slice(0, limit || 5)
        .map(([label, { id, pickup, stops, dropoff, createdAt }]) =>
          create(OrderTemplateSchema, { id, label, pickup, stops, dropoff, lastUsedAt: createdAt }),
        );
      return { templates };
    },

    getOrder: ({ id }, context) => {
      const caller = callerOf(context);
      return { order: orderFor(findOrder(backend, caller, id), caller) };
    },

    getOrderStatus: ({ id }, context) => {
      const { status, trackingStage, updatedAt } = findOrder(backend, callerOf(context), id);
      // The progress is undefined for an order that has none stored yet.
      return { status, trackingStage, updatedAt, routeProgress: store.routeProgress.get(id) };
    },

    getOrderTrackingSnapshot: ({ orderId }, context) => ({
      snapshot: trackingSnapshot(backend, findOrder(backend, callerOf(context), orderId)),
    }),

    createOrderTrackingLink: ({ orderId }, context) => {
      const order = findOrder(backend, callerOf(context), orderId);
      // Without an assignment there is nobody to follow, so the link is empty instead of an error.
      return { trackingUrl: order.assignment ? trackingUrl(backend, order) : "" };
    },

    issueOrderStreamToken: ({ orderId }, context) => {
      const caller = callerOf(context);
      const order = findOrder(backend, caller, orderId);
      // Counts from the platform's clock, which tests can advance, and not from the system's time.
      const expiresAt = new Date(clock.now().getTime() + STREAM_TOKEN_MINUTES * 60_000);
      const token = crypto.randomUUID();
      // Stored under the token itself, so whoever presents it can be matched to the order without
      // a search. The expiry is kept as text here and returned as a timestamp, both for the same
      // moment.
      store.values.set(`order-stream/${token}`, { orderId: order.id, expiresAt: expiresAt.toISOString() });
      return { token, expiresAt: timestampFromDate(expiresAt) };
    },

    getOrderLoadingTime: ({ orderId }, context) => {
      const order = findOrder(backend, callerOf(context), orderId);
      return { loadingTime: loadingTimeOf(order, store.routeProgress.get(order.id), clock.now()) };
    },

    listOrderStopTimes: ({ orderId }, context) => {
      const order = findOrder(backend, callerOf(context), orderId);
      // No progress yet gives an empty list. Otherwise just the waypoint and its two times are
      // passed on.
      const stops = store.routeProgress.get(order.id)?.waypoints ?? [];
      return { stops: stops.map(({ waypoint, arrivedAt, completedAt }) => ({ waypoint, arrivedAt, completedAt })) };
    },

    getWaypointConstraints: ({ orderId, waypointId }, context) => {
      const order = findOrder(backend, callerOf(context), orderId);
      // Without a booking the constraints are still there, with no id in them.
      return { constraints: { facilityBookingId: stopBooking(backend, order.id, waypointId)?.id } };
    },

    listOrderRouteRevisions: ({ orderId, limit }, context) => {
      const order = findOrder(backend, callerOf(context), orderId);
      // Reversed before it is cut, so the limit keeps the revisions stored last. Zero means
      // twenty.
      return {
        revisions: store.routeRevisions
          .list(order.id)
          .reverse()
          .slice(0, limit || 20),
      };
    },

    getDriverRatingAggregate: ({ driverId }) => ({
      aggregate: ratingOf(({ driverUserId }) => driverUserId === driverId, driverId),
    }),

    // Accepts user ids and member ids alike, and puts the id that was asked for into each answer
    // so that the client can match them. An unknown id gets an average and a count of zero.
    listDriverRatingAggregates: ({ driverIds }) => ({
      aggregates: driverIds.map((id) =>
        ratingOf(({ driverUserId, memberId }) => driverUserId === id || memberId === id, id),
      ),
    }),

    getOrganizationRatingAggregate: (_, context) => {
      const { organizationId } = callerOf(context);
      // An organization's rating belongs to no single driver, so the driver id stays empty.
      return { aggregate: ratingOf((assignment) => assignment.organizationId === organizationId, "") };
    },

    getSubcontractTerms: (_, context) => {
      const terms = store.values.get(`subcontract-terms/${callerOf(context).organizationId}`);
      return { terms: String(terms ?? "") };
    },

    updateSubcontractTerms: ({ terms }, context) => {
      // Changing the terms takes the fleetAdministration permission, while reading them above does
      // not ask for it. Both use the same key per organization.
      store.values.set(`subcontract-terms/${callerWith(context, "fleetAdministration").organizationId}`, terms);
      return { terms };
    },

    getFleetCustomerOrderSummary: ({ orderId }, context) => {
      const caller = callerOf(context);
      const order = findOrder(backend, caller, orderId);
      const accountId = order.crmContext?.crmAccountId;
      // Includes the order that was asked about. Customers are told apart by their CRM account, or
      // by the user who placed the order if it has no account.
      const others = store.orders
        .list(order.organizationId)
        .filter((other) => isOwnOrder(other, caller) || isCarriedBy(other, caller))
        .filter((other) => (accountId ? other.crmContext?.crmAccountId === accountId : other.userId === order.userId));
      const completed = others.filter(({ status }) => status === OrderStatus.COMPLETED);
      // An order without a fare adds nothing to the revenue. The list is copied before sorting,
      // because sort would rearrange it in place.
      return {
        summary: {
          customerUserId: order.userId,
          completedCount: BigInt(completed.length),
          completedRevenueCents: completed.reduce((sum, { fareTotal }) => sum + (fareTotal?.amountCents ?? 0n), 0n),
          currency: "EUR",
          lastOrderAt: [...others].sort(newestFirst)[0]?.createdAt,
          totalCount: BigInt(others.length),
        },
      };
    },
  };

  // Orders without a rating are skipped rather than counted as zero: 5 and 4 stars beside one
  // unrated order give an average of 4.5 and a count of 2. With no stars at all the average is 0,
  // since dividing by zero would give NaN.
  function ratingOf(
    isRated: (assignment: NonNullable<Order["assignment"]>) => boolean,
    driverId: string,
  ): RatingAggregate {
    const stars = store.orders
      .list()
      .filter((order) => order.assignment && isRated(order.assignment))
      .flatMap((order) => store.orderRatings.get(order.id)?.stars ?? []);
    const average = stars.length ? stars.reduce((sum, value) => sum + value, 0) / stars.length : 0;
    return create(RatingAggregateSchema, { driverId, average, count: BigInt(stars.length) });
  }
}

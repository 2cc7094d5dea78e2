import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import {
  CarrierEngagementState,
  MarketplaceClaimStatus,
  type Order,
  OrderChangeState,
  OrderExecutionOutcome,
  OrderTrackingStage,
  type WaypointExecution,
  WaypointStatus,
} from "#sdk/gen/orders/v1/order_pb";
import type { Tour } from "#sdk/gen/orders/v1/tour_pb";
import type { Backend } from "../backend";
import { changeNotesOfOrder } from "../consignments/notes-of-changed-order";
import { giveDocksFree } from "../facilities/slots";
import { dispatchersOf, notifyAboutOrder } from "../notifications/order-notices";
import { notifyTourDriver } from "../notifications/tour-notices";
import { endOpenPayments } from "../payments/open-payments";
import { settleCancellation, settleDelivery } from "../payments/order-settlement";
import { returnVoucher } from "../pricing/order-quote";
import { dayIn, dayKey } from "../series/days";
import { leaveTour } from "../tours/leave-tour";
import { isWithDriver } from "../tours/tour-progress";
import { askCarrier } from "./carrier-offer";
import { assignmentDue, searchUntilPickup } from "./driver-search";
import { carrierIds, isOfFleet, isOnMarketplace, isSameDriver, isWithPartner } from "./order-access";
import type { Happening } from "./order-changes";
import { moneyOf } from "./order-money";
import { findWaypoint, isLoadingStop, isSameRoute } from "./order-route";
import { customersOf, orderersOf } from "./orderers";
import { reopenLinks, revokeLinks } from "./proof";
import { takeBackArrival } from "./route-progress";

type Actor = Happening["actor"];
type NoticeKind = Parameters<typeof notifyAboutOrder>[2];

/**
 * What follows for others when an order changes, whoever changes it. Rows may still write to `draft`, but they never
 * refuse, and never change the same order through `changeOrder`: all would follow again. `tour` is the new state of a tour
 * that changes its orders itself; it needs no help, and its driver and dispatchers hear of it as a whole.
 */
type Consequence = {
  when: (before: Order, draft: Order) => boolean;
  follow: (backend: Backend, before: Order, draft: Order, actor: Actor, tour?: Tour) => void;
};

const becomes = (status: OrderStatus) => (before: Order, draft: Order) =>
  before.status !== status && draft.status === status;

const hasNewDriver = ({ assignment }: Order, draft: Order) =>
  draft.assignment !== undefined && !isSameDriver(assignment, draft.assignment);

const hasAgreed = ({ carrierEngagement: offer }: Order) =>
  offer?.state === CarrierEngagementState.ACCEPTED || offer?.state === CarrierEngagementState.DRIVER_ASSIGNED;

/** Whether a partner who had accepted an order has to answer once more. */
const isAskedAgain = (before: Order, draft: Order) =>
  hasAgreed(before) && draft.carrierEngagement?.state === CarrierEngagementState.OFFERED;

const isOver = ({ status }: Order) => status === OrderStatus.CANCELLED || status === OrderStatus.COMPLETED;

/** Whether somebody has the goods, or another fleet is to fetch them. */
const isTaken = (order: Order) =>
  order.status === OrderStatus.IN_TRANSIT || order.status === OrderStatus.COMPLETED || isWithPartner(order);

function isOnPlannedTour({ store }: Backend, { tourId }: Order): boolean {
  const tour = store.tours.get(tourId);
  return tour !== undefined && !isWithDriver(tour);
}

/** When the driver has to be where. */
const timesOf = ({ scheduledTime, waypointTimeWindows }: Order): string => {
  const windows = waypointTimeWindows.map(({ waypoint, timeWindow }) =>
    [waypoint?.waypointId, timeWindow?.start?.seconds, timeWindow?.end?.seconds].join(),
  );
  return [Date.parse(scheduledTime), ...windows.sort()].join("|");
};

/** On which day the goods are fetched; none while that is open. */
const pickupDay = ({ scheduledTime }: Order, timeZone = "Europe/Berlin"): string =>
  scheduledTime && dayIn(timeZone || "Europe/Berlin", new Date(scheduledTime));

const UNTAKEN_OFFERS: Partial<Record<CarrierEngagementState, NoticeKind>> = {
  [CarrierEngagementState.DECLINED]: "order.carrier_declined",
  [CarrierEngagementState.EXPIRED]: "order.carrier_offer_expired",
};

const CONSEQUENCES: Consequence[] = [
  {
    // The driver collects what is owed now, unless he has already been there.
    when: (before, draft) => moneyOf(before).due !== moneyOf(draft).due && !draft.cashCollection?.outcome,
    follow: (_backend, _before, draft) => {
      const { cashCollection, fareTotal } = draft;
      if (cashCollection && fareTotal)
        cashCollection.expectedAmount = { ...fareTotal, amountCents: moneyOf(draft).due };
    },
  },
  {
    when: ({ assignment }, draft) => assignment !== undefined && !isSameDriver(assignment, draft.assignment),
    follow: (backend, before, draft, actor, tour) => {
      // A tour that is still planned will bring its own driver.
      const stays = tour || isOnPlannedTour(backend, draft);
      if (!stays && !leaveSentTour(backend, draft, actor)) {
        tell(backend, [before.assignment?.driverUserId ?? ""], "order.taken_away", draft, actor);
      }
      const outsideDriver = before.assignment?.externalAssignee;
      if (outsideDriver) revokeLinks(backend, draft, outsideDriver);
      takeBackArrival(backend.store, draft.id);
      if (!draft.assignment) searchOn(backend, draft, backend.clock.now());
    },
  },
  {
    when: (before, draft) =>
      isOnMarketplace(draft) && (!isOnMarketplace(before) || before.scheduledTime !== draft.scheduledTime),
    follow: ({ clock }, _, draft) => searchUntilPickup(draft, clock.now()),
  },
  {
    when: ({ marketplaceClaim: claim }, draft) =>
      claim?.status === MarketplaceClaimStatus.CLAIMED && isOnMarketplace(draft),
    follow: (backend, { marketplaceClaim: claim }, draft, actor) => {
      // Whoever gives it back himself knows of it.
      if (claim && !actor)
        tell(backend, dispatchersIn(backend, [claim.organizationId]), "order.claim_ended", draft, actor);
    },
  },
  {
    when: (before, draft) => hasNewDriver(before, draft) || (!isTaken(before) && isTaken(draft)),
    follow: (backend, _before, draft, _actor, tour) => {
      // Drivers see nothing of a planned tour, and it would bring another one.
      if (!tour && isOnPlannedTour(backend, draft)) leaveTour(backend, draft);
    },
  },
  {
    when: hasNewDriver,
    follow: (backend, _, draft) => {
      const outsideDriver = draft.assignment?.externalAssignee;
      if (outsideDriver) reopenLinks(backend, draft, outsideDriver);
    },
  },
  {
    when: ({ carrierEngagement: offer }) => offer?.state === CarrierEngagementState.OFFERED,
    follow: (backend, _, draft, actor) => {
      const { state, carrierName } = draft.carrierEngagement ?? {};
      const kind = state && UNTAKEN_OFFERS[state];
      // The fleet that has offered it has to find somebody else.
      if (kind) tell(backend, workersOf(backend, draft), kind, draft, actor, carrierName);
    },
  },
  {
    when: (before, draft) => !isSameRoute(before, draft),
    follow: (backend, _, draft, actor, tour) => {
      if (tour) return;
      // The tour of loaded goods still leads to their old places. Their driver goes on without its help.
      if (draft.status === OrderStatus.IN_TRANSIT) leaveSentTour(backend, draft, actor);
      giveDocksFree(backend, draft, ({ waypointId }) => !findWaypoint(draft, { waypointId }));
    },
  },
  {
    when: (before, draft) =>
      before.scheduledTime !== draft.scheduledTime && draft.status !== OrderStatus.IN_TRANSIT && !isOver(draft),
    follow: (backend, before, draft, actor, tour) => {
      const { planningDate, timeZone } = backend.store.tours.get(draft.tourId) ?? {};
      const isOnDay = (order: Order) => pickupDay(order, timeZone) === dayKey(planningDate);
      // The tour would still lead there on its own day.
      if (!tour && isOnDay(before) && !isOnDay(draft)) leaveSentTour(backend, draft, actor);
    },
  },
  {
    // A partner has agreed to other places or to another day, for a price that was theirs. His driver keeps the order meanwhile.
    when: (before, draft) =>
      hasAgreed(draft) &&
      draft.status !== OrderStatus.IN_TRANSIT &&
      (!isSameRoute(before, draft) || pickupDay(before) !== pickupDay(draft)),
    follow: (backend, _, draft) => {
      if (draft.carrierEngagement) askCarrier(backend, draft, draft.carrierEngagement);
    },
  },
  {
    // Who fetches the goods has agreed.
    when: becomes(OrderStatus.IN_TRANSIT),
    follow: (_backend, _before, { carrierEngagement: offer }) => {
      if (offer?.state === CarrierEngagementState.OFFERED) offer.state = CarrierEngagementState.DRIVER_ASSIGNED;
    },
  },
  {
    when: (before, draft) => !isSameRoute(before, draft) || timesOf(before) !== timesOf(draft),
    follow: (backend, before, draft, actor, tour) => {
      if (tour) return;
      const { assignment } = draft;
      const drivers = isSameDriver(before.assignment, assignment) ? [assignment?.driverUserId ?? ""] : [];
      const partners = isAskedAgain(before, draft)
        ? []
        : carrierIds(before).filter((id) => id !== draft.organizationId);
      const customers = isOfFleet(draft) ? customersOf(backend, draft) : [];
      const news = isSameRoute(before, draft) ? "order.rescheduled" : "order.route_updated";
      tell(backend, [...drivers, ...dispatchersIn(backend, partners), ...customers], news, draft, actor);
    },
  },
  {
    when: (before, draft) => isOfFleet(draft) && moneyOf(before).due !== moneyOf(draft).due,
    follow: (backend, _, draft, actor) =>
      tell(backend, customersOf(backend, draft), "order.price_changed", draft, actor),
  },
  {
    when: ({ status }, draft) => status !== draft.status && isOver(draft),
    follow: ({ store }, _, draft) => {
      if (draft.pendingChange?.state !== OrderChangeState.AWAITING_CUSTOMER) return;
      draft.pendingChange.state = OrderChangeState.EXPIRED;
      endOpenPayments(store, draft.id);
    },
  },
  {
    when: becomes(OrderStatus.CANCELLED),
    follow: (backend, before, draft, actor) => {
      leaveTour(backend, draft, actor?.id);
      // Partners find it withdrawn, but for one whose driver was on his way.
      const { carrierEngagement: offer, assignment } = draft;
      if (offer && !assignment && isWithPartner(draft)) offer.state = CarrierEngagementState.WITHDRAWN;
      settleCancellation(backend, before, draft);
      returnVoucher(backend, draft);
      giveDocksFree(backend, draft);
      revokeLinks(backend, draft);
      tell(backend, [...workersOf(backend, before), ...orderersOf(backend, before)], "order.cancelled", draft, actor);
    },
  },
  {
    when: becomes(OrderStatus.COMPLETED),
    follow: (backend, _, draft, actor) => {
      settleDelivery(backend, draft);
      if (draft.returnWaypointIds.length > 0) draft.executionOutcome = outcomeOfReturn(backend, draft);
      else tell(backend, customersOf(backend, draft), "order.delivered", draft, actor);
    },
  },
  // The last one: consignment notes take from an order what it says in the end.
  { when: () => true, follow: changeNotesOfOrder },
];

/** Runs between a change and its storing, so that the store still holds the order as it was. */
export function followChange(backend: Backend, before: Order, draft: Order, actor: Actor, tour?: Tour): void {
  for (const { when, follow } of CONSEQUENCES) {
    if (when(before, draft)) follow(backend, before, draft, actor, tour);
  }
}

/** The driver, and everybody who dispatches for those who carry the order out. */
function workersOf(backend: Backend, order: Order): string[] {
  const fleets = new Set([...(isOfFleet(order) ? [order.organizationId] : []), ...carrierIds(order)]);
  return [order.assignment?.driverUserId ?? "", ...dispatchersIn(backend, [...fleets])];
}

const dispatchersIn = ({ accounts }: Backend, fleets: readonly string[]) =>
  fleets.flatMap((id) => dispatchersOf(accounts, id).map(({ userId }) => userId));

/** Takes an order off its tour, whose driver hears of it. Says whether it was on one. */
function leaveSentTour(backend: Backend, draft: Order, actor: Actor): boolean {
  const left = leaveTour(backend, draft, actor?.id);
  if (left) notifyTourDriver(backend, left, "tour.revised", actor?.id);
  return left !== undefined;
}

/** How an order has ended whose driver brought goods back. */
function outcomeOfReturn({ store }: Backend, draft: Order): OrderExecutionOutcome {
  const isDelivered = ({ waypoint, status }: WaypointExecution) =>
    status === WaypointStatus.COMPLETED &&
    waypoint !== undefined &&
    !isLoadingStop(draft, waypoint) &&
    !draft.returnWaypointIds.includes(waypoint.waypointId);
  const { PARTIALLY_DELIVERED, RETURNED } = OrderExecutionOutcome;
  return store.routeProgress.get(draft.id)?.waypoints.some(isDelivered) ? PARTIALLY_DELIVERED : RETURNED;
}

/** Whoever has caused a change knows of it. */
function tell(backend: Backend, userIds: string[], kind: NoticeKind, order: Order, actor: Actor, name?: string): void {
  for (const userId of new Set(userIds)) {
    if (userId && userId !== actor?.id) notifyAboutOrder(backend, userId, kind, order, name);
  }
}

/** A fleet keeps an order that its driver has given back. One who drives for himself leaves it to others. */
function searchOn({ accounts }: Backend, draft: Order, now: Date): void {
  const { marketplaceClaim: claim, carrierEngagement: engagement } = draft;
  const isIndependent = (id = "") => accounts.organization.some((row) => row.id === id && row.type === "driver");
  if (engagement?.state === CarrierEngagementState.DRIVER_ASSIGNED) {
    const { DECLINED, ACCEPTED } = CarrierEngagementState;
    engagement.state = isIndependent(engagement.carrierOrganizationId) ? DECLINED : ACCEPTED;
  }
  if (isOfFleet(draft) || draft.status === OrderStatus.CANCELLED) return;
  draft.trackingStage = OrderTrackingStage.FINDING_DRIVER;
  if (claim && !isIndependent(claim.organizationId)) {
    claim.status = MarketplaceClaimStatus.CLAIMED;
    claim.assignBy = assignmentDue(now);
    draft.status = OrderStatus.ACCEPTED;
    return;
  }
  draft.marketplaceClaim = undefined;
  if (draft.driverSearch) draft.driverSearch.rematchedAt = timestampFromDate(now);
}

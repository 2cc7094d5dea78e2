/*
 * Lets orders and other records go on when a deadline passes and nobody acts. The function from
 * `createEndings` is meant to be called again and again; a run goes through `ALWAYS` and then,
 * when the German calendar day differs from the one kept in the store, through `DAILY`.
 * `endOrders` compares every stored order with `ORDER_ENDINGS`, takes the first entry that is due
 * and lets it change a draft inside `changeOrder`. Each entry hands back the happenings that go
 * with its change, or an empty list when there is nothing to tell.
 */
import { type Timestamp, timestampDate } from "@bufbuild/protobuf/wkt";
import { OrderStatus, PaymentStatus } from "#sdk/gen/common/v1/types_pb";
import { DispatchEventType } from "#sdk/gen/dispatch/v1/dispatch_pb";
import {
  CancellationParty,
  CarrierEngagementState,
  MarketplaceClaimStatus,
  type Order,
  OrderCancellationKind,
  OrderOrigin,
  OrderVisibility,
} from "#sdk/gen/orders/v1/order_pb";
import { settleReviews } from "./admission/review";
import type { Backend } from "./backend";
import { settleApplications } from "./drivers/driver-application";
import { moveSlots } from "./facilities/slots";
import { unassign } from "./orders/assignment";
import { STANDING_JOBS_KEY, searchEnd } from "./orders/driver-search";
import { isOnMarketplace } from "./orders/order-access";
import { markCancelled } from "./orders/order-cancellation";
import { changeOrder, type Happening } from "./orders/order-changes";
import { isPaidOnline } from "./orders/order-money";
import { returnToMarketplace } from "./orders/release";
import { confirmPayouts, payOutWeekly } from "./payments/payouts";
import { dayInGermany, weekdayOf } from "./series/days";
import { remindDrivers } from "./series/pickup-reminders";
import { continueAllSeries } from "./series/series-days";

const DAY_MS = 86_400_000;

/**
 * A deadline that is not set never passes, and one that falls exactly on `now` has passed.
 */
const isPast = (time: Timestamp | undefined, now: Date) => time !== undefined && timestampDate(time) <= now;

/** Carriers see a customer's order once it is paid. */
const isAwaitingPayment = (order: Order) =>
  order.origin === OrderOrigin.MARKETPLACE &&
  order.status === OrderStatus.PENDING &&
  order.visibility !== OrderVisibility.MARKETPLACE &&
  order.payment?.status === PaymentStatus.PENDING &&
  isPaidOnline(order);

/**
 * `isDue` looks at the stored order and must not change it; `end` works on the draft. The change
 * has to make `isDue` false, or the same ending comes round again on the next run.
 */
type OrderEnding = {
  isDue: (order: Order, now: Date) => boolean;
  end: (backend: Backend, draft: Order, now: Date) => Happening[];
};

/** How orders go on when nobody does anything. What follows for others is in `orders/order-consequences.ts`. */
const ORDER_ENDINGS: OrderEnding[] = [
  {
    isDue: (order, now) => isOnMarketplace(order) && isPast(order.driverSearch?.dispatchExpiresAt, now),
    end: (backend, draft, now) => {
      // Standing jobs are not cancelled for want of a driver; they try again on a later day.
      const standingJobs = backend.store.values.get(STANDING_JOBS_KEY) as string[] | undefined;
      if (standingJobs?.includes(draft.id)) return moveToWorkday(backend, draft, now);
      const kind = OrderCancellationKind.NO_DRIVER_FOUND;
      markCancelled(draft, now, { kind, cancelledBy: CancellationParty.SYSTEM });
      return [{ kind: DispatchEventType.CANCELLED }];
    },
  },
  {
    // Without a creation time the search is reckoned from `now`.
    isDue: (order, now) =>
      isAwaitingPayment(order) && searchEnd(order, order.createdAt ? timestampDate(order.createdAt) : now) <= now,
    end: (_, draft, now) => {
      const kind = OrderCancellationKind.PAYMENT_FAILED;
      markCancelled(draft, now, { kind, reason: "Payment not completed", cancelledBy: CancellationParty.SYSTEM });
      return [{ kind: DispatchEventType.CANCELLED }];
    },
  },
  {
    isDue: ({ carrierEngagement: offer }, now) =>
      offer?.state === CarrierEngagementState.OFFERED && isPast(offer.expiresAt, now),
    end: (_, draft) => {
      const { carrierEngagement: offer } = draft;
      // Leaving `OFFERED` is what keeps the offer from expiring a second time on the next run.
      if (offer) offer.state = CarrierEngagementState.EXPIRED;
      // Asked again, he had a driver already.
      if (draft.assignment) unassign({ userId: "", name: offer?.carrierName ?? "" }, draft);
      return [{ kind: DispatchEventType.CARRIER_OFFER_EXPIRED, carrierName: offer?.carrierName }];
    },
  },
  {
    // Nobody of the fleet that has taken the order drives it. Others can have it again.
    isDue: ({ marketplaceClaim: claim, assignment }, now) =>
      claim?.status === MarketplaceClaimStatus.CLAIMED && !assignment && isPast(claim.assignBy, now),
    end: (_, draft) => {
      // Read before the order goes back, so the name does not depend on what `returnToMarketplace`
      // leaves of the claim.
      const carrierName = draft.marketplaceClaim?.fleetName;
      returnToMarketplace(draft);
      return [{ kind: DispatchEventType.ASSIGNMENT_RELEASED, carrierName }];
    },
  },
];

/** The same time on the next working day. */
function moveToWorkday(backend: Backend, draft: Order, now: Date): Happening[] {
  // Also true for days that are still past, so an order left lying for a week lands in the future.
  // With Monday as 1, a pickup on Friday skips 6 and 7 and moves by three days, 259,200,000 ms.
  const isOff = (date: Date) => date <= now || weekdayOf(dayInGermany(date)) > 5;
  // A time that cannot be parsed gives NaN, and the move then starts from now.
  const pickupMs = Date.parse(draft.scheduledTime) || now.getTime();
  let movedMs = DAY_MS;
  while (isOff(new Date(pickupMs + movedMs))) movedMs += DAY_MS;
  draft.scheduledTime = new Date(pickupMs + movedMs).toISOString();
  for (const { timeWindow } of draft.waypointTimeWindows) {
    // `movedMs` is a multiple of a whole day, so the division leaves no fraction, on which
    // `BigInt` would throw.
    for (const time of [timeWindow?.start, timeWindow?.end]) if (time) time.seconds += BigInt(movedMs / 1_000);
  }
  moveSlots(backend, draft, movedMs);
  return [];
}

function endOrders(backend: Backend, now: Date): void {
  for (const order of backend.store.orders.list()) {
    // One ending per order and run; if a second one is due as well, it has to wait for the next
    // run.
    const ending = ORDER_ENDINGS.find(({ isDue }) => isDue(order, now));
    if (ending) changeOrder(backend, order, "", (draft) => ending.end(backend, draft, now));
  }
}

/** What is looked for all the time, and what is done once on each day. */
const ALWAYS = [endOrders, confirmPayouts, remindDrivers, settleReviews, settleApplications];
const DAILY = [payOutWeekly, continueAllSeries];

const DAY_KEY = "endings/last-day";

/** Ends whatever is over by now, at most once a second. */
export function createEndings(backend: Backend): () => void {
  let lastMs = 0;
  return () => {
    const now = backend.clock.now();
    // The absolute difference lets a clock that was set back by five seconds run at once, where a
    // plain one would stay blocked until the old time came round.
    if (Math.abs(now.getTime() - lastMs) < 1_000) return;
    lastMs = now.getTime();
    for (const end of ALWAYS) end(backend, now);
    const today = dayInGermany(now);
    if (backend.store.values.get(DAY_KEY) === today) return;
    // Noted before the daily work starts, so a job that throws is not tried again until the next
    // day.
    backend.store.values.set(DAY_KEY, today);
    for (const end of DAILY) end(backend, now);
  };
}

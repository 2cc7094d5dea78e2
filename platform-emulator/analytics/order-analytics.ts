/*
 * Reports the orders that an organization is involved in over a period, compared with the equally
 * long period before. Orders are gathered by their relation to the caller, narrowed by scope and
 * status, and grouped by the day they were created in the requested time zone. Both periods are
 * then picked out of those groups. Counts, money and extras are worked out by small functions that
 * take plain lists of orders.
 */
import type { HandlerContext, ServiceImpl } from "@connectrpc/connect";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import {
  CarrierEngagementState,
  type Order,
  OrderAnalyticsScope,
  OrderOrigin,
  type OrderService,
} from "#sdk/gen/orders/v1/order_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { groupBy } from "../group-by";
import { isBookedBy, isCarriedBy, isOwnOrder, orderFor } from "../orders/order-access";
import { newestFirst } from "../orders/order-filter";
import { callerOf, callerWith } from "../rpc/caller-context";
import { slicePage } from "../rpc/pages";
import { readPeriod } from "./period";

/**
 * An order whose status is neither here nor completed or cancelled counts in `total` alone, so the
 * three other figures need not add up to it.
 */
const ACTIVE = [OrderStatus.PENDING, OrderStatus.ACCEPTED, OrderStatus.IN_TRANSIT];

/** Drivers and the people at the gate read no reports. */
const reportReader = (context: HandlerContext): Caller =>
  callerWith(context, callerOf(context).organizationType === "fleet" ? "fleetControl" : "businessOrders");

/** Orders that an organization has placed, booked or driven. */
export function ordersOf({ store }: Backend, caller: Caller): Order[] {
  // An order that is merely offered to a carrier is not yet that carrier's. The check applies only
  // to carried orders, so whoever owns or booked the order still sees it.
  const isOffer = ({ carrierEngagement }: Order) => carrierEngagement?.state === CarrierEngagementState.OFFERED;
  return store.orders
    .list()
    .filter(
      (order) =>
        isOwnOrder(order, caller) || isBookedBy(order, caller) || (isCarriedBy(order, caller) && !isOffer(order)),
    );
}

/**
 * TMS takes everything that did not come from the marketplace and PLATFORM only what did; any
 * other scope lets all orders through.
 */
function isInScope({ origin }: Order, scope: OrderAnalyticsScope): boolean {
  const isPlatformOrder = origin === OrderOrigin.MARKETPLACE;
  if (scope === OrderAnalyticsScope.TMS) return !isPlatformOrder;
  return scope !== OrderAnalyticsScope.PLATFORM || isPlatformOrder;
}

function figuresOf(orders: readonly Order[]) {
  const count = (...statuses: OrderStatus[]) => BigInt(orders.filter(({ status }) => statuses.includes(status)).length);
  return {
    total: BigInt(orders.length),
    completed: count(OrderStatus.COMPLETED),
    cancelled: count(OrderStatus.CANCELLED),
    active: count(...ACTIVE),
  };
}

/**
 * A missing fare and a fare of zero look the same from here on: such orders stay out of the
 * amounts and are counted as unpriced.
 */
const priceOf = ({ fareTotal }: Order) => fareTotal?.amountCents ?? 0n;

/**
 * Currencies are never added together. Orders of 100 EUR, 50 EUR and 70 CHF give two entries,
 * 15000 and 7000 cents, and a list without prices gives none.
 */
const amountsOf = (orders: readonly Order[]) =>
  [
    ...groupBy(
      orders.filter((order) => priceOf(order) > 0n),
      ({ fareTotal }) => fareTotal?.currency ?? "",
    ),
  ].map(([currency, priced]) => ({ currency, cents: priced.reduce((sum, order) => sum + priceOf(order), 0n) }));

/**
 * An extra takes its currency from the fare of its order, with euros where that names none.
 */
function extrasOf(orders: readonly Order[]) {
  const booked = orders.flatMap(({ extras, fareTotal }) =>
    extras.map((extra) => ({ ...extra, currency: fareTotal?.currency || "EUR" })),
  );
  // The currency is part of the key so that the sum of `totalPriceCents` stays within one
  // currency. The same extra with another option gets a row of its own.
  const groups = groupBy(booked, ({ extraId, optionId, currency }) => [extraId, optionId, currency].join("/"));
  return [...groups.values()].flatMap((same) => {
    const [first] = same;
    if (!first) return [];
    return {
      name: first.name,
      optionName: first.optionName,
      quantity: BigInt(same.reduce((sum, { quantity }) => sum + quantity, 0)),
      currency: first.currency,
      cents: same.reduce((sum, { totalPriceCents }) => sum + totalPriceCents, 0n),
    };
  });
}

/** What was ordered in a period: how much, when, and for how much money. */
export function orderAnalyticsMethods(backend: Backend): Partial<ServiceImpl<typeof OrderService>> {
  return {
    getOrderAnalytics: (request, context) => {
      // This comes first because it refuses callers who may not read reports, before any order is
      // looked at.
      const caller = reportReader(context);
      const { days, dayOf, isCurrent, isPrevious } = readPeriod(request, request.timezone);
      const { scope, statusFilter } = request;
      const byDay = groupBy(
        ordersOf(backend, caller).filter(
          (order) => isInScope(order, scope) && (!statusFilter || order.status === statusFilter),
        ),
        ({ createdAt }) => dayOf(createdAt),
      );
      const ordersIn = (belongs: (day: string) => boolean) =>
        [...byDay].flatMap(([day, orders]) => (belongs(day) ? orders : []));
      const orders = ordersIn(isCurrent)
        .sort(newestFirst)
        .map((order) => orderFor(order, caller));
      // `byDay` holds the stored orders, while the figures use what `orderFor` made of them. The
      // daily amounts look their orders up here by id, so that they add up from the same versions
      // as the rest.
      const seen = new Map(orders.map((order) => [order.id, order]));
      return {
        current: figuresOf(orders),
        previous: figuresOf(ordersIn(isPrevious)),
        days: days.map((date) => {
          const ofDay = (byDay.get(date) ?? []).flatMap(({ id }) => seen.get(id) ?? []);
          return { date, total: BigInt(ofDay.length), amounts: amountsOf(ofDay) };
        }),
        extras: extrasOf(orders),
        unpricedCount: BigInt(orders.filter((order) => priceOf(order) === 0n).length),
        orders: slicePage(orders, request),
        total: orders.length,
      };
    },
  };
}

/*
 * Presents an organization's stored orders as if they had come in from online shops, built anew on
 * each request. The position in the list decides the special cases: the second order has failed
 * until it is redriven, the third may wait for its payer, and the others follow their order
 * status. Two things outlast a request: the redriven flag that the POST route sets and the next
 * listing reads, and the payment that a listing may begin for the third order.
 */
import { z } from "zod";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import type { Backend } from "../backend";
import { OPEN_STATUSES } from "../payments/open-payments";
import { beginPayment } from "../payments/payment-intents";
import { memberWith, notFound, type RestRoute, route, routeWithBody } from "./rest-route";
import { hasShops } from "./shop-connections";

const DAY_MS = 86_400_000;
const SHOPS = [
  { provider: "shopify", storeLabel: "Bergmann Küchen", prefix: "#10" },
  { provider: "woocommerce", storeLabel: "werkstatt.bergmann-kuechen.example", prefix: "WC-4" },
  { provider: "shopware", storeLabel: "Bergmann Handel", prefix: "SW2" },
] as const;

/** What a shop's order looks like whose delivery nobody could make yet. */
const GIVEN_UP = { activationStatus: "dead_letter", issueCode: "activation_action_required" };

/** The orders that came from businesses' online shops: some of Bergmann Küchen's deliveries, and two that need somebody. */
export function commerceOperationRoutes(backend: Backend): RestRoute[] {
  const { store, clock } = backend;
  const isRedriven = (activationId: string) => store.values.get(`redriven/${activationId}`) === true;
  const timeAgo = (days: number) => new Date(clock.now().getTime() - days * DAY_MS).toISOString();

  /** The third order waits for its payer until he has confirmed its payment. */
  function isPaymentOpen({ id, fareTotal }: Order): boolean {
    const amountCents = String(fareTotal?.amountCents ?? 0n);
    const purpose = { purpose: "surcharge" as const, amountCents, currency: "EUR", returnUrl: "" };
    // Listing has a side effect here: it begins a payment if the order has none. The check keeps
    // repeated listings from adding more, and once no payment is open any longer the order stops
    // asking.
    if (store.payments.list(id).length === 0) beginPayment(backend, id, purpose, false);
    return store.payments.list(id).some(({ status }) => OPEN_STATUSES.includes(status));
  }

  function operationsOf(organizationId: string) {
    // Without shops the list is empty, which also makes the redrive route answer "not found".
    if (!hasShops(organizationId)) return [];
    // The cap keeps the made-up numbers below at three digits: they run from 470 down to 431.
    const orders = store.orders.list(organizationId).slice(0, 40);
    return orders.map((order, index) => {
      // The shops take turns, so the first three orders are numbered "#10470", "WC-4469" and
      // "SW2468". The fallback is there for the type checker, as the remainder lies within the
      // array.
      const { provider, storeLabel, prefix } = SHOPS[index % SHOPS.length] ?? SHOPS[0];
      const activationId = `activation-${order.id}`;
      const isGivenUp = index === 1 && !isRedriven(activationId);
      // The index is tested first, so that `isPaymentOpen`, which may begin a payment, runs for
      // the third order alone.
      const asksPayer = index === 2 && isPaymentOpen(order);
      const state = stateOf(order);
      return {
        id: `shop-order-${order.id}`,
        provider,
        externalOrderId: String(870_000 + index),
        externalOrderNumber: `${prefix}${String(470 - index).padStart(3, "0")}`,
        trovelaOrderId: isGivenUp ? null : order.id,
        storeLabel,
        sourceAdminUrl: provider === "shopify" ? null : `https://${provider}.bergmann-kuechen.example/admin/${index}`,
        importStatus: isGivenUp ? "failed" : "imported",
        activationId,
        activationStatus: isGivenUp ? GIVEN_UP.activationStatus : "completed",
        activationAttemptCount: isGivenUp ? 5 : 1,
        operationState: isGivenUp || asksPayer ? "attention" : state,
        issueCode: isGivenUp ? GIVEN_UP.issueCode : asksPayer ? "payment_authentication_required" : null,
        issueMessage: null,
        financialStatus: "paid",
        fulfillmentStatus: "",
        createdAt: timeAgo(index + 1),
        updatedAt: timeAgo(index / 2),
        payment: isGivenUp ? null : paymentOf(order, asksPayer, timeAgo(index / 2)),
      };
    });
  }

  return [
    route("GET", "/api/commerce-operations/", (request) => {
      const { organizationId } = memberWith(request, "businessOrders");
      const { query } = request;
      const all = operationsOf(organizationId);
      // A filter that is absent or "all" lets everything through; otherwise the value has to match
      // exactly.
      const wanted = (key: string, value: string) => [null, "all", value].includes(query.get(key));
      // A missing search becomes an empty string, which is contained in any text and so excludes
      // nothing.
      const search = query.get("search")?.toLowerCase() ?? "";
      const found = all.filter(
        ({ provider, operationState, externalOrderNumber, storeLabel }) =>
          wanted("provider", provider) &&
          wanted("state", operationState) &&
          `${externalOrderNumber} ${storeLabel}`.toLowerCase().includes(search),
      );
      // The cursor is a position in the filtered list, written as text. With 40 matches and the
      // default limit, the first page ends with "25" as the next cursor; the second would reach to
      // 50, beyond the end, and returns null.
      const start = Number(query.get("cursor") ?? 0);
      const end = start + Number(query.get("limit") ?? 25);
      // Counts over all operations and not the filtered ones, so the summary stays the same while
      // somebody searches.
      const count = (state: string) => all.filter(({ operationState }) => operationState === state).length;
      return {
        success: true,
        items: found.slice(start, end),
        summary: {
          total: all.length,
          attention: count("attention"),
          inProgress: count("in_progress"),
          active: count("active"),
          cancelled: count("cancelled"),
        },
        nextCursor: end < found.length ? String(end) : null,
      };
    }),

    routeWithBody(
      "POST",
      "/api/commerce-import-activations/{activationId}/redrive",
      z.object({ reason: z.string().min(1).max(256) }),
      (request) => {
        const { organizationId } = memberWith(request, "businessOrders");
        const { activationId = "" } = request.params;
        // Looking in the caller's own operations confines the redrive to the organization's
        // orders. A completed activation is accepted as well, but the flag changes something just
        // for the second order.
        if (!operationsOf(organizationId).some((operation) => operation.activationId === activationId)) {
          throw notFound("activation");
        }
        // Nothing is carried out at once. The next listing reads the flag and shows the order as
        // imported, with its order id and payment.
        store.values.set(`redriven/${activationId}`, true);
        return { success: true };
      },
    ),
  ];
}

/**
 * A completed order counts as "active", and whatever is neither completed nor cancelled as
 * "in_progress". `operationsOf` puts "attention" in place of this state where somebody has to act.
 */
function stateOf({ status }: Order): "active" | "cancelled" | "in_progress" {
  if (status === OrderStatus.CANCELLED) return "cancelled";
  return status === OrderStatus.COMPLETED ? "active" : "in_progress";
}

function paymentOf(order: Order, asksPayer: boolean, updatedAt: string) {
  // Turned from bigint into a number, because JSON can't represent a bigint.
  const fareCents = Number(order.fareTotal?.amountCents ?? 0n);
  const euros = (amountCents: number) => ({ amountCents, currency: "EUR" });
  // An open request to the payer outranks the order's status, so nothing counts as captured while
  // it lasts. For a fare of 12_000 cents, a completed order shows 12_000 authorized and captured,
  // a cancelled one 12_000 authorized and 0 captured, and one that waits for its payer 0 for both.
  const isCaptured = !asksPayer && order.status === OrderStatus.COMPLETED;
  const isReleased = order.status === OrderStatus.CANCELLED;
  return {
    orderId: order.id,
    authorizationState: asksPayer ? "action_required" : isCaptured || isReleased ? "terminal" : "authorized",
    settlementState: asksPayer
      ? "not_started"
      : isCaptured
        ? "captured"
        : isReleased
          ? "released"
          : "authorization_held",
    amountAuthorized: euros(asksPayer ? 0 : fareCents),
    amountCaptured: euros(isCaptured ? fareCents : 0),
    amountRefunded: euros(0),
    authorizationUpdatedAt: updatedAt,
    holdExpiresAt: null,
    captureRequestedAt: null,
    capturedAt: isCaptured ? updatedAt : null,
    releaseRequestedAt: null,
    releasedAt: isReleased ? updatedAt : null,
    updatedAt,
    recoveryAction: asksPayer ? "authenticate_payment" : "none",
    authorizationAttemptCount: 1,
  };
}

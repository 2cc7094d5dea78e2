/*
 * Holds back a route change that costs more than what is paid and settles it later.
 * askForDifference keeps the revision in store.values and puts a pending change on the order. The
 * customer's confirmation and the provider's report of a paid surcharge both lead to carryOut,
 * after checking that the change still awaits the customer and is still possible. The state on the
 * order is what both paths share: once it has left AWAITING_CUSTOMER, neither applies the change
 * again.
 */
import { randomUUID } from "node:crypto";
import { create, fromJson, type JsonValue, toJson } from "@bufbuild/protobuf";
import { timestampFromDate, timestampMs } from "@bufbuild/protobuf/wkt";
import type { ServiceImpl } from "@connectrpc/connect";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import {
  type ApplyOrderRouteRevisionRequest,
  ApplyOrderRouteRevisionRequestSchema,
  type Order,
  OrderChangeState,
  type OrderService,
  PendingOrderChangeSchema,
} from "#sdk/gen/orders/v1/order_pb";
import type { Backend } from "../backend";
import { endOpenPayments, purposeOf } from "../payments/open-payments";
import { refundPayment } from "../payments/refunds";
import { paySurcharge, surchargePayment } from "../payments/surcharges";
import { sumOf } from "../pricing/fare";
import { notFound } from "../rpc/refusal";
import { type byCaller, changeOrder } from "./order-changes";
import { ownOpenOrder } from "./own-order";
import { raisePriorityFee } from "./priority-fee";
import { addToFare, assertRevisable, revisedPriceOf, reviseRoute } from "./revised-route";

const { AWAITING_CUSTOMER, APPLIED, REFUNDED, DECLINED, EXPIRED } = OrderChangeState;

/** How long the customer has to pay for a change. */
const VALID_MINUTES = 60;

/**
 * The revision is kept as protobuf JSON and has to pass through fromJson before use. The actor is
 * kept beside it because carryOut may run on a payment report, where no caller is at hand.
 */
type Waiting = { revision: JsonValue; actor: ReturnType<typeof byCaller> };

const waitingKey = (changeId: string) => `order-change/${changeId}`;

/** Changes that cost more than what is paid. They wait with the order until the customer has paid the difference. */
export function pendingChangeMethods(backend: Backend): Partial<ServiceImpl<typeof OrderService>> {
  return {
    confirmOrderChange: ({ orderId, changeRequestId, paymentReturnUrl, decline }, context) => {
      const [, order] = ownOpenOrder(backend, context, orderId);
      const { pendingChange } = order;
      // An order has room for one pending change, so the id of one that has since been replaced is
      // not found.
      if (pendingChange?.id !== changeRequestId) throw notFound("change");
      // A repeated confirmation gets the settled change back and starts no second payment.
      if (pendingChange.state !== AWAITING_CUSTOMER) return { changeRequest: pendingChange };
      const { expiresAt, preview } = pendingChange;
      // A change runs out at the very moment it names: asked for at 10:00, it is late at 11:00
      // sharp. Without an expiry it is never late.
      const isLate = expiresAt !== undefined && timestampMs(expiresAt) <= backend.clock.now().getTime();
      // This comes before paySurcharge, so that nobody is charged for a change that will not
      // happen. One that has become impossible ends as EXPIRED, like a late one.
      if (decline || isLate || !isPossible(backend, order)) {
        return { changeRequest: close(backend, order, decline ? DECLINED : EXPIRED).pendingChange };
      }
      const operation = { id: changeRequestId, returnUrl: paymentReturnUrl };
      // The change's id doubles as the operation id, by which followPaidSurcharge finds the
      // payment again. Until the payment is applied, the change goes on waiting.
      const paid = paySurcharge(backend, order, preview?.fareDelta?.amountCents ?? 0n, operation, false);
      if (paid.state !== "applied") return { changeRequest: pendingChange, paymentAction: paid.action };
      return { changeRequest: carryOut(backend, order).pendingChange };
    },
  };
}

/** Notes a new route that costs more than what is paid. Until the difference is paid, the order stays as it is. */
export function askForDifference(
  backend: Backend,
  order: Order,
  revision: ApplyOrderRouteRevisionRequest,
  amountCents: bigint,
  actor: Waiting["actor"],
): Order {
  const { store, clock } = backend;
  const id = randomUUID();
  const waiting: Waiting = { revision: toJson(ApplyOrderRouteRevisionRequestSchema, revision), actor };
  store.values.set(waitingKey(id), waiting);
  endOpenPayments(backend.store, order.id);
  // The request's etag is handed over here, when the change is noted. carryOut blanks it, since
  // the order has been changed in between.
  return changeOrder(backend, order, revision.etag, (draft) => {
    draft.pendingChange = create(PendingOrderChangeSchema, {
      id,
      state: AWAITING_CUSTOMER,
      expiresAt: timestampFromDate(new Date(clock.now().getTime() + VALID_MINUTES * 60_000)),
      preview: { fareDelta: { amountCents, currency: order.fareTotal?.currency || "EUR" }, routeChanged: true },
    });
  });
}

/** The provider has the money for a surcharge. What it was for counts now, or the money goes back. */
export function followPaidSurcharge(backend: Backend, paymentIntentId: string): void {
  const { store } = backend;
  const order = store.orders.get(store.payments.ownerOf(paymentIntentId) ?? "");
  // A purpose with priorityFeeBy marks a priority fee, which has no pending change. Other
  // surcharges are matched with the pending change further down.
  const { priorityFeeBy, amountCents = "0" } = purposeOf(store, paymentIntentId) ?? {};
  if (order && priorityFeeBy && store.payments.get(paymentIntentId)?.status === "succeeded") {
    // A higher fee is booked while the order is still PENDING; after that the money goes back.
    if (order.status === OrderStatus.PENDING) raisePriorityFee(backend, order, BigInt(amountCents), priorityFeeBy);
    else refundPayment(backend, order, paymentIntentId, BigInt(amountCents));
    return;
  }
  if (order?.pendingChange?.state !== AWAITING_CUSTOMER) return;
  const payment = surchargePayment(backend, order.id, order.pendingChange.id);
  // The payment must be the one made for the change that waits now, and it must have succeeded.
  if (payment?.paymentIntentId !== paymentIntentId || payment.status !== "succeeded") return;
  if (isPossible(backend, order)) {
    carryOut(backend, order);
    return;
  }
  refundPayment(backend, order, paymentIntentId, order.pendingChange.preview?.fareDelta?.amountCents ?? 0n);
  close(backend, order, REFUNDED);
}

/** A waiting route is outdated as soon as the order takes another one. */
export function dropPendingRoute({ pendingChange }: Order): void {
  // This writes to the order it is given, without changeOrder. A waiting change that leaves the
  // route alone is not touched.
  if (pendingChange?.state === AWAITING_CUSTOMER && pendingChange.preview?.routeChanged) pendingChange.state = EXPIRED;
}

function close(backend: Backend, order: Order, state: OrderChangeState): Order {
  endOpenPayments(backend.store, order.id);
  return changeOrder(backend, order, "", ({ pendingChange }) => {
    if (pendingChange) pendingChange.state = state;
  });
}

/**
 * Gives undefined when no revision is stored for the change. isPossible then has no route to
 * check, and carryOut changes just the fare and the extras.
 */
function waitingRoute({ store }: Backend, { pendingChange }: Order) {
  const waiting = store.values.get(waitingKey(pendingChange?.id ?? "")) as Waiting | undefined;
  return waiting && { ...waiting, revision: fromJson(ApplyOrderRouteRevisionRequestSchema, waiting.revision) };
}

/** The driver may have been somewhere since, or the order may be over. */
function isPossible(backend: Backend, order: Order): boolean {
  if (order.status === OrderStatus.CANCELLED || order.status === OrderStatus.COMPLETED) return false;
  const route = waitingRoute(backend, order);
  // assertRevisable refuses by throwing, which becomes a plain no here.
  try {
    if (route) assertRevisable(backend, order, route.revision);
    return true;
  } catch {
    return false;
  }
}

function carryOut(backend: Backend, order: Order): Order {
  const { fareDelta, proposedExtras = [], extrasChanged } = order.pendingChange?.preview ?? {};
  const deltaCents = fareDelta?.amountCents ?? 0n;
  const settle = (draft: Order) => {
    if (draft.pendingChange) draft.pendingChange.state = APPLIED;
    // Proposed extras replace the whole list, so their total is summed anew. Without the flag the
    // extras stay as they are.
    if (!extrasChanged) return;
    draft.extras = proposedExtras;
    draft.extrasTotalCents = sumOf(draft.extras);
  };
  const route = waitingRoute(backend, order);
  if (!route) {
    return changeOrder(backend, order, "", (draft) => {
      settle(draft);
      addToFare(draft, deltaCents);
    });
  }
  const { revision, actor } = route;
  const { fee } = revisedPriceOf(backend, order, revision);
  // The fare is the old total plus the difference the customer agreed to, not a newly calculated
  // one: 10000 cents and a difference of 1500 give 11500. The fee alone is priced again.
  const price = { fare: (order.fareTotal?.amountCents ?? 0n) + deltaCents, fee };
  return reviseRoute(backend, order, { ...revision, etag: "" }, price, { actor, also: settle });
}

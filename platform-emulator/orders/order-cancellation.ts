import { create } from "@bufbuild/protobuf";
import { timestampFromDate, timestampMs } from "@bufbuild/protobuf/wkt";
import { Code, ConnectError, type ServiceImpl } from "@connectrpc/connect";
import { OrderStatus, PaymentStatus } from "#sdk/gen/common/v1/types_pb";
import { DispatchEventType } from "#sdk/gen/dispatch/v1/dispatch_pb";
import {
  CancellationFeeOutcome,
  CancellationFeeSettlementStatus,
  CancellationParty,
  type CancellationQuote,
  CancellationQuoteSchema,
  type Order,
  OrderCancellationKind,
  OrderCancellationSchema,
  OrderOrigin,
  type OrderService,
  OrderTrackingStage,
  PickupReadinessSignal,
} from "#sdk/gen/orders/v1/order_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { refundOrder } from "../payments/refunds";
import { returnVoucher } from "../pricing/order-quote";
import { callerOf } from "../rpc/caller-context";
import { refusal } from "../rpc/refusal";
import { isBookedBy, isOwnOrder, orderFor } from "./order-access";
import { byCaller, changeOrder, findOrder } from "./order-changes";
import { ownOpenOrder } from "./own-order";

/** So long before the pickup cancelling is free. */
const FREE_MS = 2 * 3_600_000;
/** And so long after a driver was found. */
const REGRET_MS = 3 * 60_000;

/** What cancelling costs now. The nearer the driver is to the pickup, the more of the fare it takes. */
export function cancellationQuote(order: Order, now: Date): CancellationQuote {
  const { FREE, CHARGED } = CancellationFeeOutcome;
  const free = (reason: PickupReadinessSignal, freeUntil?: Date) =>
    create(CancellationQuoteSchema, { outcome: FREE, reason, freeUntil: freeUntil && timestampFromDate(freeUntil) });
  if (order.origin !== OrderOrigin.MARKETPLACE) return free(PickupReadinessSignal.NOT_COVERED);
  if (!order.assignment) return free(PickupReadinessSignal.NO_DRIVER);

  const charged = (reason: PickupReadinessSignal, percent: bigint) => {
    const { amountCents = 0n, currency = "EUR" } = order.fareTotal ?? {};
    const fee = { amountCents: (amountCents * percent) / 100n, currency };
    return create(CancellationQuoteSchema, { outcome: CHARGED, reason, fee });
  };
  if (order.trackingStage === OrderTrackingStage.AT_PICKUP) return charged(PickupReadinessSignal.DRIVER_AT_PICKUP, 50n);
  if (order.trackingStage === OrderTrackingStage.DRIVER_EN_ROUTE_TO_PICKUP) {
    return charged(PickupReadinessSignal.DRIVER_ON_THE_WAY, 30n);
  }
  const assignedAt = order.assignment.assignedAt ? timestampMs(order.assignment.assignedAt) : 0;
  const regretUntil = new Date(assignedAt + REGRET_MS);
  if (regretUntil > now) return free(PickupReadinessSignal.JUST_ASSIGNED, regretUntil);
  const freeUntil = new Date(Date.parse(order.scheduledTime) - FREE_MS);
  return freeUntil > now
    ? free(PickupReadinessSignal.BEFORE_WINDOW, freeUntil)
    : charged(PickupReadinessSignal.PICKUP_SOON, 20n);
}

export function orderCancellationMethods(backend: Backend): Partial<ServiceImpl<typeof OrderService>> {
  const { clock } = backend;
  return {
    getOrderCancellationQuote: ({ id }, context) => ({
      quote: cancellationQuote(findOrder(backend, callerOf(context), id), clock.now()),
    }),

    cancelOrder: ({ id, reason, cancellationFee, cancellationNote }, context) => {
      // Who has booked a fleet directly may cancel as well as the fleet.
      const mayCancel = (found: Order, by: Caller) => isOwnOrder(found, by) || isBookedBy(found, by);
      const [caller, order] = ownOpenOrder(backend, context, id, mayCancel);
      if (order.status === OrderStatus.IN_TRANSIT) {
        throw refusal(Code.FailedPrecondition, "ORDER_IN_TRANSIT", "the goods are already on board");
      }
      const { fee } = cancellationQuote(order, clock.now());
      const isByFleet = order.origin !== OrderOrigin.MARKETPLACE && isOwnOrder(order, caller);
      if ((fee?.amountCents ?? 0n) !== (cancellationFee?.amountCents ?? 0n)) {
        throw new ConnectError("cancellation fee changed", Code.FailedPrecondition);
      }
      const changed = changeOrder(backend, order, "", (draft) => {
        draft.status = OrderStatus.CANCELLED;
        draft.trackingStage = OrderTrackingStage.CANCELLED;
        draft.cancellation = create(OrderCancellationSchema, {
          kind: isByFleet ? OrderCancellationKind.FLEET_CANCELLED : OrderCancellationKind.USER_CANCELLED,
          reasonCode: reason,
          reason: cancellationNote,
          cancelledBy: isByFleet ? CancellationParty.DISPATCHER : CancellationParty.CUSTOMER,
          settlementAmount: fee,
          feeSettlementStatus: fee && CancellationFeeSettlementStatus.SETTLED,
          cancelledAt: timestampFromDate(clock.now()),
        });
        if (draft.payment?.status === PaymentStatus.SUCCEEDED) {
          draft.payment.refundStatus = "succeeded";
          draft.payment.keptFeeCents = fee?.amountCents ?? 0n;
          refundOrder(backend, draft, draft.payment.keptFeeCents, cancellationNote);
        } else if (draft.payment) {
          draft.payment.status = PaymentStatus.CANCELLED;
        }
        return [{ kind: DispatchEventType.CANCELLED, actor: byCaller(caller), reason: cancellationNote }];
      });
      returnVoucher(backend, changed);
      return { order: orderFor(changed, caller) };
    },

    recordCancellationAlternative: ({ orderId }, context) => {
      findOrder(backend, callerOf(context), orderId);
      return {};
    },
  };
}

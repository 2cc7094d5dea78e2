import { create } from "@bufbuild/protobuf";
import { PaymentStatus } from "#sdk/gen/common/v1/types_pb";
import {
  CancellationFeeSettlementStatus,
  MarketplaceClaimStatus,
  type Order,
  OrderOrigin,
  OrderSettlementSchema,
} from "#sdk/gen/orders/v1/order_pb";
import { EarningsEntryType } from "#sdk/gen/payments/v1/payments_common_pb";
import type { Backend } from "../backend";
import { cancellationQuote } from "../orders/cancellation-quote";
import { settlementOf } from "../orders/settlement";
import { waitingFeesOf } from "../orders/waiting-fees";
import { sumOf } from "../pricing/fare";
import { recordActivity } from "./carrier-earnings";
import { endOpenPayments, purposeOf } from "./open-payments";
import { refundOrder, settleLedger } from "./refunds";
import { addToStatement } from "./statements";

const isOnStatement = ({ billingMode }: Order) => billingMode === "monthly_invoice";

/** A cancelled order costs what was said before, and the driver who was on his way gets it. The rest goes back. */
export function settleCancellation(backend: Backend, before: Order, draft: Order): void {
  const { store, clock } = backend;
  endOpenPayments(store, draft.id);
  const { fee } = cancellationQuote(before, clock.now());
  const feeCents = fee?.amountCents ?? 0n;
  const isPaid = draft.payment?.status === PaymentStatus.SUCCEEDED;
  if (draft.payment && isPaid) {
    draft.payment.refundStatus = "succeeded";
    draft.payment.keptFeeCents = feeCents;
    refundOrder(backend, draft, feeCents, draft.cancellation?.reason ?? "");
  } else if (draft.payment) {
    draft.payment.status = PaymentStatus.CANCELLED;
  }
  if (!fee || !draft.cancellation) return;
  // Nobody has the fee yet for an order that would have been paid in cash.
  const isCollected = isPaid || isOnStatement(draft);
  const { SETTLED, PENDING } = CancellationFeeSettlementStatus;
  draft.cancellation.settlementAmount = fee;
  draft.cancellation.feeSettlementStatus = isCollected ? SETTLED : PENDING;
  if (!isCollected || feeCents === 0n) return;
  if (isOnStatement(draft)) addToStatement(backend, draft, clock.now(), feeCents);
  const { currency } = fee;
  draft.settlement = create(OrderSettlementSchema, {
    currency,
    summary: { grossCents: feeCents, netCents: feeCents, currency },
  });
  recordActivity(store, before.assignment?.organizationId ?? "", {
    id: `cancellation-fee-${draft.id}`,
    kind: EarningsEntryType.CANCELLATION_FEE,
    direction: "credit",
    amountCents: feeCents,
    purpose: "cancellation_fee",
    at: clock.now(),
    orderId: draft.id,
  });
}

/** A delivered platform order is settled: the customer's money is taken, that for long waiting too, and shared out. */
export function settleDelivery(backend: Backend, draft: Order): void {
  if (draft.marketplaceClaim) draft.marketplaceClaim.status = MarketplaceClaimStatus.FINISHED;
  if (draft.origin !== OrderOrigin.MARKETPLACE) return;
  if (paysForWaiting(backend, draft)) addWaitingFees(backend, draft);
  draft.settlement = settlementOf(draft);
  settleLedger(backend.store, draft, draft.fareTotal?.amountCents ?? 0n);
  if (isOnStatement(draft)) addToStatement(backend, draft, backend.clock.now());
  const isBilledLater = draft.paymentMethod === "cash" || isOnStatement(draft);
  if (draft.payment && !isBilledLater) draft.payment.status = PaymentStatus.SUCCEEDED;
}

/** Whoever has paid online is charged again only if he has agreed to that. */
function paysForWaiting({ store }: Backend, { paymentMethod, payment }: Order): boolean {
  // The driver has collected what was agreed; his cash does not grow while he waits.
  if (paymentMethod === "cash") return false;
  if (paymentMethod !== "stripe") return true;
  return purposeOf(store, payment?.paymentId ?? "")?.postDeliveryChargesConsent === true;
}

function addWaitingFees({ store }: Backend, draft: Order): void {
  const fees = waitingFeesOf(draft, store.routeProgress.get(draft.id));
  draft.extras.push(...fees);
  draft.extrasTotalCents += sumOf(fees);
  if (draft.fareTotal) draft.fareTotal.amountCents += sumOf(fees);
}

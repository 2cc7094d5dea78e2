/*
 * Offers a customer a pending change of his order, to be confirmed by payment or declined. Only a
 * change that awaits the customer gets through, and its id is the key of PendingChange, so another
 * change starts with fresh state. Confirming hands runOrderChangePayment the server call and a way
 * to carry out a payment action. Success of either choice ends in onChanged.
 */
import { createClient } from "@connectrpc/connect";
import { readOrderBack } from "#app/orders";
import { orderTransport, platformDashboardUrl, refusalText, refusedFor, useDashboardLocation } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { type Order, OrderChangeState, OrderService, type PendingOrderChange } from "#sdk/gen/orders/v1/order_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import { OrderChangeConfirmation } from "../drawer-parts";
import { createCustomerSession } from "../payments/customer-session";
import { EmbeddedCardPaymentForm } from "../payments/embedded-card-payment-form";
import { OrderChangePaymentError, runOrderChangePayment } from "../payments/payment-loops";
import { useCardConfirmation } from "../payments/use-card-confirmation";
import { useHostedPayment } from "../payments/use-hosted-payment";

const orders = createClient(OrderService, orderTransport);

type OrderChangeSectionProps = { order: Order; onChanged: () => void };

/** Lets a customer pay for a change of his order, or keep the order as it was. */
export function OrderChangeSection({ order, onChanged }: OrderChangeSectionProps) {
  const change = order.pendingChange;
  // An order without a pending change stops here too, since its state reads as undefined.
  if (change?.state !== OrderChangeState.AWAITING_CUSTOMER) return null;
  return <PendingChange key={change.id} orderId={order.id} change={change} onChanged={onChanged} />;
}

type PendingChangeProps = { orderId: string; change: PendingOrderChange; onChanged: () => void };

function PendingChange({ orderId, change, onChanged }: PendingChangeProps) {
  const t = useTranslations("orderHandling.change");
  const locale = useLocale();
  const { localizedPathname } = useDashboardLocation();
  const card = useCardConfirmation(t("unavailable"));
  // confirm is declared further down, so it is wrapped in a function that reads it later. The hook
  // must not call it during this render, when confirm is not yet initialised.
  const hosted = useHostedPayment(() => confirm.mutateAsync());
  const returnUrl = platformDashboardUrl(localizedPathname);
  const request = { orderId, changeRequestId: change.id };

  const confirm = useChange({
    // An action with a checkout address goes to the hosted page, and any other to the card form,
    // which is rendered below while card.action is set.
    send: () =>
      runOrderChangePayment(
        () => orders.confirmOrderChange({ ...request, paymentReturnUrl: returnUrl }),
        (action) => (action.checkoutUrl ? hosted.send(action.checkoutUrl) : card.confirm(action)),
        createCustomerSession,
      ),
    onSuccess: () => {
      hosted.end();
      toast.success(t("applied"));
      onChanged();
    },
    onError: (error) => {
      // Errors of other kinds appear in the confirmation box instead. A canceled payment stays
      // silent, and the remaining outcomes double as translation keys.
      if (!(error instanceof OrderChangePaymentError) || error.outcome === "canceled") return;
      toast.error(t(error.outcome));
      onChanged();
    },
    ifUnanswered: () =>
      readOrderBack(orderId, ({ pendingChange }) => pendingChange?.state === OrderChangeState.APPLIED),
  });
  // Uses the same server call as confirming, but with decline set and outside the payment run.
  const decline = useChange({
    send: async (): Promise<unknown> => orders.confirmOrderChange({ ...request, decline: true }),
    ifUnanswered: () =>
      readOrderBack(orderId, ({ pendingChange }) => pendingChange?.state === OrderChangeState.DECLINED),
    onSuccess: () => {
      toast.success(t("declined"));
      onChanged();
    },
  });

  // An error of confirm hides one of decline. Payment errors are left out of the box, as onError
  // has dealt with them. For the rest, a low balance has its own text, then comes the refusal's
  // text, then a general one.
  const failure = confirm.error ?? decline.error;
  const isBalanceTooLow = refusedFor(failure, "LEDGER_BALANCE_INSUFFICIENT");
  const refusal = isBalanceTooLow ? t("balanceTooLow") : refusalText(failure);
  const error = failure && !(failure instanceof OrderChangePaymentError) ? (refusal ?? t("error")) : null;
  return (
    <OrderChangeConfirmation
      change={change}
      locale={locale}
      t={t}
      busy={confirm.isPending || decline.isPending}
      error={error}
      onConfirm={() => confirm.mutate()}
      onDecline={() => decline.mutate()}
    >
      {card.action && (
        <EmbeddedCardPaymentForm
          key={card.action.paymentIntentId}
          action={card.action}
          returnUrl={returnUrl}
          busyLabel={t("paying")}
          onResult={card.settle}
        />
      )}
    </OrderChangeConfirmation>
  );
}

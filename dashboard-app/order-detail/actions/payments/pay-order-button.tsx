/*
 * Reopens the payment of an order and follows it to its end, on the page or at the provider. One
 * change asks for the payment intent and branches on its kind: a hosted payment opens the
 * provider's page, a card payment opens the embedded form, and other kinds are passed on as the
 * outcome. The hosted hook runs the same change again when the payer comes back to the foreground.
 * Only the outcomes "secured" and "confirmed" reach onPaid.
 */
import { create } from "@bufbuild/protobuf";
import { captureMethodFor, classifyOnlinePayment, createPaymentIntent } from "#app/order-creation/payment";
import { platformDashboardUrl, platformDate, useDashboardLocation } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { type Order, OrderPaymentActionSchema } from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import { toast } from "#ui/toast";
import { createCustomerSession } from "./customer-session";
import { EmbeddedCardPaymentForm } from "./embedded-card-payment-form";
import { useCardConfirmation } from "./use-card-confirmation";
import { useHostedPayment } from "./use-hosted-payment";

type PayOrderButtonProps = { order: Order; onPaid: () => void };

/** Leads back to the payment of an order that waits for it, wherever it was left. */
export function PayOrderButton({ order, onPaid }: PayOrderButtonProps) {
  const t = useTranslations("dashboardOrderConfirm");
  const { localizedPathname } = useDashboardLocation();
  const returnUrl = platformDashboardUrl(localizedPathname);
  const card = useCardConfirmation(t("onlinePaymentUnavailable"));
  // The change is declared below, which works because this function runs only after the render,
  // when it exists.
  const hosted = useHostedPayment(() => pay.mutateAsync());

  const pay = useChange({
    send: async () => {
      const intent = await createPaymentIntent({
        orderId: order.id,
        quoteId: order.pricingSnapshot?.quoteId ?? "",
        captureMethod: captureMethodFor(order.scheduledTime, order.estimatedDurationMin, platformDate()),
        returnUrl,
        acceptsHostedCheckout: true,
        resume: true,
      });
      const payment = classifyOnlinePayment(intent);
      // Yields "redirected", for which onSuccess shows nothing. If the payer has just come back
      // and the page is still due, send does not open it a second time.
      if (payment.kind === "hosted") return hosted.send(payment.url);
      if (payment.kind !== "stripe") return payment.kind;
      const { paymentIntentId, clientSecret } = payment;
      const customerSession = await createCustomerSession(paymentIntentId);
      const action = create(OrderPaymentActionSchema, { paymentIntentId, clientSecret, amount: order.fareTotal });
      // This promise stays open while the card is entered. It resolves when the form calls settle
      // or when the button leaves the page, and rejects at once if no card can be entered here.
      return card.confirm({ ...action, customerSession });
    },
    onSuccess: (outcome) => {
      if (outcome === "pending") toast.info(t("paymentProcessing"));
      if (outcome === "failed") toast.error(t("paymentCanceled"));
      if (outcome !== "secured" && outcome !== "confirmed") return;
      // Ends the waiting for a return, so that later visits to the foreground do not ask about a
      // paid order again.
      hosted.end();
      onPaid();
    },
    onError: () => toast.error(t("onlinePaymentUnavailable")),
    // The order has one payment, which is resumed.
    ifUnanswered: "again",
  });

  return (
    <>
      <Button size="chat" disabled={pay.isPending} onClick={() => pay.mutate()}>
        {pay.isPending && <Spinner className="size-4" />}
        {t("payment.openAgain")}
      </Button>
      {card.action && (
        <div className="order-last w-full">
          <EmbeddedCardPaymentForm action={card.action} returnUrl={returnUrl} onResult={card.settle} />
        </div>
      )}
    </>
  );
}

/*
 * Shows a banner for an order whose payment needs its payer and leads it to an outcome. The action
 * loaded for the order decides the way: a client secret opens the dialog with DeliveryPaymentForm,
 * otherwise the checkout address is opened outside. After a confirmation, complete finalizes the
 * payment and tells success to the parent through onDone. The button and the form share
 * isConfirmed, so either can ask for the outcome again without a second confirmation.
 */
import { useState } from "react";
import { formatOrderReference } from "#app/orders";
import { formatMoneyValue, useDashboardPlatform } from "#app/runtime";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, Skeleton } from "#ui/foundation";
import { Dialog, DialogContent, DialogHeader, DialogTitle } from "#ui/overlays";
import { LoadFailure } from "#ui/tables";
import { toast } from "#ui/toast";
import { useDeliveryPaymentAction, useFinalizeDeliveryPayment } from "../data/use-delivery-card";
import { paymentFailureKey, paymentOutcome } from "../rules/payment-return";
import { DeliveryPaymentForm } from "./delivery-card-forms";

type DeliveryPaymentNoticeProps = {
  organizationId: string;
  orderId: string;
  returnUrl: string;
  onDone: () => void;
};

/** Who was led here to pay need not look for it below the other cards. */
const bringIntoView = (element: HTMLElement | null) => element?.scrollIntoView({ block: "center" });

/** A delivery whose payment waits for its payer's word. */
export function DeliveryPaymentNotice({ organizationId, orderId, returnUrl, onDone }: DeliveryPaymentNoticeProps) {
  const t = useTranslations("settingsPage.organizationDeliveryCard.payment");
  const tCard = useTranslations("settingsPage.organizationDeliveryCard");
  const locale = useLocale();
  const platform = useDashboardPlatform();
  const finalize = useFinalizeDeliveryPayment(organizationId);
  const action = useDeliveryPaymentAction(organizationId, orderId);
  const [isOpen, setOpen] = useState(false);
  // The provider takes a confirmation once; its outcome can be asked for again.
  const [isConfirmed, setConfirmed] = useState(false);

  if (action.isPending) return <Skeleton className="h-16 w-full" />;
  if (action.isError) {
    return <LoadFailure inline message={t("loadFailed")} onRetry={action.refetch} />;
  }
  // Loading worked but brought no action, which is told as a plain status and not as a failure.
  if (!action.data) return <p role="status">{t("nothing")}</p>;
  const { clientSecret, checkoutUrl, paymentIntentId, amount } = action.data;

  // The confirmed case comes first, because the client secret is still there and would lead the
  // payer back into the form.
  function open(): void {
    // No form catches the error on this way, so the button reports it itself.
    if (isConfirmed) complete().catch((error) => toast.error(tCard(paymentFailureKey(error))));
    else if (clientSecret) setOpen(true);
    else platform.openExternal(new URL(checkoutUrl)).catch(() => toast.error(t("loadFailed")));
  }
  // Runs after the form's confirmation and again from the button. If the call itself fails, the
  // error goes to the caller and isConfirmed stays, so the outcome can be asked for once more.
  async function complete(): Promise<void> {
    const { status } = await finalize.mutateAsync({ orderId, paymentIntentId });
    const outcome = paymentOutcome(status);
    if (outcome === "failed") {
      // A failed payment needs a new confirmation, so the next click opens the form again. The
      // thrown text is not shown; both callers word the error through paymentFailureKey.
      setConfirmed(false);
      throw new Error("The payment was not confirmed");
    }
    setOpen(false);
    // Not settled yet: the dialog closes but onDone is not called, so the notice stays and its
    // button asks for the outcome again.
    if (outcome === "processing") {
      toast.info(t("processing"));
      return;
    }
    toast.success(t("done"));
    // The parent then clears the order id.
    onDone();
  }

  return (
    <div
      ref={bringIntoView}
      className="flex flex-wrap items-center justify-between gap-4 rounded-xl border border-amber-border bg-amber-bg p-4"
    >
      <div className="min-w-60 flex-1">
        <p className="font-medium">{t("text", { order: formatOrderReference(orderId) })}</p>
        {amount && <p>{t("amount", { amount: formatMoneyValue(amount, locale) })}</p>}
      </div>
      <Button size="chat" onClick={open}>
        {t("open")}
      </Button>
      <Dialog open={isOpen} onOpenChange={setOpen}>
        <DialogContent className="max-w-lg">
          <DialogHeader>
            <DialogTitle>{t("title")}</DialogTitle>
          </DialogHeader>
          <DeliveryPaymentForm
            clientSecret={clientSecret}
            returnUrl={returnUrl}
            isConfirmed={isConfirmed}
            onConfirmed={() => setConfirmed(true)}
            onComplete={complete}
          />
        </DialogContent>
      </Dialog>
    </div>
  );
}

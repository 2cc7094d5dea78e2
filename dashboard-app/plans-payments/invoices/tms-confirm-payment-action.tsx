/*
 * Lets a payer confirm a payment that the bank holds back until they act. A click loads the card
 * provider, starts the confirmation and checks the resulting status; an accepted one is reported
 * through the callback, anything else turns the button into a retry. The provider may take the
 * payer to another page and back in between.
 */
import { TriangleAlert } from "lucide-react";
import { useState } from "react";
import { confirmedStatus, isCardEntryAvailable, loadCardProvider } from "#app/plans-payments/cards";
import { TMS_ALERT_CLASS } from "#app/plans-payments/contract-view";
import { useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import { TmsChangeMethodLink } from "./tms-pay-links";
import { TMS_ACCEPTED_INTENT_STATUSES } from "./use-tms-payment-return-check";

type TmsConfirmPaymentActionProps = {
  clientSecret: string;
  paymentMethodId: string;
  amount: string;
  declined: boolean;
  /**
   * Opens the component in its failed state, with the alert, the retry label and the link for
   * changing the method. It is read on the first render only.
   */
  failedBefore: boolean;
  onConfirmed: () => void;
};

/** For a payment whose bank waits for the payer. */
export function TmsConfirmPaymentAction({ clientSecret, paymentMethodId, ...props }: TmsConfirmPaymentActionProps) {
  const { amount, declined, failedBefore, onConfirmed } = props;
  const t = useTranslations("billingPage.tmsInvoices");
  const [isBusy, setBusy] = useState(false);
  const [hasFailed, setFailed] = useState(failedBefore);
  // Stands after the hooks because their order must be the same in every render.
  if (!isCardEntryAvailable()) return <p className="text-trovela-grey">{t("payPage.unavailable")}</p>;

  async function confirm() {
    setBusy(true);
    // Hides the alert of the last attempt while the new one runs.
    setFailed(false);
    try {
      const provider = await loadCardProvider();
      // A missing provider is treated like any other failure, so the catch below handles both.
      if (!provider) throw new Error("No card provider");
      // The payer leaves the page only if the confirmation requires it, and then returns to the
      // current address. An empty payment method id is left out of the parameters. The promise is
      // handed on without being awaited, so that the next call deals with its outcome.
      const confirmation = provider.confirmPayment({
        clientSecret,
        confirmParams: {
          return_url: window.location.href,
          ...(paymentMethodId && { payment_method: paymentMethodId }),
        },
        redirect: "if_required",
      });
      const { status } = await confirmedStatus(provider, clientSecret, confirmation);
      // A confirmation can end without throwing and still not be accepted, so the status decides
      // whether the caller is told.
      if (!TMS_ACCEPTED_INTENT_STATUSES.includes(status)) throw new Error("Not confirmed");
      onConfirmed();
    } catch {
      setFailed(true);
    } finally {
      // Runs after success and failure alike, so the button cannot stay disabled.
      setBusy(false);
    }
  }

  return (
    <>
      {hasFailed ? (
        <p role="alert" className={TMS_ALERT_CLASS}>
          <TriangleAlert aria-hidden="true" className="mt-0.5 size-4 shrink-0" />
          {t("payPage.error")}
        </p>
      ) : (
        <p className="text-trovela-grey">{declined ? t("payPage.declined") : t("actionRequiredHint")}</p>
      )}
      <div className="flex flex-wrap gap-3">
        <Button size="sm" disabled={isBusy} onClick={() => void confirm()}>
          {isBusy && <Spinner className="size-4" />}
          {isBusy ? t("payPage.confirming") : hasFailed ? t("retry") : t("payPage.confirm", { amount })}
        </Button>
        {hasFailed && <TmsChangeMethodLink />}
      </div>
    </>
  );
}

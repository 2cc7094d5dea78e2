/*
 * Charges the saved payment method for an invoice and shows how that attempt goes. A click sends
 * the request, and the status in the answer decides whether the payer must act, the charge was
 * declined or the collection is under way. The attempt state holds the outcome on screen, while
 * onStarted and onConfirmed tell the parent when to follow the payment or treat it as done.
 * Declined attempts keep the button for another try; started ones replace it with a status text.
 */
import { timestampDate } from "@bufbuild/protobuf/wkt";
import { TriangleAlert } from "lucide-react";
import { useState } from "react";
import { confirmedStatus, loadCardProvider } from "#app/plans-payments/cards";
import { formatTmsDate } from "#app/plans-payments/contract";
import { TMS_ALERT_CLASS } from "#app/plans-payments/contract-view";
import { usePayTmsInvoice } from "#app/plans-payments/invoice-data";
import { refusedFor, usePathname } from "#app/runtime";
import { trackEvent } from "#app/runtime/analytics";
import type { PayTmsInvoiceResponse } from "#sdk/gen/payments/v1/fleet_billing_pb";
import { TmsPaymentAttemptStatus, type TmsPaymentMethod } from "#sdk/gen/payments/v1/tms_contract_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import { TmsChangeMethodLink } from "./tms-pay-links";
import { TMS_ACCEPTED_INTENT_STATUSES } from "./use-tms-payment-return-check";

/**
 * Undefined stands for no attempt yet. The object form is the only one that carries a date, which
 * is why typeof is enough to tell it apart below.
 */
type Attempt = "confirming" | "declined" | "underway" | { scheduledFor: Date };

type TmsPayNowActionProps = {
  organizationId: string;
  invoiceId: string;
  amount: string;
  /** The last collection did not go through. */
  failed: boolean;
  /**
   * Decides the analytics method and whether the direct debit note is shown.
   */
  directDebit: boolean;
  paymentMethod: TmsPaymentMethod | undefined;
  onStarted: () => void;
  onConfirmed: () => void;
};

/** Collects an unpaid invoice once more from the saved account or card. */
export function TmsPayNowAction({
  organizationId,
  invoiceId,
  amount,
  failed,
  directDebit,
  paymentMethod,
  ...on
}: TmsPayNowActionProps) {
  const t = useTranslations("billingPage.tmsInvoices");
  const locale = useLocale();
  const pathname = usePathname();
  const payment = usePayTmsInvoice();
  const [attempt, setAttempt] = useState<Attempt>();

  // Lets the payer complete the extra step that the bank asks for, such as 3-D Secure. It never
  // rejects, so follow can call it without awaiting it.
  async function askPayer(clientSecret: string) {
    setAttempt("confirming");
    try {
      const provider = await loadCardProvider();
      if (!provider) throw new Error("No card provider");
      const { status } = await confirmedStatus(provider, clientSecret, provider.handleNextAction({ clientSecret }));
      // A status of "processing" counts as confirmed too; any status outside the accepted list
      // goes to the catch.
      if (!TMS_ACCEPTED_INTENT_STATUSES.includes(status)) throw new Error("Not confirmed");
      on.onConfirmed();
    } catch {
      // A missing provider, a failed call and an unaccepted status all end here. The parent is
      // still told to follow, because the payment exists by now and its state has to be read
      // again.
      setAttempt("declined");
      on.onStarted();
    }
  }
  function follow({ status, clientSecret, collectionAt }: Omit<PayTmsInvoiceResponse, "$typeName">) {
    trackEvent("tms_invoice_paid_manually", { method: directDebit ? "sepa_debit" : "card" });
    if (status === TmsPaymentAttemptStatus.REQUIRES_ACTION) {
      void askPayer(clientSecret);
      return;
    }
    // The parent is not told, as there is nothing to follow. The button turns into a retry.
    if (status === TmsPaymentAttemptStatus.DECLINED) {
      setAttempt("declined");
      return;
    }
    // A scheduled payment without a date falls back to the plain "underway" text, since there is
    // no day to name.
    const isScheduled = status === TmsPaymentAttemptStatus.SCHEDULED && collectionAt;
    setAttempt(isScheduled ? { scheduledFor: timestampDate(collectionAt) } : "underway");
    on.onStarted();
  }
  const pay = () => {
    // Takes away the alert of an earlier declined attempt before the new request runs.
    setAttempt(undefined);
    // Built from origin and path only, so query values from an earlier return are not sent along.
    const returnUrl = window.location.origin + pathname;
    payment.mutate({ organizationId, invoiceId, returnUrl, paymentMethod }, { onSuccess: follow });
  };

  if (typeof attempt === "object") {
    const date = formatTmsDate(attempt.scheduledFor, locale, "long");
    return <p role="status">{t("payPage.collectingOn", { amount, date })}</p>;
  }
  // No button is rendered from here on, so the same invoice cannot be charged twice by another
  // click.
  if (attempt === "underway") return <p role="status">{t("payPage.collecting")}</p>;

  // Covers both waits, the request itself and the payer's extra step. The mutation is already
  // finished during the second, so isPending alone would free the button too early.
  const isBusy = payment.isPending || attempt === "confirming";
  // A declined attempt comes first. For a failed request, a refusal because no payment method is
  // saved gets its own text, as trying again would not help there.
  const problem = () => {
    if (attempt === "declined") return t("payPage.declined");
    if (!payment.isError) return undefined;
    const isMethodMissing = refusedFor(payment.error, "PAYMENT_METHOD_REQUIRED");
    return isMethodMissing ? t("payPage.methodRequired") : t("payPage.payFailed");
  };
  return (
    <>
      {failed && !attempt && !payment.isError && <p className="text-trovela-grey">{t("payPage.lastFailed")}</p>}
      {problem() && (
        <p role="alert" className={TMS_ALERT_CLASS}>
          <TriangleAlert aria-hidden="true" className="mt-0.5 size-4 shrink-0" />
          {problem()}
        </p>
      )}
      <div className="flex flex-wrap gap-3">
        <Button size="sm" disabled={isBusy} onClick={pay}>
          {isBusy && <Spinner className="size-4" />}
          {isBusy ? t("payPage.confirming") : attempt === "declined" ? t("retry") : t("payPage.confirm", { amount })}
        </Button>
        <TmsChangeMethodLink />
      </div>
      {directDebit && <p className="text-trovela-grey">{t("payPage.directDebitNote")}</p>}
    </>
  );
}

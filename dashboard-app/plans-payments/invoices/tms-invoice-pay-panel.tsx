/*
 * Drives the page on which a fleet pays one invoice. Once the organization is known, the panel
 * reads the payment, the invoice list and the contract, and derives from them which single action
 * to offer. A started payment turns on following, which is passed to both reads and ended by the
 * timer at the bottom. Every route to a confirmed payment runs through the same confirm function,
 * which marks the page as paid and refreshes the invoices.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { useQueryClient } from "@tanstack/react-query";
import { type ReactNode, useEffect, useEffectEvent, useState } from "react";
import { formatTmsDate, formatTmsMoney, useTmsContract } from "#app/plans-payments/contract";
import { TMS_CARD_LIST_CLASS, useTmsPeriodLabel } from "#app/plans-payments/contract-view";
import { refreshTmsInvoicesAfterPayment, useTmsInvoicePayment, useTmsInvoices } from "#app/plans-payments/invoice-data";
import { useResolvedFleetBillingOrganization } from "#app/plans-payments/organization";
import { trackEvent } from "#app/runtime/analytics";
import { FleetTabHeader } from "#app/runtime/records";
import { FleetCompanyDetailRow } from "#app/verification/legal-forms";
import { TmsInvoiceStatus, TmsPaymentAttemptStatus, TmsPaymentMethodType } from "#sdk/gen/payments/v1/tms_contract_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { Skeleton } from "#ui/foundation";
import { LoadFailure } from "#ui/tables";
import { TmsConfirmPaymentAction } from "./tms-confirm-payment-action";
import { TmsInvoicePayDetails, TmsInvoicePdfLink } from "./tms-invoice-pay-details";
import { TmsBackToInvoicesLink, TmsChangeMethodLink } from "./tms-pay-links";
import { TmsPayNowAction } from "./tms-pay-now-action";
import { useTmsPaymentReturnCheck } from "./use-tms-payment-return-check";

/** Ways to pay from which an invoice can be collected once more. */
const TMS_PAY_NOW_METHODS = [TmsPaymentMethodType.SEPA_DEBIT, TmsPaymentMethodType.CARD];
/**
 * A minute and a half, after which the watch ends even if the payment is still undecided.
 */
const TMS_PAYMENT_FOLLOW_MS = 90_000;
const { COLLECTING, OPEN, FAILED, OVERDUE } = TmsInvoiceStatus;

/** Lets a fleet pay one invoice by hand. */
export function TmsInvoicePayContent({ invoiceId }: { invoiceId: string }) {
  const { organizationId, isResolvingOrganization } = useResolvedFleetBillingOrganization();
  if (isResolvingOrganization || !organizationId) return <Skeleton className="min-h-60 w-full rounded-2xl" />;
  // The key remounts the panel when the organization changes, so isFollowing and isConfirmed never
  // carry over from one organization to another.
  return <TmsInvoicePayPanel key={organizationId} organizationId={organizationId} invoiceId={invoiceId} />;
}

type InvoiceProps = { organizationId: string; invoiceId: string };

function TmsInvoicePayPanel({ organizationId, invoiceId }: InvoiceProps) {
  const t = useTranslations("billingPage.tmsInvoices");
  const locale = useLocale();
  const periodLabel = useTmsPeriodLabel();
  const queryClient = useQueryClient();
  const [isFollowing, setFollowing] = useState(false);
  const [isConfirmed, setConfirmed] = useState(false);
  const payment = useTmsInvoicePayment(organizationId, invoiceId, isFollowing);
  const invoices = useTmsInvoices(organizationId, isFollowing);
  const { data: contract } = useTmsContract({ organizationId });
  // Shared by the check after a bank redirect, the confirm form and the pay-now action. The flag
  // is set before the refresh, which is not awaited, so the payer sees the result without waiting
  // for new data.
  const confirm = () => {
    setConfirmed(true);
    trackEvent("tms_invoice_paid_manually", { method: "card" });
    void refreshTmsInvoicesAfterPayment(queryClient);
  };
  const returnCheck = useTmsPaymentReturnCheck(confirm);

  // The return check must finish first. Otherwise the payer could be offered the payment form for
  // a payment just confirmed on the bank's page.
  if (payment.isPending || invoices.isPending || returnCheck === "checking") {
    return <Skeleton className="min-h-60 w-full rounded-2xl" />;
  }
  // Only a missing payment stops the page. When just the invoice list failed, the page goes on
  // with invoice undefined, which rules out the collecting and pay-now branches.
  if (!payment.data) {
    // For these two codes the same id would fail again, so the page offers the way back instead of
    // a retry. Any other failure can be tried again.
    const isUnknown =
      payment.error instanceof ConnectError && [Code.NotFound, Code.InvalidArgument].includes(payment.error.code);
    if (!isUnknown) return <LoadFailure message={t("loadFailed")} onRetry={payment.refetch} />;
    return (
      <div className="flex flex-col items-start gap-4">
        <p role="alert">{t("payPage.notFound")}</p>
        <TmsBackToInvoicesLink />
      </div>
    );
  }

  const { outstandingCents, currency, invoiceNumber, clientSecret, paymentMethodId, status } = payment.data;
  const amount = formatTmsMoney(outstandingCents, currency, locale);
  const isOutstanding = outstandingCents > 0n;
  const invoice = invoices.data?.invoices.find(({ id }) => id === invoiceId);
  const period = periodLabel(invoice?.periodStart, invoice?.periodEnd);
  // An open invoice counts as collecting only if it has a collection date. Without one, nothing is
  // under way and the later branches decide.
  const isCollecting = invoice?.status === COLLECTING || (invoice?.status === OPEN && Boolean(invoice.collectionAt));
  // Three things must hold: the last collection failed or the invoice is overdue, the saved method
  // is active, and the contract collects by direct debit or card. While the contract is not read
  // this is false.
  const canPayNow =
    (invoice?.status === FAILED || invoice?.status === OVERDUE) &&
    contract?.paymentMethod?.active === true &&
    TMS_PAY_NOW_METHODS.includes(contract.collectionMethod);

  // The order of the tests matters, and the first that fits wins. Say 11900n cents are
  // outstanding, the invoice has failed and an active card is saved: with no client secret, the
  // tests fall through to pay now. After confirm runs, the first test answers at once, although
  // the data read earlier may still say 11900n.
  const action = (): ReactNode => {
    if (isConfirmed) return <p role="status">{t("payPage.confirmed")}</p>;
    // A client secret means that a payment waits for the payer, so it comes before the checks on
    // amount and status.
    if (clientSecret) {
      return (
        <TmsConfirmPaymentAction
          clientSecret={clientSecret}
          paymentMethodId={paymentMethodId}
          amount={amount}
          declined={status === TmsPaymentAttemptStatus.DECLINED}
          failedBefore={returnCheck === "failed"}
          onConfirmed={confirm}
        />
      );
    }
    if (!isOutstanding) return <p role="status">{t("payPage.settled")}</p>;
    if (isCollecting) {
      // The date is optional for an invoice in status COLLECTING, so there is a text without one.
      const at = invoice?.collectionAt;
      return (
        <p role="status">
          {at
            ? t("payPage.collectingOn", { amount, date: formatTmsDate(at, locale, "long") })
            : t("payPage.collecting")}
        </p>
      );
    }
    if (canPayNow) {
      return (
        <TmsPayNowAction
          organizationId={organizationId}
          invoiceId={invoiceId}
          amount={amount}
          failed={invoice?.status === FAILED}
          directDebit={contract?.collectionMethod === TmsPaymentMethodType.SEPA_DEBIT}
          paymentMethod={contract?.paymentMethod}
          onStarted={() => {
            // Following starts before the refresh, so the reads already know that a change is
            // expected. The timer below turns it off again.
            setFollowing(true);
            void refreshTmsInvoicesAfterPayment(queryClient);
          }}
          onConfirmed={confirm}
        />
      );
    }
    // Reached when money is outstanding but nothing is being collected and the saved method cannot
    // be charged from here. Changing the method is then the main action.
    return (
      <>
        <p className="text-trovela-grey">{t("payPage.nothingWaiting")}</p>
        <TmsChangeMethodLink primary />
      </>
    );
  };

  // The period serves as the title when it is known, with the invoice number as description.
  // Without a period the number moves into the title.
  return (
    <div className="flex flex-col items-start parts-6 text-sm">
      <TmsBackToInvoicesLink />
      <FleetTabHeader
        title={period ? t("payPage.titlePeriod", { period }) : t("payPage.title", { number: invoiceNumber })}
        description={period && invoiceNumber}
      />
      <div className="w-full max-w-2xl">
        <dl className={TMS_CARD_LIST_CLASS}>
          <TmsInvoicePayDetails organizationId={organizationId} invoice={invoice} />
          <FleetCompanyDetailRow label={t("payPage.outstanding")}>
            <span className="font-semibold text-lg tabular-nums">{amount}</span>
          </FleetCompanyDetailRow>
        </dl>
        <TmsInvoicePdfLink organizationId={organizationId} invoiceId={invoiceId} />
      </div>
      <div className="flex max-w-2xl flex-col items-start gap-4">{action()}</div>
      <TmsPaymentFollowTimer
        following={isFollowing}
        settled={Boolean(clientSecret) || !isOutstanding || isConfirmed}
        onStop={() => setFollowing(false)}
      />
    </div>
  );
}

/**
 * The parent owns the following flag; this component only asks for it to be cleared. It is a
 * component of its own because settled depends on payment data that the panel has only after its
 * early returns, where it can no longer call hooks.
 */
type TmsPaymentFollowTimerProps = { following: boolean; settled: boolean; onStop: () => void };

/** Ends the watch over a payment once it is decided, or when it takes too long. */
function TmsPaymentFollowTimer({ following, settled, onStop }: TmsPaymentFollowTimerProps) {
  // The parent passes a new onStop on each render. As an effect event it is no dependency, so
  // those renders do not restart the 90 seconds.
  const stop = useEffectEvent(onStop);
  useEffect(() => {
    if (!following) return;
    // Settled also covers a payment that now needs the payer, since waiting longer would not bring
    // it forward.
    if (settled) {
      stop();
      return;
    }
    const timer = setTimeout(stop, TMS_PAYMENT_FOLLOW_MS);
    // Clears the timer when the payment settles, following ends or the panel goes away, so a stale
    // timer cannot end a later watch early.
    return () => clearTimeout(timer);
  }, [following, settled]);
  return null;
}

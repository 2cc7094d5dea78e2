/*
 * Labels the payment method and adds notes on its condition, all read from the contract passed in.
 * A direct debit setup shows as pending or failed whatever collection is given, so a fleet paying
 * another way still learns of it. The inactive warning is left out for bank transfer.
 */
import { TmsPaymentMethodLabel } from "#app/plans-payments/contract-view";
import { TmsCheckoutStatus, type TmsContract, TmsPaymentMethodType } from "#sdk/gen/payments/v1/tms_contract_pb";
import { useTranslations } from "#ui/environment";

type TmsPaymentMethodSummaryProps = { contract: TmsContract; collection: TmsPaymentMethodType };

/** How invoices are paid, and what is still under way or wrong about it. */
export function TmsPaymentMethodSummary({ contract, collection }: TmsPaymentMethodSummaryProps) {
  const t = useTranslations("billingPage.fleetSubscription.tmsContract.payment");
  const { paymentMethod, directDebitSetup: setup } = contract;
  // Without a setup this is empty, but neither message that uses it is then rendered.
  const last4 = setup?.ibanLast4 ?? "";
  return (
    <div className="flex flex-col gap-1 text-sm">
      <TmsPaymentMethodLabel collection={collection} method={paymentMethod} />
      {setup?.state === TmsCheckoutStatus.PENDING && (
        <p role="status" className="text-trovela-grey">
          {t("directDebitPending", { last4 })}
        </p>
      )}
      {setup?.state === TmsCheckoutStatus.FAILED && (
        <p role="alert" className="text-destructive">
          {t("directDebitFailed", { last4 })}
        </p>
      )}
      {paymentMethod && !paymentMethod.active && collection !== TmsPaymentMethodType.BANK_TRANSFER && (
        <p role="alert" className="text-destructive">
          {t("inactive")}
        </p>
      )}
    </div>
  );
}

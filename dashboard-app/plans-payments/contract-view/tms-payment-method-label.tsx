/*
 * Puts an icon beside the payment label and, on request, the mandate reference below it. Icon and
 * text both rest on matchingTmsPaymentMethod, so they describe the same saved method. When nothing
 * matches, the label stands without an icon.
 */
import { Landmark } from "lucide-react";
import { PaymentBrandIcon, resolvePaymentMethodBadge } from "#app/plans-payments/payment-badges";
import { type TmsPaymentMethod, TmsPaymentMethodType } from "#sdk/gen/payments/v1/tms_contract_pb";
import { useTranslations } from "#ui/environment";
import { matchingTmsPaymentMethod, useTmsPaymentLabel } from "./tms-labels";

type TmsPaymentMethodLabelProps = {
  collection: TmsPaymentMethodType;
  method: TmsPaymentMethod | undefined;
  /** Names the reference of a SEPA mandate too. */
  mandate?: boolean;
};

/** How invoices are paid, in a line. */
export function TmsPaymentMethodLabel({ collection, method, mandate = false }: TmsPaymentMethodLabelProps) {
  const t = useTranslations("billingPage.fleetSubscription.tmsContract.payment");
  const label = useTmsPaymentLabel();
  const matching = matchingTmsPaymentMethod(collection, method);
  // Also false when nothing matches, which is why the card icon below tests for a match as well.
  // The reference needs the flag, a matching SEPA debit and a reference that is not empty.
  const isSepa = matching?.method === TmsPaymentMethodType.SEPA_DEBIT;
  return (
    <div>
      <p className="flex items-center gap-2">
        {matching && isSepa && <Landmark aria-hidden="true" className="size-5 shrink-0" />}
        {matching && !isSepa && <PaymentBrandIcon {...resolvePaymentMethodBadge("card", matching.brand)} />}
        {label(collection, method)}
      </p>
      {mandate && isSepa && matching?.mandateReference && (
        <p className="mt-1 text-trovela-grey">{t("mandateReference", { reference: matching.mandateReference })}</p>
      )}
    </div>
  );
}

/*
 * Shows a line on the cost of waiting and, behind an info button, the terms of loading and the way
 * extra time is charged. Helpers choose the text as a key with optional values, and the component
 * translates it. Without a notice on waiting nothing appears, not even the one on loading.
 */
import { loadingFeeNotice, waitingChargeKey, waitingFeeNotice } from "#app/orders";
import type { WaitingTerms } from "#sdk/gen/orders/v1/order_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { InfoPopover } from "#ui/overlays";
import type { PaymentChoice } from "../payment/payment-plan";

type WaitingTimeProps = {
  waitingFreeMinutes?: number | undefined;
  waitingTerms?: WaitingTerms | undefined;
  /** Once it is chosen: extra time is charged the same way. */
  paymentChoice?: PaymentChoice;
};

/** What waiting at a stop costs, and how time beyond what was booked is charged. */
export function WaitingTime({ waitingFreeMinutes, waitingTerms, paymentChoice }: WaitingTimeProps) {
  const t = useTranslations("loadingTime");
  const locale = useLocale();
  // Minutes passed on their own win over those of the terms, even when they are 0: 0 beside terms
  // of 15 gives 0.
  const notice = waitingFeeNotice(
    { freeMinutes: waitingFreeMinutes ?? waitingTerms?.freeMinutes, terms: waitingTerms },
    locale,
  );
  if (!notice) return null;
  const isCharged = notice.key === "waitingPaid" || notice.key === "waitingPaidCapped";
  const loading = loadingFeeNotice(waitingTerms, locale);
  // Stays undefined while waiting costs nothing or no payment is chosen; the info button then
  // depends on the loading notice alone.
  const charge = isCharged && paymentChoice ? waitingChargeKey(paymentChoice) : undefined;
  return (
    <div className="mt-3 flex items-center gap-1 text-trovela-grey text-xs">
      <p>{t(notice.key, "values" in notice ? notice.values : {})}</p>
      {(loading || charge) && (
        <InfoPopover label={t("waitingInfoLabel")} title={t("waitingInfoTitle")}>
          {loading && <p>{t(loading.key, "values" in loading ? loading.values : {})}</p>}
          {charge && <p>{t(charge)}</p>}
        </InfoPopover>
      )}
    </div>
  );
}

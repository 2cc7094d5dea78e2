/*
 * Shows the partner fleet's name beside its price, read from the quote query in usePartnerBooking.
 * A failed quote gives way to a message with a retry, a running one to a skeleton, and a missing
 * price to the note that it follows after confirmation.
 */
import { formatMoney, hasFailedToLoad } from "#app/runtime";
import { useLocale, useTranslations } from "#ui/environment";
import { cn, Skeleton } from "#ui/foundation";
import { LoadFailure } from "#ui/tables";
import { ReviewCard } from "../components/frame/review-card";
import type { PartnerBooking } from "./use-partner-booking";

/** What a partner fleet asks for the order, where it says so beforehand. */
export function PartnerPriceCard({ booking: { partner, isPriced, quote } }: { booking: PartnerBooking }) {
  const t = useTranslations("businessCarriers.checkout");
  const tForm = useTranslations("dashboardPlaceOrder");
  const locale = useLocale();
  // isFetching is also true when an earlier price is asked for again, so the skeleton hides the
  // old amount, and a retry replaces the failure message at once.
  const { data, isFetching, refetch } = quote;
  // A quote of null, where the fleet has no price, passes through both && steps, and the ?? below
  // then picks the note.
  const price = data && formatMoney(data.amountCents, data.currencyCode, locale);
  const amount = price && (data.quoteMode === "estimate" ? t("estimatedPrice", { price }) : price);
  return (
    <ReviewCard title={t("priceLabel")} className="@4xl:rounded-b-none @4xl:border-b-0 @4xl:pb-0">
      {hasFailedToLoad(quote) && !isFetching ? (
        <LoadFailure inline message={tForm("estimateError")} onRetry={refetch} />
      ) : (
        <dl className="flex items-baseline justify-between gap-4">
          <dt className="min-w-0 text-trovela-grey">{partner?.fleetName || t("unnamedFleet")}</dt>
          <dd className={cn("shrink-0", amount ? "font-bold text-2xl tabular-nums" : "font-medium")}>
            {isPriced && isFetching ? <Skeleton className="h-8 w-28" /> : (amount ?? t("priceAfterConfirmation"))}
            {amount && !isFetching && (
              <span className="block text-end font-normal text-sm text-trovela-grey">{t("inclVat")}</span>
            )}
          </dd>
        </dl>
      )}
    </ReviewCard>
  );
}

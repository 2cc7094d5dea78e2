/*
 * Two failure panels, one for tours and one for orders, which differ in their texts alone and
 * leave the retry to the caller.
 */
import { useTranslations } from "#ui/environment";
import { LoadFailure } from "#ui/tables";

/** Without the tours nobody can see who is free. */
export function TourDataErrorPanel({ onRetry }: { onRetry: () => unknown }) {
  const t = useTranslations("fleetScheduler.tourData");
  return <LoadFailure message={t("errorTitle")} hint={t("errorDescription")} onRetry={onRetry} />;
}

export function OrderDataErrorPanel({ onRetry }: { onRetry: () => unknown }) {
  const t = useTranslations("fleetScheduler.orderData");
  return <LoadFailure message={t("errorTitle")} hint={t("errorDescription")} onRetry={onRetry} />;
}

/*
 * Fills the height of its place with a centred spinner and a translated line, which the status
 * role announces.
 */
import { useTranslations } from "#ui/environment";
import { Spinner } from "#ui/foundation";

export function OrderFormLoading() {
  const t = useTranslations("dashboardPlaceOrder");
  return (
    <div role="status" className="flex h-full min-h-60 flex-col items-center justify-center gap-3 text-trovela-grey">
      <Spinner className="size-8" />
      {t("loadingOrderForm")}
    </div>
  );
}

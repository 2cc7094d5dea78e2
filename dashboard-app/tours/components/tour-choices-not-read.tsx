import { NotRead, type Reading } from "#app/runtime/reading";
import { useTranslations } from "#ui/environment";
import { Skeleton } from "#ui/foundation";

/** Stands where a driver or a vehicle would, until they have been read. */
export function TourChoicesNotRead({ choices }: { choices: Reading }) {
  const t = useTranslations("dashboardPlaceOrder.internalAssignment");
  return <NotRead of={choices} inline failed={t("loadFailed")} waiting={<Skeleton className="h-10 w-full" />} />;
}

import { isSoonestPickup } from "#app/order-creation";
import { DISPLAY_TIME_ZONE, formatZonedTime, platformDate } from "#app/runtime";
import { useLocale, useTranslations } from "#ui/environment";

/** For when an order is: as soon as possible, or day and time. One that repeats is driven at that time each day. */
export function usePickupText({ repeats }: { repeats: boolean }): (pickup: Date) => string {
  const t = useTranslations("dashboardPlaceOrder");
  const locale = useLocale();
  return (pickup) => {
    if (!repeats && isSoonestPickup(pickup, platformDate())) return t("scheduleTimeNow");
    const timeZone = DISPLAY_TIME_ZONE;
    const day = pickup.toLocaleDateString(locale, { weekday: "short", day: "numeric", month: "short", timeZone });
    return `${day}, ${formatZonedTime(pickup, timeZone)}`;
  };
}

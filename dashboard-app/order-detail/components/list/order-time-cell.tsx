import { timestampDate } from "@bufbuild/protobuf/wkt";
import { addDaysToDateKey, DISPLAY_TIME_ZONE, formatZonedDateKey, formatZonedTime } from "#app/runtime";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { useLocale, useTranslations } from "#ui/environment";

/** When an order is to be picked up; without a plan, when it was made. */
function displayTime({ scheduledTime, createdAt }: Order): Date | undefined {
  const planned = new Date(scheduledTime);
  if (!Number.isNaN(planned.getTime())) return planned;
  return createdAt && timestampDate(createdAt);
}

/** The time of an order and its day, in words where they are shorter. */
export function useOrderTime(order: Order): { time: string; day: string; iso: string } | undefined {
  const t = useTranslations("timeWindows");
  const locale = useLocale();
  const moment = displayTime(order);
  if (!moment) return undefined;
  const today = formatZonedDateKey(new Date(), DISPLAY_TIME_ZONE);
  const day = formatZonedDateKey(moment, DISPLAY_TIME_ZONE);
  const isNear = (days: number) => addDaysToDateKey(today, days) === day;
  const isThisYear = day.slice(0, 4) === today.slice(0, 4);
  const date = moment.toLocaleDateString(locale, {
    timeZone: DISPLAY_TIME_ZONE,
    day: "numeric",
    month: "short",
    ...(!isThisYear && { year: "numeric" }),
  });
  return {
    time: formatZonedTime(moment, DISPLAY_TIME_ZONE),
    day: isNear(0) ? t("today") : isNear(1) ? t("tomorrow") : isNear(-1) ? t("yesterday") : date,
    iso: moment.toISOString(),
  };
}

export function OrderTimeCell({ order }: { order: Order }) {
  const moment = useOrderTime(order);
  if (!moment) return "—";
  return (
    <time dateTime={moment.iso} className="flex flex-col whitespace-nowrap leading-4.5">
      <span className="font-semibold tabular-nums">{moment.time}</span>
      <span className="text-trovela-grey">{moment.day}</span>
    </time>
  );
}

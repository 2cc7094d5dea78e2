/*
 * Turns an order into the pickup text of its row. The hook returns one function to run for each
 * order, so the words and formatters are prepared once for all rows; the cell only lays out what
 * that function gives. Both today and the order's day are reckoned in DISPLAY_TIME_ZONE, whatever
 * zone the browser is in.
 */
import { timestampDate } from "@bufbuild/protobuf/wkt";
import { useMemo } from "react";
import { plannedPickup } from "#app/orders";
import { addDaysToDateKey, DISPLAY_TIME_ZONE, dateTimeFormat, formatZonedLocalDateTime, useToday } from "#app/runtime";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { useLocale, useTranslations } from "#ui/environment";

/** When an order is to be picked up; without a plan, when it was made. */
function displayTime(order: Order): Date | undefined {
  const { start, end } = plannedPickup(order);
  return start ?? end ?? (order.createdAt && timestampDate(order.createdAt));
}

export type OrderTime = { time: string; day: string; iso: string };

/** Tells an order's time and its day, in words where they are shorter. */
export function useOrderTimes(): (order: Order) => OrderTime | undefined {
  const t = useTranslations("timeWindows");
  const locale = useLocale();
  const today = useToday(DISPLAY_TIME_ZONE);
  return useMemo(() => {
    // Keys have the form that an order's day is cut to below, so a plain lookup finds the word.
    const words = new Map([
      [addDaysToDateKey(today, -1), t("yesterday")],
      [today, t("today")],
      [addDaysToDateKey(today, 1), t("tomorrow")],
    ]);
    const date = { timeZone: DISPLAY_TIME_ZONE, day: "numeric", month: "short" } as const;
    const thisYear = dateTimeFormat(locale, date);
    const otherYear = dateTimeFormat(locale, { ...date, year: "numeric" });
    return (order) => {
      const moment = displayTime(order);
      if (!moment) return undefined;
      const [day = "", time = ""] = formatZonedLocalDateTime(moment, DISPLAY_TIME_ZONE).split("T");
      // The year is named only if it differs from today's: on 2025-12-31, a pickup on 2026-01-02
      // shows its year, while 2026-01-01 still reads as tomorrow.
      const format = day.slice(0, 4) === today.slice(0, 4) ? thisYear : otherYear;
      return {
        time,
        day: words.get(day) ?? format.format(moment),
        iso: moment.toISOString(),
      };
    };
  }, [t, locale, today]);
}

export function OrderTimeCell({ moment }: { moment: OrderTime | undefined }) {
  if (!moment) return "—";
  return (
    <time dateTime={moment.iso} className="flex flex-col whitespace-nowrap leading-4.5">
      <span className="font-semibold tabular-nums">{moment.time}</span>
      <span className="text-trovela-grey">{moment.day}</span>
    </time>
  );
}

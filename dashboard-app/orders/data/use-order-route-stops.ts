/*
 * Binds translations, locale, time zone and clock into a formatter, which can serve many orders,
 * and applies it to a single order in the second hook. The formatter keeps its identity until one
 * of its dependencies changes, and the rows are rebuilt with it.
 */
import { useCallback, useMemo } from "react";
import { platformDate, useToday } from "#app/runtime";
import type { Order, WaypointExecution } from "#sdk/gen/orders/v1/order_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { buildOrderStopRows, type OrderStopRow } from "../rules/order-stop-rows";

/** Turns orders into rows of stops in the reader's language. */
export function useStopRowFormatter(
  timeZone: string,
): (order: Order, executions?: readonly WaypointExecution[]) => OrderStopRow[] {
  const t = useTranslations("orderSheet");
  const tWindow = useTranslations("timeWindows");
  const locale = useLocale();
  // The callback never reads this value; as a dependency it replaces the function when the day
  // changes.
  const today = useToday(timeZone);
  // biome-ignore lint/correctness/useExhaustiveDependencies: after midnight the rows name their days anew
  return useCallback(
    (order, executions) => buildOrderStopRows(order, { timeZone, executions, t, tWindow, locale, now: platformDate() }),
    [t, tWindow, locale, timeZone, today],
  );
}

export function useOrderRouteStops(
  order: Order | undefined,
  timeZone: string,
  executions?: readonly WaypointExecution[],
): OrderStopRow[] {
  const toRows = useStopRowFormatter(timeZone);
  // No order gives no rows. Executions are compared by reference, so a new array on each render
  // builds the rows again.
  return useMemo(() => (order ? toRows(order, executions) : []), [order, executions, toRows]);
}

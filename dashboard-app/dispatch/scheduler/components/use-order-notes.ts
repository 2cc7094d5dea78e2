/*
 * Builds the texts that explain an order beyond its block: pickup window, warnings and tooltip.
 * Both hooks read the translations once and return a plain function, which may then be called for
 * many orders or inside a condition, where a hook may not.
 */
import { pickupWindow } from "#app/orders";
import { formatTimeWindowRange, timeWindowLabels } from "#app/runtime";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { orderNames, scheduledStart } from "../rules/scheduled-order";
import { isOutsideWindow } from "../rules/scheduler-time";

/** What an order's pickup window says, and when a time misses it. */
export function usePickupWindowTexts(timeZone: string) {
  const t = useTranslations("fleetScheduler.calendar");
  const labels = timeWindowLabels(useTranslations("timeWindows"));
  const locale = useLocale();
  return (order: Order, instant: Date | null) => {
    const window = pickupWindow(order);
    const text = window && formatTimeWindowRange(window, locale, timeZone, { labels });
    // An order without a time cannot miss its window, so a null instant never gives a warning.
    const isOutside = instant !== null && isOutsideWindow(instant, window);
    return { window: text, warning: text && isOutside ? t("outsideWindow", { window: text }) : undefined };
  };
}

/** Everything that an order's block has no room for. */
export function useOrderNotes(timeZone: string) {
  const t = useTranslations("fleetScheduler.calendar");
  const windowTexts = usePickupWindowTexts(timeZone);
  return (order: Order, conflicts: readonly string[] = []) => {
    const { window, warning } = windowTexts(order, scheduledStart(order));
    const conflict = conflicts.length > 0 ? t("conflict", { names: conflicts.join(", ") }) : undefined;
    const route = `${order.pickup?.address ?? ""} → ${order.dropoff?.address ?? ""}`;
    // Lines without text drop out here. The route stays even when both addresses are missing,
    // because the arrow remains.
    const tooltip = [orderNames(order), route, window, warning, conflict].filter(Boolean).join("\n");
    return { tooltip, warning, conflict };
  };
}

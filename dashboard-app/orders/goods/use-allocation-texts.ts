/*
 * Hooks that hand out functions for writing waypoints, quantities and units as text. Each function
 * is memoized and changes only with the translations or the locale, so it can serve as a
 * dependency.
 */
import { useCallback } from "react";
import { joinFacts } from "#sdk/locale";
import { useLocale, useTranslations } from "#ui/environment";
import { shortAddress } from "../rules/order-address";
import type { AllocationWaypoint } from "./goods-allocations";
import { formatMilliQuantity } from "./milli-quantity";

/** "Stop 2 · Lindenallee 12" */
export function useWaypointLabel() {
  const t = useTranslations("goodsAllocations.waypoint");
  return useCallback(
    ({ index }: Pick<AllocationWaypoint, "index">, stopCount: number, address = "") => {
      // `stopCount` leaves out pickup and drop-off: with 2 stops, index 3 is the drop-off and
      // index 1 reads as number 2.
      const role =
        index === 0 ? t("pickup") : index === stopCount + 1 ? t("dropoff") : t("stop", { number: index + 1 });
      return joinFacts([role, address.trim() && shortAddress(address)]);
    },
    [t],
  );
}

/** "2.5 pcs", in German "2,5 Stk." */
export function useAllocationQuantityFormatter() {
  const locale = useLocale();
  return useCallback(
    (milli: bigint, unit: string) =>
      `${formatMilliQuantity(milli, locale.startsWith("de") ? "de" : "en")} ${unit}`.trim(),
    [locale],
  );
}

/** The name of a unit of measure; one that nobody knows keeps its code. */
export function useGoodsUnitLabel() {
  const t = useTranslations("consignments.units");
  return useCallback(
    ({ unitCode, unit }: { unitCode: string; unit: string }) => {
      const code = unitCode as Parameters<typeof t>[0];
      // The lookup happens only for a code that has a translation; an empty code falls back to
      // `unit`.
      return unitCode && t.has(code) ? t(code) : unitCode || unit;
    },
    [t],
  );
}

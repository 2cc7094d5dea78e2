/*
 * Gives components a function that turns a fare breakdown into display rows. The hook adds
 * translated labels and the locale, while fleetFareRows builds the rows from the fare and the
 * caller's remaining options.
 */
import { useCallback } from "react";
import { useLocale, useTranslations } from "#ui/environment";
import {
  type FleetFareBreakdown,
  type FleetFareRow,
  type FleetFareRowOptions,
  fleetFareRows,
} from "../rules/fleet-fare";

/** Writes a tariff price line by line in the user's language; without a tariff there are no lines. */
export function useFleetFareRows() {
  const t = useTranslations("fleetTariffPricing.breakdown");
  const locale = useLocale();
  // Keeps one identity until the language changes, so callers can list it among their
  // dependencies.
  return useCallback(
    (
      fare: FleetFareBreakdown | null | undefined,
      options: Omit<FleetFareRowOptions, "locale" | "labels">,
    ): FleetFareRow[] => {
      if (!fare) return [];
      const labels = {
        baseFare: t("baseFare"),
        distance: (values: { km: string; price: string }) => t("distance", values),
        minimumFare: t("minimumFare"),
        extra: t("extra"),
        priorityFee: t("priorityFee"),
      };
      return fleetFareRows(fare, { ...options, locale, labels });
    },
    [t, locale],
  );
}

/*
 * Connects the extras list to its two sources: what a vehicle offers to customers, and what a
 * fleet has in its own catalogue. Each section loads its offer, takes the shared labels and hands
 * the remaining props through to ExtrasList unchanged. The fleet section also adds up the
 * selection below the list and disappears when its catalogue is empty.
 */
import { formatMoney, hasFailedToLoad } from "#app/runtime";
import type { WaitingTerms } from "#sdk/gen/orders/v1/order_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { useFleetCatalogExtras, useVehicleExtras } from "../data/use-offered-extras";
import { selectedExtrasTotalCents } from "../rules/extras-selection";
import type { PlaceOrderExtras } from "../rules/place-order-extras";
import { ExtrasList, type ExtrasListLabels } from "./extras-list";

/**
 * The translated texts for ExtrasList, kept in one hook so that both sections word the same states
 * alike.
 */
export function useExtrasLabels(): ExtrasListLabels {
  const t = useTranslations("dashboardPlaceOrder.extras");
  return {
    heading: t("label"),
    loading: t("loading"),
    loadFailed: t("loadFailed"),
    required: t("required"),
    quantity: t("quantity"),
    selectionAdjusted: t("restoredSelectionAdjusted"),
  };
}

type SectionProps = {
  state: PlaceOrderExtras;
  onChange: (extras: PlaceOrderExtras) => void;
  /** Something that was chosen is no longer offered. */
  isAdjusted?: boolean;
  disabled?: boolean;
};

type VehicleExtrasSectionProps = SectionProps & {
  /**
   * May be null before a vehicle is chosen; the value goes to the query hook as it is, since the
   * hook has to run on every render.
   */
  vehicleId: string | null;
  waitingFreeMinutes?: number | undefined;
  waitingTerms?: WaitingTerms | undefined;
};

/** What customers can book with a vehicle, at the platform's prices. */
export function VehicleExtrasSection({ vehicleId, ...list }: VehicleExtrasSectionProps) {
  const query = useVehicleExtras(vehicleId);
  const { data, isLoading } = query;
  const labels = useExtrasLabels();
  return <ExtrasList {...list} extras={data} isLoading={isLoading} isError={hasFailedToLoad(query)} labels={labels} />;
}

/**
 * The total is shown unless the caller turns it off, for instance where a sum is already on
 * screen.
 */
type FleetExtrasSectionProps = SectionProps & { vehicleTypeId: string | null; showPriceTotal?: boolean };

/** What a fleet books with its own orders, at its own prices. */
export function FleetExtrasSection({ vehicleTypeId, showPriceTotal = true, ...list }: FleetExtrasSectionProps) {
  const t = useTranslations("dashboardPlaceOrder.extras");
  const locale = useLocale();
  const query = useFleetCatalogExtras(vehicleTypeId);
  const { data, isLoading } = query;
  const labels = useExtrasLabels();
  // Checks for a loaded but empty catalogue. While loading, data is undefined, so the list still
  // renders its placeholders.
  if (data?.length === 0) return null;
  // Needs the offer as well as the selection, since prices are read from the offered extras. A
  // total of 0 hides the line and its hint.
  const totalCents = selectedExtrasTotalCents(list.state, data ?? []);
  return (
    <div>
      <ExtrasList {...list} extras={data} isLoading={isLoading} isError={hasFailedToLoad(query)} labels={labels} />
      {showPriceTotal && totalCents > 0 && (
        <p className="mt-3 text-sm">
          <span className="font-semibold tabular-nums">
            {t("fleetTotal", { amount: formatMoney(totalCents, "EUR", locale) })}
          </span>
          <span className="block text-trovela-grey text-xs">{t("fleetPriceHint")}</span>
        </p>
      )}
    </div>
  );
}

/*
 * Settles the price of a fleet's own order in two steps. The plan and the number of tariffs first
 * decide which mode applies; then the route becomes the input of a quote, which is asked for in
 * tariff mode alone. The quote, the typed price and the fingerprint of the input go into the
 * shared pricing rules, whose state and status are handed back together.
 */
import { useQuery } from "@connectrpc/connect-query";
import { paymentsTransport, useOnboardingStatus } from "#app/runtime";
import { fleetModuleEnabled } from "#app/session";
import { FleetPricingService, type GetMyFleetTariffsResponse } from "#sdk/gen/pricing/v1/pricing_pb";
import { useInternalOrderQuote } from "../data/internal-order-quote";
import {
  effectiveInternalPricingMode,
  hasFleetTariffs,
  type InternalQuoteInput,
  internalQuoteFingerprint,
  internalQuoteStatus,
  resolveInternalPricingState,
} from "../rules/internal-pricing";
import type { OrderStop } from "../rules/order-stop";
import type { PlaceOrderExtras } from "../rules/place-order-extras";
import { buildEstimateInput } from "../rules/price-estimate";
import type { InternalOrderInputs } from "./internal-order-inputs";

/**
 * Declared outside the hook so that it stays the same function and the query need not select anew
 * on each render.
 */
const countTariffs = ({ tariffs }: GetMyFleetTariffsResponse) => tariffs.length;

type PricedOrder = {
  organizationId: string;
  stops: readonly OrderStop[];
  vehicleTypeId: string | null;
  extras: PlaceOrderExtras;
};

/** The price of a fleet's own order: by its tariff, as typed, or none. */
export function useInternalPrice(order: PricedOrder, inputs: InternalOrderInputs, { visible }: { visible: boolean }) {
  const { organizationId } = order;
  const tariffs = useQuery(
    FleetPricingService.method.getMyFleetTariffs,
    { organizationId },
    {
      transport: paymentsTransport,
      enabled: visible && organizationId !== "",
      select: countTariffs,
      meta: { silent: true },
    },
  );
  // Whether there can be tariffs is for the plan to say: a list that could not be read is not an empty one.
  const entitlements = useOnboardingStatus().data?.organizationEntitlements;
  // Undefined means that the plan has not been read yet, which is not the same as a plan without
  // the module.
  const moduleEnabled = entitlements ? fleetModuleEnabled(entitlements, "fleet_tariffs") : undefined;
  const hasTariffs = hasFleetTariffs({ moduleEnabled, tariffCount: tariffs.data });
  const mode = effectiveInternalPricingMode(inputs.internalPricingMode ?? "fleet_tariff", hasTariffs);

  const route = buildEstimateInput(order);
  const input: InternalQuoteInput | null = route ? { ...route, stops: route.waypoints } : null;
  // Must come from the same input as the query below, since both rules get it together with the
  // quote. Without a route or an organization it is null.
  const inputFingerprint = input && organizationId ? internalQuoteFingerprint(organizationId, input) : null;
  // A typed price needs no quote, so the query rests in the other modes.
  const query = useInternalOrderQuote(organizationId, input, { enabled: visible && mode === "fleet_tariff" });
  const state = resolveInternalPricingState({
    visible,
    mode,
    quote: query.data,
    inputFingerprint,
    manualPrice: inputs.internalPrice ?? "",
    manualPriceFingerprint: inputs.internalManualPriceFingerprint,
  });
  // Worked out in every mode, even where the query is off; InternalPriceSummary therefore reads it
  // for "fleet_tariff" alone.
  const status = internalQuoteStatus({
    hasInput: input !== null,
    isFetching: query.isFetching,
    error: query.error,
    quote: query.data,
    inputFingerprint,
  });
  // As long as it is unknown whether there are tariffs, hasTariffs is true, and only a definite no
  // makes it false.
  return { ...state, status, inputFingerprint, hasTariffs: hasTariffs !== false, retry: () => void query.refetch() };
}

export type InternalPrice = ReturnType<typeof useInternalPrice>;

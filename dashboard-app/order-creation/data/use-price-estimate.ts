import { createClient } from "@connectrpc/connect";
import { useQuery } from "@tanstack/react-query";
import { useCallback, useEffect, useMemo, useState } from "react";
import { orderTransport, platformNow, useDebouncedValue } from "#app/runtime";
import { OrderService } from "#sdk/gen/orders/v1/order_pb";
import type { OrderDraft } from "../rules/order-draft";
import {
  buildEstimateInput,
  type EstimateInput,
  type EstimateState,
  estimateInputFingerprint,
  estimateState,
  toEstimateRequest,
  toQuoteSnapshot,
} from "../rules/price-estimate";
import { type QuoteSnapshot, quoteExpiresAtMs } from "../rules/quote";

const orders = createClient(OrderService, orderTransport);

/** Prices that were asked for, by what they were asked for. An order spends its price, so they go with it. */
export const PRICE_ESTIMATE_KEY = ["order-price-estimate"] as const;

/** Long enough to go back and forth between form and review at one price. */
const PRICE_STALE_MS = 5 * 60_000;

/** So long nothing is asked for while somebody types a code or a value. */
export const PRICE_TYPING_MS = 350;

/** The code of an order that is still in its form. It is typed in the review, behind which the form stays. */
export const useTypedPromoCode = (draft: Pick<OrderDraft, "promoCode"> | null): string =>
  useDebouncedValue(draft?.promoCode ?? "", PRICE_TYPING_MS);

type PricedOrder = Pick<
  OrderDraft,
  "stops" | "vehicleTypeId" | "extras" | "scheduledAt" | "promoCode" | "cargoInsuranceValueCents"
>;

export type PriceEstimate = {
  state: EstimateState;
  error: unknown;
  /** The last price of this order, also while the next one is worked out. */
  latest: QuoteSnapshot | undefined;
  /** Asks once more and answers with the new price. */
  refresh: () => Promise<QuoteSnapshot | undefined>;
};

/** Asks for one price. The same order is asked for once, whichever part of the page wants to know. */
export function priceQuery(input: EstimateInput | undefined) {
  const fingerprint = estimateInputFingerprint(input);
  return {
    queryKey: [...PRICE_ESTIMATE_KEY, fingerprint],
    queryFn: async ({ signal }: { signal: AbortSignal }) => {
      if (!input || !fingerprint) throw new Error("A route and a vehicle are required");
      return toQuoteSnapshot(await orders.estimateOrderPrice(toEstimateRequest(input), { signal }), fingerprint);
    },
    staleTime: PRICE_STALE_MS,
    meta: { silent: true },
  };
}

/** The price of an order as it stands on the screen, asked anew after every change. */
export function usePriceEstimate(
  { stops, vehicleTypeId, extras, scheduledAt, promoCode, cargoInsuranceValueCents }: PricedOrder,
  payment: { paymentMethod: string; billingMode: string },
  { enabled = true }: { enabled?: boolean } = {},
): PriceEstimate {
  const { paymentMethod, billingMode } = payment;
  const input = useMemo(
    () =>
      buildEstimateInput({
        stops,
        vehicleTypeId,
        extras,
        paymentMethod,
        billingMode,
        requestedServiceTime: scheduledAt,
        ...(promoCode && { promoCode }),
        ...(cargoInsuranceValueCents && { cargoInsuranceValueCents }),
      }),
    [stops, vehicleTypeId, extras, paymentMethod, billingMode, scheduledAt, promoCode, cargoInsuranceValueCents],
  );
  const fingerprint = estimateInputFingerprint(input);
  const query = useQuery({
    ...priceQuery(input),
    enabled: enabled && input !== undefined,
    placeholderData: (previous) => previous,
  });
  useExpiry(query.data);

  const state = estimateState({
    hasInput: input !== undefined,
    fingerprint,
    ...(cargoInsuranceValueCents && { cargoInsuranceValueCents }),
    quote: query.data,
    isFetching: query.isFetching,
    error: query.error,
  });
  const { refetch } = query;
  const refresh = useCallback(async () => (await refetch({ throwOnError: true })).data, [refetch]);
  return { state, error: query.error, latest: input && query.data, refresh };
}

/** Shows the screen again at the moment when its price runs out. */
function useExpiry(quote: QuoteSnapshot | undefined): void {
  const [, setExpired] = useState<string>();
  useEffect(() => {
    const expiresAt = quoteExpiresAtMs(quote);
    if (!quote || expiresAt === undefined) return;
    const timer = setTimeout(() => setExpired(quote.quoteId), Math.max(expiresAt - platformNow(), 0) + 1);
    return () => clearTimeout(timer);
  }, [quote]);
}

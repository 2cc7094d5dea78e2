/*
 * Fetches the tariff price of an internal order and keeps it fresh while the order is being
 * entered. The hook derives a fingerprint from fleet and input, uses it in the cache key and calls
 * the fetch function, which checks the answer before anything is shown. The quote carries the same
 * fingerprint, so it can be matched to the input it was made for.
 */
import { createClient, type Transport } from "@connectrpc/connect";
import { useQuery } from "@tanstack/react-query";
import { exactCents, internalOrderQuoteKey } from "#app/orders";
import { orderTransport, platformNow, toIsoTimestamp } from "#app/runtime";
import { OrderService } from "#sdk/gen/orders/v1/order_pb";
import { toFleetFareBreakdown } from "../rules/fleet-fare";
import { toSelectedExtras } from "../rules/internal-order-create";
import { type InternalQuote, type InternalQuoteInput, internalQuoteFingerprint } from "../rules/internal-pricing";

const QUOTE_STALE_MS = 30_000;

/** Asks what an order costs by the fleet's own tariff. */
export async function fetchInternalOrderQuote(
  transport: Transport,
  organizationId: string,
  input: InternalQuoteInput,
  signal?: AbortSignal,
): Promise<InternalQuote> {
  const { vehicleTypeId, pickup, stops, dropoff, extras } = input;
  const answer = await createClient(OrderService, transport).quoteInternalOrder(
    { organizationId, vehicleTypeId, pickup, stops: [...stops], dropoff, extras: toSelectedExtras(extras) },
    { signal },
  );
  // Each amount may come back undefined, which the check below rejects along with the other gaps.
  const amountCents = exactCents(answer.amountCents);
  const fareCents = exactCents(answer.fareCents);
  const extrasTotalCents = exactCents(answer.extrasTotalCents);
  const validUntil = toIsoTimestamp(answer.validUntil);
  // An answer counts only when it is complete and adds up: a fare of 1000 and extras of 250 need
  // an amount of 1250, and 1240 would be refused.
  if (
    !answer.quoteId ||
    !answer.currencyCode ||
    !validUntil ||
    amountCents === undefined ||
    fareCents === undefined ||
    extrasTotalCents === undefined ||
    amountCents !== fareCents + extrasTotalCents
  ) {
    throw new Error("Invalid internal order quote");
  }
  // The extras lose their protobuf bookkeeping fields and get a unit price of zero, so what they
  // cost is found in `extrasTotalCents` and not in the single entries.
  return {
    quoteId: answer.quoteId,
    inputFingerprint: internalQuoteFingerprint(organizationId, input),
    amountCents,
    fareCents,
    extrasTotalCents,
    currency: answer.currencyCode,
    distanceMeters: answer.distanceMeters,
    durationSeconds: answer.durationSeconds,
    validUntil,
    fareBreakdown: toFleetFareBreakdown(answer.fareBreakdown),
    extras: answer.extras.map(({ $typeName: _, $unknown: _fields, ...extra }) => ({ ...extra, unitPriceCents: 0n })),
  };
}

/** The price of the order that is being entered, by the fleet's own tariff. `scope` tells apart the screens that ask. */
export function useInternalOrderQuote(
  organizationId: string | null | undefined,
  input: InternalQuoteInput | null | undefined,
  { enabled = true, scope = "" }: { enabled?: boolean; scope?: string } = {},
) {
  // Empty when fleet or input is missing, which also switches the query off below. Any change to
  // the fingerprint leads to another cache entry.
  const fingerprint = organizationId && input ? internalQuoteFingerprint(organizationId, input) : "";
  // The next request is timed by the quote's own expiry: with 20 seconds left it comes after
  // 20,000 ms, and with an expired quote after the minimum of 1,000 ms. An error or missing data
  // stops the timer.
  return useQuery({
    queryKey: internalOrderQuoteKey(organizationId ?? "", fingerprint, scope),
    queryFn: ({ signal }) => {
      // Narrows the types for the call below, and also holds if the query is run by hand while
      // disabled.
      if (!organizationId || !input) throw new Error("A fleet and route are required");
      return fetchInternalOrderQuote(orderTransport, organizationId, input, signal);
    },
    enabled: enabled && fingerprint !== "",
    staleTime: QUOTE_STALE_MS,
    // A price that runs out while somebody is still typing is asked for anew.
    refetchInterval: ({ state: { data, error } }) =>
      data && !error && Math.max(Date.parse(data.validUntil) - platformNow(), 1_000),
    refetchIntervalInBackground: true,
    retry: false,
    meta: { silent: true },
  });
}

import { createClient } from "@connectrpc/connect";
import type { QueryClient } from "@tanstack/react-query";
import { canonicalText, digestText, orderTransport, platformNow } from "#app/runtime";
import { refreshSeries } from "#app/tours/series";
import {
  DEFAULT_HORIZON_DAYS,
  SERIES_TIME_ZONE,
  seriesBlockersOfRequest,
  seriesListHref,
  seriesRuleFromDraft,
  seriesStartDate,
  seriesTemplateFromOrderRequest,
  seriesTemplateOrder,
} from "#app/tours/series/rules";
import type { CreateInternalOrderRequest } from "#sdk/gen/orders/v1/order_pb";
import { type Series, SeriesService } from "#sdk/gen/orders/v1/series_pb";
import { hasRoute, isCreatedSince } from "../data/find-new-order";
import type { OrderDraft, SeriesAttempt } from "../rules/order-draft";
import { SeriesBlockedError, suggestedSeriesLabel } from "../rules/order-repetition";

export function assertRepeatable(request: CreateInternalOrderRequest): void {
  const [blocker] = seriesBlockersOfRequest(request);
  if (blocker) throw new SeriesBlockedError(blocker);
}

const client = createClient(SeriesService, orderTransport);

export type SeriesRequest = ReturnType<typeof seriesRequest>;

/** What creates a series in the place of its order: the platform then makes the order of each day, the first one too. */
export function seriesRequest(
  { series, scheduledAt, internalQuote, createIntentId }: OrderDraft,
  request: CreateInternalOrderRequest,
) {
  if (!series) throw new Error("The order does not repeat");
  const startsOn = seriesStartDate(scheduledAt);
  return {
    // The same attempt tried again makes no second series.
    requestId: `series:create:${createIntentId}`,
    label: series.label?.trim() || suggestedSeriesLabel(request),
    rule: seriesRuleFromDraft(series, startsOn),
    timeZone: SERIES_TIME_ZONE,
    horizonDays: series.horizonDays || DEFAULT_HORIZON_DAYS,
    template: seriesTemplateFromOrderRequest(request, startsOn, internalQuote?.amountCents),
  };
}

export const createSeries = async (request: SeriesRequest): Promise<Series | undefined> =>
  (await client.createSeries(request)).result;

/** What the draft keeps of a series that goes out now. The same once more stays the same attempt. */
export async function seriesAttempt(
  { createIntentId, stops, seriesAttempt: last }: OrderDraft,
  { requestId: _, ...request }: SeriesRequest,
): Promise<SeriesAttempt> {
  const digest = await digestText(canonicalText(request));
  if (last?.createIntentId === createIntentId && last.digest === digest) return last;
  const addresses = stops.map(({ address }) => address);
  return { createIntentId, sentAtMs: platformNow(), digest, label: request.label, addresses };
}

/** The series that has arrived, though its answer was lost. */
export async function findSeries({ sentAtMs, label, addresses }: SeriesAttempt): Promise<Series | undefined> {
  const { series } = await client.listSeries({ includeEnded: true });
  const places = addresses.map((address) => ({ address }));
  return series.find((found) => {
    const order = seriesTemplateOrder(found);
    return found.label === label && isCreatedSince(found, sentAtMs) && order !== undefined && hasRoute(order, places);
  });
}

/** Shows the new series everywhere. Answers where it can be seen. */
export function showSeries(series: Series | undefined, queryClient: QueryClient): string {
  refreshSeries(queryClient);
  return seriesListHref(series?.id);
}

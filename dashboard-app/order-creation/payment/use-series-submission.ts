/*
 * Turns an order request into a recurring series. The hook returns one async function that checks
 * the request, creates the series, reports success and then moves to the list of series. Each step
 * waits for the one before, so a failure leaves the user where he is and reaches the caller as a
 * rejection.
 */
import {
  DEFAULT_HORIZON_DAYS,
  SERIES_TIME_ZONE,
  seriesBlockersOfRequest,
  seriesLabelFromOrder,
  seriesListHref,
  seriesRuleFromDraft,
  seriesStartDate,
  seriesTemplateFromOrderRequest,
  useCreateSeries,
} from "#app/order-detail/series";
import { useDashboardRouter } from "#app/runtime";
import type { CreateInternalOrderRequest } from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import type { OrderDraft } from "../rules/order-draft";
import { SeriesBlockedError } from "../rules/order-series-blocker";

/** Creates a series in the place of its order: the platform then makes the order of each day, the first one too. */
export function useSeriesSubmission() {
  const t = useTranslations("series.order");
  const router = useDashboardRouter();
  const createSeries = useCreateSeries();

  return async function submitSeries(draft: OrderDraft, request: CreateInternalOrderRequest): Promise<void> {
    const [blocker] = seriesBlockersOfRequest(request);
    // Of several blockers just the first is told, already translated, and nothing has been sent by
    // then.
    if (blocker) throw new SeriesBlockedError(t(`blockers.${blocker}`));
    const { series, internalQuote, createIntentId } = draft;
    const startsOn = seriesStartDate(draft.scheduledAt);
    if (!series) return;
    // A label of blanks trims to an empty string and gives way to the suggested one, as a horizon
    // of 0 does to the default.
    const { result } = await createSeries.mutateAsync({
      // The same attempt tried again makes no second series.
      requestId: `series:create:${createIntentId}`,
      label: series.label?.trim() || suggestedSeriesLabel(request),
      rule: seriesRuleFromDraft(series, startsOn),
      timeZone: SERIES_TIME_ZONE,
      horizonDays: series.horizonDays || DEFAULT_HORIZON_DAYS,
      template: seriesTemplateFromOrderRequest(request, startsOn, internalQuote?.amountCents),
    });
    toast.success(t("created"));
    await router.push(seriesListHref(result?.id));
  };
}

export const suggestedSeriesLabel = (request: CreateInternalOrderRequest): string =>
  seriesLabelFromOrder(request, request.crmContext?.crmAccountDisplayName);

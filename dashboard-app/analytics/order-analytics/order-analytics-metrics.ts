import type { OrderAnalyticsFigures } from "#sdk/gen/orders/v1/order_pb";

/** Whose numbers they are: a fleet's that drives, or a business's that orders. */
export type AnalyticsAudience = "fleet" | "business";

export const ANALYTICS_VIEWS = ["orders", "punctuality", "reliability"] as const;

/** Only fleets have more to see than their orders. */
export const resolveAnalyticsView = (audience: AnalyticsAudience, requested: string | null | undefined) =>
  (audience === "fleet" && ANALYTICS_VIEWS.find((view) => view === requested)) || "orders";

export type Figures = Pick<OrderAnalyticsFigures, "total" | "completed" | "cancelled" | "active">;

export type MetricCard = {
  key: "total" | "completed" | "active" | "completionRate" | "cancellationRate";
  /** Null where there is nothing to take a share of. */
  value: number | null;
  format: "count" | "percent";
  /** Against the period before, as a fraction of it. */
  change: number | null;
};

export function relativeChange(current: number, previous: number): number | null {
  if (!Number.isFinite(current) || !Number.isFinite(previous) || previous <= 0) return null;
  return (current - previous) / previous;
}

const share = (part: bigint, whole: bigint) => (whole === 0n ? null : Number(part) / Number(whole));

/** Of the orders that have ended, how many were delivered. */
export const completionRate = (completed: bigint, cancelled: bigint) => share(completed, completed + cancelled);
export const cancellationRate = (cancelled: bigint, total: bigint) => share(cancelled, total);

export function orderAnalyticsMetrics(current: Figures, previous: Figures, audience: AnalyticsAudience): MetricCard[] {
  const counts = (["total", "completed", "active"] as const).map((key): MetricCard => {
    const value = Number(current[key]);
    return { key, value, format: "count", change: relativeChange(value, Number(previous[key])) };
  });
  const rate: Pick<MetricCard, "key" | "value"> =
    audience === "fleet"
      ? { key: "completionRate", value: completionRate(current.completed, current.cancelled) }
      : { key: "cancellationRate", value: cancellationRate(current.cancelled, current.total) };
  return [...counts, { ...rate, format: "percent", change: null }];
}

/*
 * Shows how much of the booked loading time is left, counted down between two readings. The panel
 * fetches the reading and passes it to the block, whose hook works out the rest from the reading,
 * the moment it arrived and a local clock. The tick only renders again and sends no request.
 */
import { useEffect, useState } from "react";
import { formatClock, remainingLoadingSeconds, useCustomerLoadingTime } from "#app/orders";
import type { Order, OrderLoadingTime } from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";

type LoadingState = Pick<OrderLoadingTime, "bookedMinutes" | "elapsedSeconds" | "activeSince" | "stopClock">;
/**
 * `receivedAt` has to be on the scale of `performance.now()`, because the two are compared
 * directly.
 */
type LoadingTimeRemainingOptions = { state: LoadingState | undefined; receivedAt: number; enabled?: boolean };

/** The seconds that are left of the booked loading time, counted down while the clock runs. */
export function useLoadingTimeRemaining({ state, receivedAt, enabled = true }: LoadingTimeRemainingOptions): number {
  // This clock runs on evenly even if the time of the device is changed.
  const [clock, setClock] = useState(() => performance.now());
  // Without `activeSince` the loading clock stands still, so no timer is started.
  const isRunning = enabled && state?.activeSince !== undefined;
  useEffect(() => {
    if (!isRunning) return;
    const timer = setInterval(() => setClock(performance.now()), 1_000);
    return () => clearInterval(timer);
  }, [isRunning]);
  // The last tick can be older than a fresh reading. With a clock of 5000 and a reading received
  // at 5400, 5400 is used, so the time since the reading is never negative.
  return state ? remainingLoadingSeconds(state, receivedAt, Math.max(clock, receivedAt)) : 0;
}

type LoadingTimeBlockProps = {
  state: LoadingState | undefined;
  receivedAt: number;
  t: ReturnType<typeof useTranslations<"loadingTime">>;
  /** The last reading failed. */
  error: boolean;
};

/** The booked loading and unloading time, and how much of it is left. */
export function LoadingTimeBlock({ state, receivedAt, t, error }: LoadingTimeBlockProps) {
  // Called before the early return below, as hooks must run on every render.
  const remaining = useLoadingTimeRemaining({ state, receivedAt });
  const failure = error && (
    <p role="alert" className="text-destructive text-sm">
      {t("unavailable")}
    </p>
  );
  // With no state or nothing booked, only a failure is worth showing. If an earlier reading is
  // there, the failure appears below its figures instead of replacing them.
  if (!state || state.bookedMinutes === 0) return failure || null;
  return (
    <section aria-label={t("duration")} className="flex flex-col gap-1 rounded-lg border bg-white p-4 text-sm">
      <h4 className="font-semibold">{t("duration")}</h4>
      <p className="text-trovela-grey">{t("booked", { minutes: state.bookedMinutes })}</p>
      <p className="flex items-baseline justify-between gap-4">
        {t("remaining")}
        <span className="font-semibold text-xl tabular-nums">{formatClock(remaining)}</span>
      </p>
      {remaining === 0 && <p>{t(state.stopClock?.paidWaiting ? "usedUpPaid" : "usedUp")}</p>}
      {failure}
    </section>
  );
}

type CustomerLoadingTimePanelProps = { order: Pick<Order, "id">; userId: string; organizationId: string };

export function CustomerLoadingTimePanel({ order, userId, organizationId }: CustomerLoadingTimePanelProps) {
  const t = useTranslations("loadingTime");
  // Until the first reading arrives the state is undefined, and the hook returns 0 without using
  // the substitute `receivedAt`.
  const { data, error } = useCustomerLoadingTime(order.id, organizationId, userId);
  return <LoadingTimeBlock state={data?.loadingTime} receivedAt={data?.receivedAt ?? 0} t={t} error={error !== null} />;
}

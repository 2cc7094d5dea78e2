import { timestampDate } from "@bufbuild/protobuf/wkt";
import { createClient } from "@connectrpc/connect";
import { keepPreviousData, useQuery } from "@tanstack/react-query";
import { useEffect, useState } from "react";
import { formatClock, orderQueryKeys, withReceivedAt } from "#app/orders";
import { dateFormats, orderTransport } from "#app/runtime";
import { OrderService } from "#sdk/gen/orders/v1/order_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, cn } from "#ui/foundation";
import { evaluateStopClock } from "../rules/stop-clock";

const orders = createClient(OrderService, orderTransport);

type DriverStopClockProps = {
  orderId: string;
  organizationId: string;
  userId: string;
  /** Of the order; a new one means that the clock may tell something else. */
  revision: string;
};

/** How much of the time that the order includes is left at this stop, second by second. */
export function DriverStopClock({ orderId, organizationId, userId, revision }: DriverStopClockProps) {
  const t = useTranslations("loadingTime");
  const locale = useLocale();
  const { data, error, refetch } = useQuery({
    queryKey: [...orderQueryKeys.driverLoadingTime(organizationId, userId, orderId), revision],
    queryFn: ({ signal }) =>
      withReceivedAt((aborted) => orders.getOrderLoadingTime({ orderId }, { signal: aborted }))(signal),
    // The last reading goes on until the new one is there.
    placeholderData: keepPreviousData,
    // While the computer slept, the page's own clock stood still.
    refetchOnWindowFocus: "always",
    meta: { silent: true },
  });
  const now = useSeconds(data?.loadingTime?.stopClock !== undefined);
  if (error) {
    return (
      <Button variant="outline" size="chat" className="self-start" onClick={() => refetch()}>
        {t("unavailable")}
      </Button>
    );
  }
  const clock = evaluateStopClock(data?.loadingTime, data?.receivedAt ?? 0, Math.max(now, data?.receivedAt ?? 0));
  if (!clock) return null;

  const { phase, label, startsAt } = clock;
  const time = startsAt && dateFormats(locale).time(timestampDate(startsAt));
  const early = time && t("stopClock.startsAt", { time });
  const caption = { early, running: undefined, usedUp: t(clock.paidWaiting ? "stopClock.paid" : "stopClock.usedUp") };
  const digits = {
    early: formatClock(Math.max(0, clock.remainingSeconds)),
    running: formatClock(clock.seconds),
    usedUp: `+${formatClock(clock.seconds)}`,
  };
  return (
    <section
      aria-label={t(`stopClock.${label}`)}
      data-phase={phase}
      className={cn(
        "flex items-center justify-between gap-4 rounded-lg px-4 py-3 text-sm",
        phase === "usedUp" ? "bg-amber-soft text-amber-text" : "bg-trovela-surface",
      )}
    >
      <div>
        <h4 className="font-medium">{t(`stopClock.${label}`)}</h4>
        {caption[phase] && <p className="text-xs">{caption[phase]}</p>}
      </div>
      <span role="timer" className="font-semibold text-xl tabular-nums">
        {digits[phase]}
      </span>
    </section>
  );
}

/** The page's clock, read each second while somebody looks at it. */
function useSeconds(isRunning: boolean): number {
  const [now, setNow] = useState(() => performance.now());
  useEffect(() => {
    if (!isRunning) return;
    const timer = setInterval(() => setNow(performance.now()), 1_000);
    return () => clearInterval(timer);
  }, [isRunning]);
  return now;
}

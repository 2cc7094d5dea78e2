import { useEffect, useState } from "react";
import { platformNow } from "#app/runtime";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { type DeadlineCountdown, priorityFeePromptState } from "../rules/deadline-countdown";

const COUNTDOWN_STEP_MS = 30_000;

/** The time in which a fleet still has to name a driver for an order that it took from the marketplace. */
export function useClaimDeadlineCountdown(
  { marketplaceClaim }: Pick<Order, "marketplaceClaim">,
  enabled: boolean,
): DeadlineCountdown | null {
  const [nowMs, setNowMs] = useState(platformNow);
  const assignBy = enabled ? marketplaceClaim?.assignBy : undefined;
  const isCounting = assignBy !== undefined;

  useEffect(() => {
    if (!isCounting) return;
    const tick = () => setNowMs(platformNow());
    tick();
    const timer = setInterval(tick, COUNTDOWN_STEP_MS);
    return () => clearInterval(timer);
  }, [isCounting]);

  return priorityFeePromptState(assignBy, nowMs);
}

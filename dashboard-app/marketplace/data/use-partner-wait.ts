import { useEffect, useState } from "react";
import { useSession } from "#app/runtime";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { contractorEngagementState } from "../rules/carrier-engagement";
import { type DeadlineCountdown, priorityFeePromptState } from "../rules/deadline-countdown";

const COUNTDOWN_STEP_MS = 30_000;

/** Whether the viewer's fleet waits for the partner to whom it handed an order. */
export function useContractorPartnerWait(
  order: Pick<Order, "organizationId" | "carrierEngagement" | "assignment">,
): "offered" | "accepted" | null {
  return contractorEngagementState(order, useSession().data?.session.activeOrganizationId);
}

/** The time in which a fleet still has to name a driver for an order that it took from the marketplace. */
export function useClaimDeadlineCountdown(
  { marketplaceClaim }: Pick<Order, "marketplaceClaim">,
  enabled: boolean,
): DeadlineCountdown | null {
  const [nowMs, setNowMs] = useState(Date.now);
  const assignBy = enabled ? marketplaceClaim?.assignBy : undefined;
  const isCounting = assignBy !== undefined;

  useEffect(() => {
    if (!isCounting) return;
    const tick = () => setNowMs(Date.now());
    tick();
    const timer = setInterval(tick, COUNTDOWN_STEP_MS);
    return () => clearInterval(timer);
  }, [isCounting]);

  return priorityFeePromptState(assignBy, nowMs);
}

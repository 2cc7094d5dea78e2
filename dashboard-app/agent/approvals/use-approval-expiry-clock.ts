import { useEffect, useMemo, useRef, useState } from "react";
import { platformNow } from "#app/runtime";
import type { AgentMessage } from "../turns/agent-message";
import { approvalExpiries, EXPIRY_NOTICE_MS, pendingApprovalsOf } from "./approval-expiry";

/** Ticks when an approval of the chat is about to end, and when it has ended. */
export function useApprovalExpiryClock(messages: readonly AgentMessage[]) {
  const [clock, setClock] = useState(platformNow);
  const firstSeen = useRef(new Map<string, number>());
  const approvals = pendingApprovalsOf(messages);
  const identity = JSON.stringify(approvals);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the identity says it all; the list is a new one each time.
  const expiresAtMs = useMemo(() => approvalExpiries(approvals, firstSeen.current, platformNow()), [identity]);

  useEffect(() => {
    const tick = () => setClock(platformNow());
    tick();
    const timers = [...expiresAtMs.values()]
      .flatMap((end) => [end - EXPIRY_NOTICE_MS, end])
      .map((at) => at - platformNow())
      .filter((delay) => delay > 0)
      .map((delay) => setTimeout(tick, delay));
    return () => {
      for (const timer of timers) clearTimeout(timer);
    };
  }, [expiresAtMs]);

  return { clock, expiresAtMs };
}

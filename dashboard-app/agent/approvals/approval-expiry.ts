import type { AgentMessage } from "../turns/agent-message";
import { approvalBindingsOf, approvalPartsOf } from "../turns/approvals-of-message";

/** An approval whose end the platform does not name. */
const DEFAULT_LIFETIME_MS = 10 * 60_000;
/** So long before its end an approval says so. */
export const EXPIRY_NOTICE_MS = 120_000;

export type PendingApproval = { id: string; declaredExpiresAt?: string };

export const pendingApprovalsOf = (messages: readonly AgentMessage[]): PendingApproval[] =>
  messages.flatMap((message) => {
    const bindings = approvalBindingsOf(message);
    return approvalPartsOf(message)
      .filter(({ state }) => state === "approval-requested")
      .map(({ approval: { id } }) => ({ id, declaredExpiresAt: bindings.get(id)?.expiresAt }));
  });

/** When each approval ends. `firstSeen` remembers when those without a declared end came up. */
export function approvalExpiries(
  approvals: readonly PendingApproval[],
  firstSeen: Map<string, number>,
  nowMs: number,
): Map<string, number> {
  const ids = new Set(approvals.map(({ id }) => id));
  for (const id of firstSeen.keys()) if (!ids.has(id)) firstSeen.delete(id);
  return new Map(
    approvals.map(({ id, declaredExpiresAt }) => {
      if (!firstSeen.has(id)) firstSeen.set(id, nowMs);
      const declared = Date.parse(declaredExpiresAt ?? "");
      const end = Number.isFinite(declared) ? declared : (firstSeen.get(id) ?? nowMs) + DEFAULT_LIFETIME_MS;
      return [id, end];
    }),
  );
}

/** Whether an approval can still be given, and the minutes left once there are few. */
export function approvalExpiry(
  expiresAtMs: number | undefined,
  clockMs: number,
): { expired: boolean; minutes?: number } {
  if (expiresAtMs === undefined) return { expired: false };
  const remaining = expiresAtMs - clockMs;
  if (remaining <= 0) return { expired: true };
  if (remaining > EXPIRY_NOTICE_MS) return { expired: false };
  return { expired: false, minutes: Math.max(1, Math.ceil(remaining / 60_000)) };
}

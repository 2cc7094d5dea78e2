import { errorReasons } from "#app/runtime";
import type { RefusalReason } from "#sdk/errors";

const DELETE_REFUSALS = {
  CHAT_MESSAGE_DELETE_WINDOW_EXPIRED: "deleteMessageWindowExpired",
  CHAT_EVIDENCE_HOLD: "deleteMessageEvidenceHold",
} as const satisfies Partial<Record<RefusalReason, string>>;

/** Why a message stays, as a text below `dashboardInbox.thread`. */
export function deleteRefusalKey(error: unknown) {
  const reasons = errorReasons(error).map(({ reason }) => reason);
  const known = reasons.find((reason) => Object.hasOwn(DELETE_REFUSALS, reason)) as keyof typeof DELETE_REFUSALS;
  return known ? DELETE_REFUSALS[known] : "deleteMessageError";
}

import { ConnectError } from "@connectrpc/connect";
import { ErrorInfoSchema } from "#sdk/gen/google/rpc/error_details_pb";

const DELETE_REFUSALS = {
  CHAT_MESSAGE_DELETE_WINDOW_EXPIRED: "deleteMessageWindowExpired",
  CHAT_EVIDENCE_HOLD: "deleteMessageEvidenceHold",
} as const;

/** Why a message stays, as a text below `dashboardInbox.thread`. */
export function deleteRefusalKey(error: unknown) {
  const reasons = ConnectError.from(error)
    .findDetails(ErrorInfoSchema)
    .map(({ reason }) => reason);
  const known = reasons.find((reason) => Object.hasOwn(DELETE_REFUSALS, reason)) as keyof typeof DELETE_REFUSALS;
  return known ? DELETE_REFUSALS[known] : "deleteMessageError";
}

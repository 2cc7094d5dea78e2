import { byReason } from "#app/runtime";

/** Why a message stays, as a text below `dashboardInbox.thread`. */
export const deleteRefusalKey = (error: unknown) =>
  byReason(error, {
    CHAT_MESSAGE_DELETE_WINDOW_EXPIRED: "deleteMessageWindowExpired",
    CHAT_EVIDENCE_HOLD: "deleteMessageEvidenceHold",
  }) ?? "deleteMessageError";

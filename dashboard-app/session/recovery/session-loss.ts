import type { Surface } from "#ui/environment";

type SessionReading = {
  isAnnounced: boolean;
  sessionId: string | null;
  previousSessionId: string | null;
  surface: Surface;
};

/** Whether a session has just ended unnoticed. The desktop's host says so itself. */
export function isSessionLoss({ isAnnounced, sessionId, previousSessionId, surface }: SessionReading): boolean {
  return surface === "web" && !isAnnounced && sessionId === null && previousSessionId !== null;
}

import { isRecord, type SessionIdentity } from "#sdk/bridge";
import type { DesktopAuthService } from "./desktop-auth-service";

type Auth = Pick<DesktopAuthService, "getSessionIdentity" | "executeOperation">;

/**
 * Whose stored values a page may touch. Somebody without an open organization gets no token that would tell, and has
 * nothing stored yet.
 */
export async function readStorageIdentity(auth: Auth): Promise<SessionIdentity | null> {
  try {
    return await auth.getSessionIdentity();
  } catch (error) {
    const answer = await auth.executeOperation({ operation: "session.get" });
    const session = answer.ok && isRecord(answer.data) ? answer.data.session : undefined;
    if (isRecord(session) && !session.activeOrganizationId) return null;
    throw error;
  }
}

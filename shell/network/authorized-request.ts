import { type DesktopAuthService, DesktopSessionAbsentError } from "#shell/auth";
import type { CredentialFetch } from "#shell/credentials";
import type { SessionEpoch } from "#shell/session";
import type { ValidatedRequest } from "./validate-request";

type TokenSource = Pick<DesktopAuthService, "getServiceToken">;

type TokenOptions = {
  auth: TokenSource;
  /** Fails when the session has changed since the work began. */
  assertSession: () => void;
  signal: AbortSignal;
  send: (headers: Record<string, string>) => Promise<Response>;
};

/** Sends a request with the session's token, and once more with a new one when the platform refuses the first. */
export async function sendWithServiceToken({ auth, assertSession, signal, send }: TokenOptions): Promise<Response> {
  const sendWith = (token: string) => {
    signal.throwIfAborted();
    assertSession();
    return send({ authorization: `Bearer ${token}`, "x-trovela-client-surface": "desktop" });
  };
  const token = await auth.getServiceToken(false, signal);
  const response = await sendWith(token);
  if (response.status !== 401) return response;
  await response.body?.cancel().catch(() => {});
  // Another request may have had it replaced already.
  const current = await auth.getServiceToken(false, signal);
  return sendWith(current === token ? await auth.getServiceToken(true, signal) : current);
}

type RequestOptions = {
  auth: Pick<DesktopAuthService, "getServiceToken" | "getSessionCookie">;
  fetchImpl: CredentialFetch;
  sessionEpoch: Pick<SessionEpoch, "assert">;
  signal: AbortSignal;
};

const SURFACE = { "x-trovela-client-surface": "desktop" };

/**
 * Sends a page's request in the name of the signed-in session. What anybody may call also goes out without one. Whoever belongs
 * to no organization yet gets no token; what concerns the person alone then goes with the session itself.
 */
export async function sendAuthorizedRequest(
  { url, method, headers, body, destination, expectedSessionEpoch, isPublic }: ValidatedRequest,
  { auth, fetchImpl, sessionEpoch, signal }: RequestOptions,
): Promise<Response> {
  const send = (credentials: Record<string, string>) =>
    fetchImpl(url, {
      method,
      headers: { ...headers, ...credentials },
      body,
      redirect: "error",
      signal,
    });
  const assertSession = () => sessionEpoch.assert(expectedSessionEpoch);
  try {
    await auth.getServiceToken(false, signal);
  } catch (error) {
    signal.throwIfAborted();
    if (isPublic) {
      assertSession();
      return send(SURFACE);
    }
    if (destination !== "api" || error instanceof DesktopSessionAbsentError) throw error;
    return sendWithSessionCookie({ auth, signal, assertSession, send });
  }
  return sendWithServiceToken({ auth, signal, assertSession, send });
}

async function sendWithSessionCookie({
  auth,
  assertSession,
  signal,
  send,
}: Omit<TokenOptions, "auth"> & { auth: RequestOptions["auth"] }): Promise<Response> {
  const sendWith = (cookie: string) => {
    signal.throwIfAborted();
    assertSession();
    return send({ cookie, ...SURFACE });
  };
  const response = await sendWith(await auth.getSessionCookie(false, signal));
  if (response.status !== 401) return response;
  await response.body?.cancel().catch(() => {});
  return sendWith(await auth.getSessionCookie(true, signal));
}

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
  auth: TokenSource;
  fetchImpl: CredentialFetch;
  sessionEpoch: Pick<SessionEpoch, "assert">;
  signal: AbortSignal;
};

/** Sends a page's request in the name of the signed-in session. What anybody may call also goes out without one. */
export async function sendAuthorizedRequest(
  { url, method, headers, body, expectedSessionEpoch, isPublic }: ValidatedRequest,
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
    return await sendWithServiceToken({ auth, signal, assertSession, send });
  } catch (error) {
    if (!isPublic || !(error instanceof DesktopSessionAbsentError)) throw error;
    assertSession();
    return send({ "x-trovela-client-surface": "desktop" });
  }
}

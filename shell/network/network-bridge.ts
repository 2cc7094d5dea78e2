/*
 * Takes a page's request from its check to its answer. A payload that passes the check is sent
 * with the session's credentials; the headers go back first, and the body follows as the page
 * gives credit. Whatever fails on the way to the headers ends in one place, which turns it into a
 * fixed code and text.
 */
import { DESKTOP_IPC_CHANNELS } from "#sdk/bridge";
import { type DesktopAuthService, DesktopSessionAbsentError } from "#shell/auth";
import type { AssertSender, HostChannels } from "#shell/channels";
import type { CredentialFetch } from "#shell/credentials";
import { type SessionEpoch, SessionScopeChangedError } from "#shell/session";
import { sendAuthorizedRequest } from "./authorized-request";
import type { PortRequest } from "./port-request";
import { filterResponseHeaders } from "./response-headers";
import { pumpResponseStream } from "./response-stream";
import { type PortRequests, SESSION_CHANGED, servePortRequests } from "./serve-port-requests";
import { type ValidatedRequest, validateNetworkRequest } from "./validate-request";

const MAX_REQUESTS = 16;

export type NetworkBridgeOptions = {
  ipc: HostChannels;
  assertSender: AssertSender;
  apiBaseUrl: URL;
  auth: Pick<DesktopAuthService, "getServiceToken" | "getSessionCookie">;
  fetchImpl: CredentialFetch;
  sessionEpoch: Pick<SessionEpoch, "assert">;
  /** The auth service says that nobody is signed in any more. */
  onAuthoritativeSessionLoss: () => Promise<void>;
};

/** Sends the API calls of the main window's page and brings back the answers. */
export function createNetworkBridge(options: NetworkBridgeOptions): PortRequests {
  const { ipc, assertSender, apiBaseUrl, sessionEpoch, onAuthoritativeSessionLoss } = options;

  async function send(validated: ValidatedRequest, request: PortRequest): Promise<void> {
    // The signal ties the token calls and the fetch to the port: when the request closes, they are
    // aborted.
    const response = await sendAuthorizedRequest(validated, { ...options, signal: request.signal });
    const { status, statusText, headers, body } = response;
    request.post({ type: "headers", status, statusText, headers: filterResponseHeaders(headers) });
    // This is not awaited. The pump takes over the port's control frames and reports a broken body
    // itself.
    pumpResponseStream(body, request);
  }

  async function explain(error: unknown, request: PortRequest): Promise<void> {
    // Closing aborts the work, and that rejection lands here too; nobody is left to hear of it.
    if (request.isClosed) return;
    if (error instanceof DesktopSessionAbsentError) {
      // A failing handler must not keep the page from getting its error.
      await onAuthoritativeSessionLoss().catch(() => {});
      request.fail("session_changed", "The desktop session has ended");
    } else if (error instanceof SessionScopeChangedError) {
      request.fail(...SESSION_CHANGED);
    } else {
      request.fail("network_failed", "The authenticated request failed");
    }
  }

  return servePortRequests({
    ipc,
    assertSender,
    channel: DESKTOP_IPC_CHANNELS.networkOpen,
    maxRequests: MAX_REQUESTS,
    texts: {
      untrusted: "The network request was rejected",
      invalid: "The network request was invalid",
      tooMany: "Too many concurrent desktop requests",
    },
    check(payload) {
      const validated = validateNetworkRequest(payload, apiBaseUrl);
      // The epoch is checked again before each sending, as the session may change while a token is
      // fetched.
      sessionEpoch.assert(validated.expectedSessionEpoch);
      return validated;
    },
    run: (validated, request) => {
      send(validated, request).catch((error: unknown) => explain(error, request));
    },
  });
}

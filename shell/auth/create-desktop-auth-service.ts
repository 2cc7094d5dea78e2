import { join } from "node:path";
import { OAUTH_CLIENT_IDS } from "#auth-config";
import { isRecord, isTargetIdentifier } from "#sdk/bridge";
import { decodeTokenClaims, isTransientOAuthFailure, readTokenIdentity } from "#sdk/oauth";
import type { CredentialFetch } from "#shell/credentials";
import type { SecretStorage } from "#shell/storage";
import { createAuthSessionCoordinator } from "./auth-session-coordinator";
import { createAnswersAhead } from "./client/answers-ahead";
import { type AuthServiceError, createAuthClient } from "./client/auth-client";
import { createAuthStateStorage } from "./client/auth-state-storage";
import { createSessionCookies } from "./client/session-cookies";
import {
  type DesktopAuthService,
  DesktopSessionAbsentError,
  DesktopSessionUnknownError,
  type DispatchObserver,
} from "./desktop-auth-service";
import { sanitizeDesktopAuthUser } from "./desktop-auth-user";
import { createHostServiceTokens } from "./host-service-tokens";
import { executeDesktopAuthOperation, toAuthServiceRequest } from "./operations/execute-auth-operation";
import { canChangeSession } from "./operations/session-changing-operations";
import { parseAuthCallbackLink } from "./sign-in/callback-link";
import { createPendingPkceStore } from "./sign-in/pending-pkce-store";
import { createDesktopPkceAuthorization } from "./sign-in/pkce";

/** Signing in with a security key or a slow connection takes its time; nothing here should take longer. */
const OPERATION_TIMEOUT_MS = 30_000;
/** The window waits for what it reads at its start. In a network that never answers it has to give up soon, with all reads at once. */
const READ_TIMEOUT_MS = 20_000;
/** Who signs out is not kept waiting for a service that does not answer. */
const SIGN_OUT_TIMEOUT_MS = 5_000;

export type DesktopAuthServiceOptions = {
  apiBaseUrl: URL;
  /** The hosted sign-in, without a language. */
  authSignInUrl: URL;
  /** The way out for requests that carry credentials. */
  fetch: CredentialFetch;
  secrets: SecretStorage;
  userDataPath: string;
  /** Shows an address in the system browser and brings that to the front. */
  openInBrowser: (url: string) => Promise<void>;
  now?: () => number;
};

export function createDesktopAuthService({
  apiBaseUrl,
  authSignInUrl,
  fetch,
  secrets,
  userDataPath,
  openInBrowser,
  now = Date.now,
}: DesktopAuthServiceOptions): DesktopAuthService {
  const authBaseUrl = new URL("/auth/api", apiBaseUrl).href;
  const storage = createAuthStateStorage({ path: join(userDataPath, "auth-state.json"), secrets });
  const cookies = createSessionCookies({ storage, secrets, now });
  const sendNow = createAuthClient({ authBaseUrl, fetch, cookies });
  const { ask: askAhead, send } = createAnswersAhead({ send: sendNow, cookies, now });
  const pendingPkce = createPendingPkceStore({ path: join(userDataPath, "pending-pkce.enc"), secrets, now });
  const coordinator = createAuthSessionCoordinator({
    clearPendingSignIn: pendingPkce.clear,
    timeoutMs: OPERATION_TIMEOUT_MS,
    readTimeoutMs: READ_TIMEOUT_MS,
  });

  const sessionRequest = toAuthServiceRequest({ operation: "session.get" });
  const readSession = (signal: AbortSignal) => sendNow({ ...sessionRequest, signal });

  const tokens = createHostServiceTokens({
    apiBaseUrl,
    authBaseUrl,
    fetch,
    getCookie: cookies.header,
    readSession,
    now,
  });
  let forcedRenewals = 0;

  /** Tells a session that is gone from a service that is in trouble. */
  async function assertSession(signal: AbortSignal): Promise<void> {
    const { data, error } = await readSession(signal).catch((cause) => {
      signal.throwIfAborted();
      throw new DesktopSessionUnknownError("Authenticated desktop session is unavailable", { cause });
    });
    if (error) throw new DesktopSessionUnknownError("Authenticated desktop session is unavailable");
    if (!isRecord(data) || !data.session || !data.user) throw new DesktopSessionAbsentError();
  }

  async function getServiceToken(force = false, signal?: AbortSignal): Promise<string> {
    // The service takes its cookie back when it ends a session; the token would live on for a while.
    if (!cookies.header()) throw new DesktopSessionAbsentError();
    const held = force ? undefined : tokens.peek();
    if (held) return held;
    const seenRenewals = forcedRenewals;
    return coordinator.readSession(async (workSignal) => {
      // Several requests can be refused for one old token; the first of them renews it for all.
      if (force && seenRenewals === forcedRenewals) {
        forcedRenewals += 1;
        tokens.invalidate();
      }
      const result = await tokens.getResult();
      if (result.ok) return result.token;
      await assertSession(workSignal);
      const failure = { cause: result.cause ?? result.reason };
      // Pages know by these words that nobody has answered.
      if (result.reason === "request-failed" && isTransientOAuthFailure(result.cause)) {
        throw new DesktopSessionUnknownError("Authenticated desktop session is unavailable", failure);
      }
      throw new Error("Authenticated service token is unavailable", failure);
    }, signal);
  }

  /** All that the guards of the first page ask, side by side with the token. */
  async function readAhead(signal: AbortSignal): Promise<void> {
    const token = tokens.getResult();
    const { data } = await askAhead({ ...sessionRequest, signal });
    const session = isRecord(data) ? data.session : null;
    const organizationId = isRecord(session) ? session.activeOrganizationId : null;
    if (typeof organizationId === "string") {
      const questions = [
        { operation: "organization.getFull", organizationId },
        { operation: "organization.getActiveMember" },
      ] as const;
      await Promise.all(questions.map((question) => askAhead({ ...toAuthServiceRequest(question), signal })));
    }
    await token;
  }

  const post = (path: string, body: Record<string, unknown>, signal: AbortSignal) =>
    send({ method: "POST", path, body, signal });

  return {
    async requestAuth(locale) {
      coordinator.assertNotCompleting();
      const { state, verifier, challenge } = createDesktopPkceAuthorization();
      const url = new URL(authSignInUrl);
      url.pathname = `/${locale}/login`;
      url.searchParams.set("client_id", OAUTH_CLIENT_IDS.desktopDashboard);
      url.searchParams.set("code_challenge", challenge);
      url.searchParams.set("code_challenge_method", "S256");
      url.searchParams.set("state", state);
      const isLatest = coordinator.expectSignIn(state);
      pendingPkce.save({ state, verifier });
      try {
        await openInBrowser(url.href);
      } catch (error) {
        if (isLatest()) coordinator.forgetSignIn();
        throw error;
      }
    },

    isExpectedCallback(link) {
      const callback = parseAuthCallbackLink(link);
      return callback !== null && pendingPkce.isPending(callback.state);
    },

    async authenticateCallback(link, observer) {
      const callback = parseAuthCallbackLink(link);
      if (!callback) return false;
      return coordinator.commitMatching(callback.state, pendingPkce.consumeMatching, async (pending, signal) => {
        observer?.onDispatched();
        const { data, error } = await send({
          method: "POST",
          path: "/electron/token",
          body: { code_verifier: pending.verifier, state: pending.state, token: callback.identifier },
          signal,
          beginsSession: true,
        });
        if (error) throw refusal(error, "Desktop authentication failed", observer);
        if (!sanitizeDesktopAuthUser(isRecord(data) ? data.user : null)) {
          await post("/sign-out", {}, signal).catch(() => signal.throwIfAborted());
          cookies.clear();
          throw new Error("Desktop authentication returned an invalid user");
        }
        tokens.invalidate();
        return true;
      });
    },

    hasSession: () => cookies.header() !== undefined,

    async getSessionIdentity() {
      if (!cookies.header()) return null;
      try {
        return readTokenIdentity(decodeTokenClaims(await getServiceToken()));
      } catch (error) {
        if (error instanceof DesktopSessionAbsentError) return null;
        throw error;
      }
    },

    readAhead() {
      if (cookies.header()) coordinator.readSession(readAhead).catch(() => {});
    },

    getUser: () =>
      coordinator.readSession(async (signal) => {
        if (!cookies.header()) return null;
        const { data, error } = await send({ ...sessionRequest, signal });
        if (error) throw new Error("Authenticated desktop session is unavailable");
        return sanitizeDesktopAuthUser(isRecord(data) ? data.user : null);
      }),

    getSessionCookie: (force = false, signal) =>
      coordinator.readSession(async (workSignal) => {
        if (force || !cookies.header()) await assertSession(workSignal);
        const cookie = cookies.header();
        if (!cookie) throw new Error("Authenticated desktop session cookie is unavailable");
        return cookie;
      }, signal),

    getServiceToken,
    invalidateServiceToken: tokens.invalidate,

    executeOperation(operation, observer) {
      const execute = async (signal: AbortSignal) => {
        const result = await executeDesktopAuthOperation(operation, {
          signInOrigin: authSignInUrl.origin,
          send,
          signal,
          onDispatched: () => observer?.onDispatched(),
        });
        if (!result.ok && provesNothingChanged(result.error.status)) observer?.onNotCommitted();
        return result;
      };
      if (!canChangeSession(operation.operation)) return coordinator.readSession(execute);
      return coordinator.mutateSession("account-change", async (signal) => {
        const result = await execute(signal);
        if (result.ok) tokens.invalidate();
        return result;
      });
    },

    async signOut(observer) {
      const cookie = cookies.header();
      // First here, then there: whatever the service answers, nobody is signed in on this machine any more.
      tokens.invalidate();
      const tellService = async (signal: AbortSignal) => {
        if (!cookie) return;
        observer?.onDispatched();
        await send({ method: "POST", path: "/sign-out", body: {}, headers: { cookie }, signal });
      };
      const limit = AbortSignal.timeout(SIGN_OUT_TIMEOUT_MS);
      try {
        cookies.clear();
      } finally {
        await coordinator.mutateSession("sign-out", tellService, limit).catch(() => undefined);
      }
    },

    async switchOrganization(organizationId, observer) {
      if (!isTargetIdentifier(organizationId)) throw new Error("Desktop organization is invalid");
      tokens.invalidate();
      await coordinator.mutateSession("organization-switch", async (signal) => {
        observer?.onDispatched();
        const { error } = await post("/electron/organization/set-active", { organizationId }, signal);
        // Somebody who is no member is refused and left without any organization: that is a change.
        const unchanged = error?.status === 403 ? undefined : observer;
        if (error) throw refusal(error, "Desktop organization switch failed", unchanged);
      });
      tokens.invalidate();
    },
  };
}

function refusal({ message, status }: AuthServiceError, fallback: string, observer?: DispatchObserver): Error {
  if (provesNothingChanged(status)) observer?.onNotCommitted();
  return new Error(message || fallback);
}

/** The service read the request and refused it. A time-out or an error of its own may come after the work was done. */
function provesNothingChanged(status: number): boolean {
  return status >= 400 && status < 500 && status !== 408;
}

import {
  API_ACCESS_SCOPE,
  DESKTOP_OAUTH_SCOPES,
  OAUTH_CALLBACK_PATH,
  OAUTH_CLIENT_IDS,
  toOAuthResourceOrigin,
} from "#auth-config";
import { createPlatformClock } from "#sdk/clock";
import { createServiceTokenClient, createServiceTokenSource, type ServiceTokenSource } from "#sdk/oauth";
import type { CredentialFetch } from "#shell/credentials";
import type { AuthAnswer } from "./client/auth-client";

/** All callers share one token request, so none of them can end it: it needs a limit of its own. */
const REQUEST_TIMEOUT_MS = 10_000;

type Options = {
  apiBaseUrl: URL;
  authBaseUrl: string;
  fetch: CredentialFetch;
  getCookie: () => string | undefined;
  readSession: (signal: AbortSignal) => Promise<AuthAnswer>;
  now: () => number;
};

/** The API's tokens for this application, got with the session cookie. */
export function createHostServiceTokens(options: Options): ServiceTokenSource {
  const { apiBaseUrl, authBaseUrl, fetch, getCookie, readSession, now } = options;
  const resource = toOAuthResourceOrigin(apiBaseUrl.href);
  // Tokens run out by the auth service's clock.
  const clock = createPlatformClock(now);
  const client = createServiceTokenClient({
    authBaseUrl,
    allowInsecureDevelopmentHttp: apiBaseUrl.protocol === "http:",
    clientId: OAUTH_CLIENT_IDS.desktopDashboard,
    resource,
    redirectUri: new URL(OAUTH_CALLBACK_PATH, resource).href,
    scopes: DESKTOP_OAUTH_SCOPES,
    requiredScope: API_ACCESS_SCOPE,
    fetch: (url, init) => clock.listen(() => fetch(url, { ...init, signal: AbortSignal.timeout(REQUEST_TIMEOUT_MS) })),
    authorizationResponseMode: "manual",
    getCookie,
    getSession: () => readSession(AbortSignal.timeout(REQUEST_TIMEOUT_MS)),
  });
  return createServiceTokenSource({ client, now: clock.now });
}

import {
  API_ACCESS_SCOPE,
  DESKTOP_OAUTH_SCOPES,
  OAUTH_CALLBACK_PATH,
  OAUTH_CLIENT_IDS,
  toOAuthResourceOrigin,
} from "#auth-config";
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
  let platformAheadMs = 0;

  /** Tokens run out by the platform's clock. This machine's may be wrong by hours, so every answer says how far it is off. */
  async function fetchAndReadClock(url: string, init?: RequestInit): Promise<Response> {
    const response = await fetch(url, { ...init, signal: AbortSignal.timeout(REQUEST_TIMEOUT_MS) });
    const platformNow = Date.parse(response.headers.get("date") ?? "");
    if (!Number.isNaN(platformNow)) platformAheadMs = platformNow - now();
    return response;
  }

  const client = createServiceTokenClient({
    authBaseUrl,
    allowInsecureDevelopmentHttp: apiBaseUrl.protocol === "http:",
    clientId: OAUTH_CLIENT_IDS.desktopDashboard,
    resource,
    redirectUri: new URL(OAUTH_CALLBACK_PATH, resource).href,
    scopes: DESKTOP_OAUTH_SCOPES,
    requiredScope: API_ACCESS_SCOPE,
    fetch: fetchAndReadClock,
    authorizationResponseMode: "manual",
    getCookie,
    getSession: () => readSession(AbortSignal.timeout(REQUEST_TIMEOUT_MS)),
  });
  return createServiceTokenSource({ client, now: () => now() + platformAheadMs });
}

/*
 * Hands out access tokens for the API, and the identity read from them, through one token source
 * that the whole module shares. The source is made at the first request from the runtime config
 * and then kept. Session clean-up empties it but does not replace it.
 */
import {
  API_ACCESS_SCOPE,
  DESKTOP_OAUTH_SCOPES,
  OAUTH_CALLBACK_PATH,
  OAUTH_CLIENT_IDS,
  toOAuthResourceOrigin,
} from "#auth-config";
import type { SessionIdentity } from "#sdk/bridge";
import { createPlatformClock } from "#sdk/clock";
import {
  createServiceTokenClient,
  createServiceTokenSource,
  decodeTokenClaims,
  readTokenIdentity,
  type ServiceTokenResult,
  type ServiceTokenSource,
} from "#sdk/oauth";
import { getDashboardRuntimeConfig } from "../config/dashboard-runtime-config";
import { registerSessionCache } from "../session-state/session-clean-up";

let source: ServiceTokenSource | undefined;

/** The tokens of pages in a browser. */
export function getServiceTokenSource(): ServiceTokenSource {
  // If creation throws, nothing is kept and the next call tries again.
  source ??= createSource();
  return source;
}

function createSource(): ServiceTokenSource {
  // Keeps what follows out of the desktop's files.
  if (import.meta.env.MODE === "desktop") throw new Error("On the desktop the host holds the tokens");
  // Tokens run out by the auth service's clock.
  const clock = createPlatformClock();
  // Read once, when the source is made; a config that changes afterwards has no effect on it.
  const { apiBaseUrl, authBaseUrl, mode } = getDashboardRuntimeConfig();
  const resource = toOAuthResourceOrigin(apiBaseUrl);
  const client = createServiceTokenClient({
    authBaseUrl,
    allowInsecureDevelopmentHttp: mode !== "production",
    clientId: OAUTH_CLIENT_IDS.dashboard,
    resource,
    redirectUri: resource + OAUTH_CALLBACK_PATH,
    scopes: DESKTOP_OAUTH_SCOPES,
    requiredScope: API_ACCESS_SCOPE,
    // `no-store` stands after the spread, so it wins over a cache mode in `init`. The clock
    // listens to these calls, and the source below reads its time from the same clock.
    fetch: (url, init) => clock.listen(() => fetch(url, { ...init, cache: "no-store" })),
    authorizationResponseMode: "follow",
  });
  return createServiceTokenSource({ client, now: clock.now });
}

export async function getDashboardAccessTokenResult(organizationId?: string): Promise<ServiceTokenResult> {
  return getServiceTokenSource().getResult(organizationId);
}

/** The current token for the API, or null when there is none. */
export async function getDashboardAccessToken(organizationId?: string): Promise<string | null> {
  // The reason for a failure is dropped here; who needs it calls getDashboardAccessTokenResult. A
  // source that can't be created still rejects.
  const result = await getDashboardAccessTokenResult(organizationId);
  return result.ok ? result.token : null;
}

export async function getDashboardAccessIdentity(): Promise<SessionIdentity | null> {
  const token = await getDashboardAccessToken();
  return token ? readDashboardJwtIdentity(token) : null;
}

export function readDashboardJwtIdentity(token: string): SessionIdentity | null {
  return readTokenIdentity(decodeTokenClaims(token));
}

export async function invalidateDashboardAccessTokenCache(): Promise<void> {
  // Goes to the variable, not to the getter: a clean-up must not create a source, which on the
  // desktop would throw.
  source?.invalidate();
}

registerSessionCache(invalidateDashboardAccessTokenCache);

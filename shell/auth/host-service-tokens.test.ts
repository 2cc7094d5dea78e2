/*
 * Runs the host's token source against a real oidc-provider on a loopback port, so metadata,
 * sign-in by cookie and token grants all go over HTTP. startForeignServer prepares an account that
 * is signed in and has already consented, then hands back its cookie, a running list of successful
 * grants and two ways to take access away. The tests set the clock through the now option, ask for
 * tokens and compare that list with the grants they expect.
 */
import { createServer, type IncomingMessage } from "node:http";
import type { AddressInfo } from "node:net";
import Provider from "oidc-provider";
import { expect, it, onTestFinished } from "vitest";
import { API_ACCESS_SCOPE, OAUTH_CALLBACK_PATH, OAUTH_CLIENT_IDS } from "#auth-config";
import { decodeTokenClaims, readTokenIdentity } from "#sdk/oauth";
import { createCredentialFetch } from "#shell/credentials";
import { createTestSession } from "#shell/testing";
import { createHostServiceTokens } from "./host-service-tokens";

const METADATA_PATH = "/.well-known/oauth-authorization-server";
const clientId = OAUTH_CLIENT_IDS.desktopDashboard;

/** An authorization server that follows the standards and knows nothing of this platform. Anna is signed in there. */
async function startForeignServer() {
  const server = createServer();
  // Port 0 lets the system pick a free port. Listening comes before the provider is built because
  // issuer, redirect address and resource all contain that port.
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  onTestFinished(() => void server.close());
  const api = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;

  const provider = new Provider(`${api}/auth`, {
    clients: [
      {
        client_id: clientId,
        redirect_uris: [api + OAUTH_CALLBACK_PATH],
        token_endpoint_auth_method: "none",
        grant_types: ["authorization_code", "refresh_token"],
      },
    ],
    scopes: ["offline_access", API_ACCESS_SCOPE],
    findAccount: (_, accountId) => ({ accountId, claims: () => ({ sub: accountId }) }),
    // Without this the provider would ask for offline_access before issuing a refresh token, and
    // the grant below does not include that scope.
    issueRefreshToken: async () => true,
    extraTokenClaims: async () => ({ organization_id: "rhein" }),
    features: {
      devInteractions: { enabled: false },
      resourceIndicators: {
        // The test decodes claims from the access token, which an opaque token would not carry.
        getResourceServerInfo: (_, audience) => ({ audience, scope: API_ACCESS_SCOPE, accessTokenFormat: "jwt" }),
      },
    },
    // The grant is declared further down, but this runs only during a request, and requests are
    // not answered until the listener is attached. A stored grant spares the sign-in a consent
    // page.
    loadExistingGrant: async () => grant,
  });
  const grant = new provider.Grant({ accountId: "anna", clientId });
  grant.addOIDCScope(API_ACCESS_SCOPE);
  grant.addResourceScope(api, API_ACCESS_SCOPE);
  const grantId = await grant.save();
  const session = new provider.Session();
  session.loginAccount({ accountId: "anna" });
  await session.save(3600);

  const answer = provider.callback();
  server.on("request", (request: IncomingMessage & { originalUrl?: string }, response) => {
    const path = request.url ?? "";
    // Only the first "/auth" goes, so "/auth/auth?x=1" becomes "/auth?x=1". The provider compares
    // originalUrl with url to find the prefix for the addresses it publishes.
    request.url = path.startsWith(METADATA_PATH) ? METADATA_PATH : path.replace("/auth", "");
    request.originalUrl = `/auth${request.url}`;
    answer(request, response);
  });
  const grants: unknown[] = [];
  // Only successful grants are recorded, so a refused refresh leaves no entry.
  provider.on("grant.success", ({ oidc }) => grants.push(oidc.params?.grant_type));
  return {
    api,
    cookie: `_session=${session.jti}`,
    grants,
    revokeRefreshTokens: () => provider.RefreshToken.revokeByGrantId(grantId),
    signOut: () => session.destroy(),
  };
}

it("gets its tokens from any authorization server that follows the standards", async () => {
  const { api, cookie, grants, revokeRefreshTokens, signOut } = await startForeignServer();
  const clock = { now: Date.now() };
  const tokens = createHostServiceTokens({
    apiBaseUrl: new URL(api),
    authBaseUrl: `${api}/auth/api`,
    fetch: createCredentialFetch({ requestSessions: [createTestSession()], resolverSession: createTestSession() }),
    getCookie: () => cookie,
    readSession: async () => ({ data: { session: {}, user: {} }, error: null }),
    now: () => clock.now,
  });
  const getIdentity = async () => {
    const result = await tokens.getResult();
    // Throwing the cause lets the last expectation see the OAuth error itself.
    if (!result.ok) throw result.cause;
    return readTokenIdentity(decodeTokenClaims(result.token));
  };

  expect(await getIdentity()).toEqual({ subject: "anna", organizationId: "rhein" });
  // Each step of five minutes is expected to need a new token: first by refresh, then, with the
  // refresh tokens revoked, by a new code from the session that is still alive.
  clock.now += 5 * 60_000;
  await getIdentity();
  await revokeRefreshTokens();
  clock.now += 5 * 60_000;
  await getIdentity();
  expect(grants).toEqual(["authorization_code", "refresh_token", "authorization_code"]);

  await signOut();
  // readSession still reports a session here, so login_required has to come from the server, whose
  // own session is gone.
  tokens.invalidate();
  await expect(getIdentity()).rejects.toMatchObject({ oauthError: "login_required" });
});

it("takes tokens for good although this machine's clock is two hours ahead", async () => {
  const { api, cookie, grants } = await startForeignServer();
  const tokens = createHostServiceTokens({
    apiBaseUrl: new URL(api),
    authBaseUrl: `${api}/auth/api`,
    fetch: createCredentialFetch({ requestSessions: [createTestSession()], resolverSession: createTestSession() }),
    getCookie: () => cookie,
    readSession: async () => ({ data: { session: {}, user: {} }, error: null }),
    // By this clock alone, a token that lives one hour would look expired for an hour on arrival.
    // The single grant expected below shows that the second call reused the first token.
    now: () => Date.now() + 2 * 60 * 60_000,
  });
  expect(await tokens.getResult()).toMatchObject({ ok: true });
  expect(await tokens.getResult()).toMatchObject({ ok: true });
  expect(grants).toEqual(["authorization_code"]);
});

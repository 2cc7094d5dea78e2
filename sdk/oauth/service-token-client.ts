/*
 * Obtains access tokens for the API from the sign-in session. requestToken checks the session if
 * it can, tries the refresh token and otherwise runs a silent authorization; both ways end in
 * exchange, which checks the token and keeps the new refresh token. Calls at the same time share
 * one run. The generation is compared after waits, so that a run from before invalidate cannot
 * store or return anything for the session after it.
 */
import { readAuthorizationResponse } from "./authorization-response";
import {
  type AuthorizationServer,
  createServerDiscovery,
  type OAuthFetch,
  readJsonObject,
} from "./authorization-server";
import { OAuthAccessTokenError, OAuthRequestSupersededError } from "./oauth-error";
import { decodeTokenClaims, decodeTokenHeader, filledText } from "./token-claims";

/**
 * "request-failed" covers whatever was thrown, with the error as cause; the other reasons are
 * judgements on an answer.
 */
export type ServiceTokenFailure =
  "missing-token" | "invalid-token" | "request-failed" | "request-superseded" | "organization-mismatch";

export type ServiceTokenResult =
  { ok: true; token: string } | { ok: false; reason: ServiceTokenFailure; cause?: unknown };

/** The auth service's word on the current session. */
export type SessionAnswer = {
  data?: unknown;
  error?: { message?: string | undefined; status?: number | undefined } | null;
};

export type ServiceTokenClientOptions = {
  authBaseUrl: string;
  /** Only for a platform on this machine. */
  allowInsecureDevelopmentHttp: boolean;
  clientId: string;
  /** The API's origin, for which the tokens are. */
  resource: string;
  redirectUri: string;
  scopes: readonly string[];
  requiredScope: string;
  fetch: OAuthFetch;
  /** "manual" where the fetch can show an answer that redirects; browsers only follow. */
  authorizationResponseMode: "manual" | "follow";
  /** The session cookie, where no browser adds it. */
  getCookie?: () => string | undefined;
  getSession?: () => Promise<SessionAnswer>;
};

export type ServiceTokenClient = {
  requestToken(): Promise<ServiceTokenResult>;
  /** Forgets the refresh token; whatever is on its way ends as superseded. */
  invalidate(): void;
};

/**
 * Gets tokens for the API on the strength of the sign-in session, without asking anybody: a silent authorization with
 * PKCE first, then refreshes. Failures are results, never exceptions.
 */
export function createServiceTokenClient(options: ServiceTokenClientOptions): ServiceTokenClient {
  const { clientId, redirectUri, resource, scopes, fetch } = options;
  const discover = createServerDiscovery(options);
  // Raised by invalidate; a run compares it with the value that it began with.
  let generation = 0;
  let refreshToken: string | undefined;
  let running: Promise<ServiceTokenResult> | undefined;

  async function request(): Promise<ServiceTokenResult> {
    const begun = generation;
    const assertCurrent = () => {
      if (generation !== begun) throw new OAuthRequestSupersededError();
    };
    try {
      if (options.getSession) {
        // Where the server is found does not depend on who asks. Whatever is wrong with it shows when it is needed.
        discover(scopes).catch(() => {});
        const session = await options.getSession();
        // The session may have changed during the wait, and then its answer says nothing about the
        // present one.
        assertCurrent();
        assertSignedIn(session);
      }
      // Only undefined leads on to authorize. A refresh that gave a result, even a failed one, is
      // final.
      const result = (await refresh(assertCurrent)) ?? (await authorize(assertCurrent));
      assertCurrent();
      return result;
    } catch (cause) {
      // After a change of session any error is reported as superseded, as it may be just a
      // consequence of the change.
      const superseded = generation !== begun;
      return { ok: false, reason: "request-failed", cause: superseded ? new OAuthRequestSupersededError() : cause };
    }
  }

  /** Undefined when there is nothing to refresh with, or the server no longer takes it. */
  async function refresh(assertCurrent: () => void): Promise<ServiceTokenResult | undefined> {
    // Copied before the first wait, because invalidate may clear the shared variable meanwhile.
    const used = refreshToken;
    if (!used) return undefined;
    const server = await discover(scopes);
    assertCurrent();
    try {
      return await exchange(server, { grant_type: "refresh_token", refresh_token: used }, assertCurrent);
    } catch (error) {
      // Only these two answers mean that the token itself is used up. Other errors, such as a
      // server in trouble, keep it for the next attempt.
      const isSpent =
        error instanceof OAuthAccessTokenError && ["invalid_grant", "invalid_token"].includes(error.oauthError ?? "");
      if (!isSpent) throw error;
      // Must come before the clearing, or an old run could drop the refresh token of a new
      // session.
      assertCurrent();
      refreshToken = undefined;
      return undefined;
    }
  }

  // Asks for a code without showing a screen, then exchanges it. The verifier stays here until the
  // exchange; the authorization request carries only its hash.
  async function authorize(assertCurrent: () => void): Promise<ServiceTokenResult> {
    const server = await discover(scopes);
    // 64 bytes give 86 characters, within the 43 to 128 that PKCE allows.
    const verifier = randomText(64);
    const state = randomText(32);
    const url = new URL(server.authorizationEndpoint);
    const query = {
      client_id: clientId,
      code_challenge: await sha256Text(verifier),
      code_challenge_method: "S256",
      prompt: "none",
      redirect_uri: redirectUri,
      resource,
      response_type: "code",
      scope: scopes.join(" "),
      state,
    };
    // `set` replaces parameters of the same name that the endpoint already has and keeps its
    // others.
    for (const [name, value] of Object.entries(query)) url.searchParams.set(name, value);
    // With a cookie at hand it is sent as a header and the fetch adds none of its own; otherwise
    // the fetch is told to include its cookies.
    const cookie = options.getCookie?.();
    const response = await fetch(url.href, {
      credentials: cookie ? "omit" : "include",
      headers: { accept: "application/json", ...(cookie && { cookie }) },
      redirect: options.authorizationResponseMode,
      referrerPolicy: "no-referrer",
    });
    const answer = await readAuthorizationResponse(response, redirectUri);
    // State and issuer are compared before error or code is looked at, so an answer to another
    // request or from another server is not acted on.
    if (answer.state !== state) throw new OAuthAccessTokenError("OAuth authorization state validation failed.");
    if (answer.issuer !== server.issuer) {
      throw new OAuthAccessTokenError("OAuth authorization issuer validation failed.");
    }
    if (answer.error) {
      // The error code is kept beside the message, since callers decide by the code and not by the
      // text.
      throw new OAuthAccessTokenError(answer.description ?? answer.error, { oauthError: answer.error });
    }
    if (!answer.code) return { ok: false, reason: "missing-token" };
    // A code of the former session is not exchanged.
    assertCurrent();
    const grant = {
      grant_type: "authorization_code",
      code: answer.code,
      code_verifier: verifier,
      redirect_uri: redirectUri,
    };
    return exchange(server, grant, assertCurrent);
  }

  // Used for both grants, so a refreshed token passes the same checks as a first one.
  async function exchange(
    server: AuthorizationServer,
    grant: Record<string, string>,
    assertCurrent: () => void,
  ): Promise<ServiceTokenResult> {
    // The client identifies itself by its id alone, without a secret, and names the API as the
    // resource in both grants. A redirect is an error, so the grant is not sent on elsewhere.
    const response = await fetch(server.tokenEndpoint, {
      method: "POST",
      credentials: "omit",
      headers: { accept: "application/json" },
      redirect: "error",
      body: new URLSearchParams({ ...grant, resource, client_id: clientId }),
    });
    // Read before the status is checked, because a refusal carries its error code in the body.
    const answer = await readJsonObject(response);
    if (!response.ok) {
      const oauthError = filledText(answer.error);
      const message = filledText(answer.error_description) ?? oauthError ?? "The OAuth token request failed.";
      throw new OAuthAccessTokenError(message, { oauthError, status: response.status });
    }
    const token = filledText(answer.access_token);
    if (!token) return { ok: false, reason: "missing-token" };
    // A faulty token is a result with a cause, not an exception, and the refresh token that came
    // with it is not kept.
    const fault = findTokenFault(token, answer.token_type, options);
    if (fault) return { ok: false, reason: "invalid-token", cause: new Error(fault) };
    // Last check before shared state is written; without it an old run could bring back a refresh
    // token that invalidate had dropped.
    assertCurrent();
    // A server that sends no new refresh token leaves the used one valid. After a code exchange
    // there is none to fall back on, so the variable becomes undefined.
    refreshToken = filledText(answer.refresh_token) ?? grant.refresh_token;
    return { ok: true, token };
  }

  return {
    requestToken() {
      // Callers join the run in progress, so a refresh token is not spent twice at once.
      if (running) return running;
      const started = request().finally(() => {
        // After invalidate a newer run may be in place, which the end of the older one must not
        // clear.
        if (running === started) running = undefined;
      });
      running = started;
      return started;
    },
    // Running requests are not aborted; they fail at their next check, while a new call starts at
    // once.
    invalidate() {
      generation += 1;
      refreshToken = undefined;
      running = undefined;
    },
  };
}

/**
 * Throws unless both session and user are there. The status of an error is passed on, so a 503
 * counts as passing, while a missing login gets 401 and does not.
 */
function assertSignedIn({ data, error }: SessionAnswer): void {
  if (error) throw new OAuthAccessTokenError(error.message || "Session renewal failed.", { status: error.status });
  const { session, user } = (data ?? {}) as { session?: unknown; user?: unknown };
  if (!session || !user) {
    throw new OAuthAccessTokenError("An active login session is required.", {
      oauthError: "login_required",
      status: 401,
    });
  }
}

type Expected = Pick<ServiceTokenClientOptions, "clientId" | "resource" | "requiredScope">;

/** Why a token is not one for this application and the API (RFC 9068), or undefined. */
function findTokenFault(token: string, tokenType: unknown, expected: Expected): string | undefined {
  // Compared without regard to case, so "Bearer" and "bearer" both pass; a missing type is
  // refused.
  if (String(tokenType).toLowerCase() !== "bearer") return "The OAuth server returned an unexpected token type.";
  // A token that cannot be decoded has no claims here, and the checks below refuse it instead of
  // throwing.
  const claims = decodeTokenClaims(token) ?? {};
  if (decodeTokenHeader(token)?.typ !== "at+jwt") return "OAuth access tokens must use the RFC 9068 at+jwt type.";
  // The audience may be one text or a list; wrapping and flattening treats both alike.
  if (![claims.aud].flat().includes(expected.resource)) {
    return "OAuth access token audience does not match the API resource.";
  }
  // `azp` counts only where `client_id` is absent; a wrong `client_id` is not made good by it.
  if ((claims.client_id ?? claims.azp) !== expected.clientId) {
    return "OAuth access token client does not match this application.";
  }
  // Split into whole names, so that a required "read" is not found in "read:all".
  if (
    !String(claims.scope ?? "")
      .split(" ")
      .includes(expected.requiredScope)
  ) {
    return `OAuth access token is missing the required scope ${expected.requiredScope}.`;
  }
  // The token cache compares this claim with the organization that a caller asks for.
  if (!filledText(claims.organization_id)) return "OAuth access token is missing its organization boundary.";
  if (!filledText(claims.sub)) return "OAuth access token is missing its user subject.";
  return undefined;
}

/**
 * Base64 in the alphabet for URLs and without padding, as PKCE wants it. The bytes are spread as
 * arguments, which suits the short inputs here of 32 and 64 bytes.
 */
const toBase64Url = (bytes: Uint8Array) =>
  btoa(String.fromCharCode(...bytes))
    .replaceAll("+", "-")
    .replaceAll("/", "_")
    .replaceAll("=", "");

/**
 * 32 bytes become 43 characters, which need no escaping in a query.
 */
const randomText = (byteCount: number) => toBase64Url(crypto.getRandomValues(new Uint8Array(byteCount)));

/**
 * Hashes the text as UTF-8 and encodes the raw digest, not its hex form, as S256 requires.
 */
async function sha256Text(text: string): Promise<string> {
  return toBase64Url(new Uint8Array(await crypto.subtle.digest("SHA-256", new TextEncoder().encode(text))));
}

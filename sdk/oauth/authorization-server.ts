/*
 * Finds the authorization server that belongs to an auth base URL and checks that it offers what
 * the token client needs. createServerDiscovery derives the issuer and the metadata address once;
 * the returned function fetches and checks the metadata, shares the result and compares the scopes
 * at each call. Configuration faults throw plain errors at creation, while faults in the answer
 * are OAuthAccessTokenErrors. readJsonObject also serves the other OAuth requests.
 */
import { OAuthAccessTokenError } from "./oauth-error";
import { filledText } from "./token-claims";

export type OAuthFetch = (input: string, init?: RequestInit) => Promise<Response>;

/** What the authorization server says of itself (RFC 8414), checked. */
export type AuthorizationServer = {
  issuer: string;
  authorizationEndpoint: string;
  tokenEndpoint: string;
  scopes: readonly string[];
};

type Options = { authBaseUrl: string; allowInsecureDevelopmentHttp: boolean; fetch: OAuthFetch };

/** Returns the function that finds the server behind the auth service. It asks once and remembers a good answer. */
export function createServerDiscovery({ authBaseUrl, allowInsecureDevelopmentHttp, fetch }: Options) {
  // Checked at creation, so a wrong configuration fails before any request.
  const base = parseAuthBaseUrl(authBaseUrl, allowInsecureDevelopmentHttp);
  if (!base.endsWith("/api")) throw new Error("The auth base URL must end in the auth service's /api segment.");
  // The issuer is the base without its last segment: "/auth/api" becomes "/auth".
  const issuer = base.slice(0, -"/api".length);
  const { origin, pathname } = new URL(issuer);
  // The well-known segment goes between the origin and the issuer's path, so an issuer at "/auth"
  // is looked up at "/.well-known/oauth-authorization-server/auth". For an issuer without a path
  // the lone slash is dropped.
  const metadataUrl = `${origin}/.well-known/oauth-authorization-server${pathname.replace(/\/$/, "")}`;
  // Holds the promise, not the result, so callers that come during the first request share it.
  let discovery: Promise<AuthorizationServer> | undefined;

  // Sends no cookies and fails on a redirect, so the metadata comes from the derived address
  // itself.
  async function read(): Promise<AuthorizationServer> {
    const response = await fetch(metadataUrl, {
      credentials: "omit",
      headers: { accept: "application/json" },
      redirect: "error",
    });
    if (!response.ok) {
      await response.body?.cancel();
      throw new OAuthAccessTokenError("Unable to discover the OAuth authorization server.", {
        status: response.status,
      });
    }
    return checkMetadata(await readJsonObject(response), issuer);
  }

  return async function discover(scopes: readonly string[]): Promise<AuthorizationServer> {
    // A failure clears the memory before it is passed on, so the next call asks again. Callers
    // already waiting get the same error.
    discovery ??= read().catch((error) => {
      discovery = undefined;
      throw error;
    });
    const server = await discovery;
    // Compared outside the remembered promise: another call may want other scopes, and a missing
    // one does not discard good metadata.
    if (!scopes.every((scope) => server.scopes.includes(scope))) {
      throw new OAuthAccessTokenError("The OAuth server does not advertise the requested scopes.");
    }
    return server;
  };
}

/**
 * Gives origin and path without a trailing slash, so that "/api/" and "/api" count as the same
 * base. Text that is no URL makes the URL constructor throw.
 */
function parseAuthBaseUrl(value: string, allowHttp: boolean): string {
  if (!value.trim()) throw new Error("authBaseUrl is required.");
  const { protocol, username, password, search, hash, origin, pathname } = new URL(value.trim());
  if (username || password || search || hash) {
    throw new Error("authBaseUrl must not contain credentials, a query, or a fragment.");
  }
  // HTTP passes only with the flag; other protocols are refused even then.
  if (protocol !== "https:" && !(allowHttp && protocol === "http:")) {
    throw new Error("authBaseUrl must use HTTPS unless insecure development HTTP is explicitly enabled.");
  }
  return origin + pathname.replace(/\/$/, "");
}

/**
 * Throws at the first requirement that is not met, and returns the few fields that the client uses
 * afterwards.
 */
function checkMetadata(metadata: Record<string, unknown>, expectedIssuer: string): AuthorizationServer {
  const refuseUnless = (holds: boolean, message: string) => {
    if (!holds) throw new OAuthAccessTokenError(message);
  };
  // True only if the field is an array with all the values; a field that is absent counts as not
  // supported.
  const lists = (field: string, ...values: string[]) => {
    const listed = metadata[field];
    return Array.isArray(listed) && values.every((value) => listed.includes(value));
  };
  // Missing or unfit values become empty text, which the next check refuses together.
  const issuer = filledText(metadata.issuer) ?? "";
  const authorizationEndpoint = filledText(metadata.authorization_endpoint) ?? "";
  const tokenEndpoint = filledText(metadata.token_endpoint) ?? "";
  const isComplete = Boolean(issuer && authorizationEndpoint && tokenEndpoint);
  refuseUnless(isComplete, "OAuth metadata is missing its issuer or token endpoints.");
  refuseUnless(/^https?:/.test(issuer), "OAuth metadata issuer must use HTTP(S).");
  // One trailing slash is forgiven here, but `issuer` is returned as the server wrote it, because
  // the authorization answer is later compared with exactly that text.
  refuseUnless(
    issuer.replace(/\/$/, "") === expectedIssuer,
    "OAuth metadata issuer does not match the configured authorization server.",
  );
  // An endpoint that is absent passes here; the first two were required above, so this matters for
  // the revocation endpoint. One that is no valid URL gives null and does not match the issuer's
  // origin.
  for (const field of ["authorization_endpoint", "token_endpoint", "revocation_endpoint"]) {
    const endpoint = metadata[field];
    const isOwn = endpoint === undefined || originOf(endpoint) === originOf(issuer);
    refuseUnless(isOwn, `${field} must share the configured OAuth issuer origin.`);
  }
  refuseUnless(lists("code_challenge_methods_supported", "S256"), "The OAuth server does not advertise S256 PKCE.");
  refuseUnless(
    lists("grant_types_supported", "authorization_code", "refresh_token"),
    "The OAuth server does not advertise the required grants.",
  );
  refuseUnless(
    lists("token_endpoint_auth_methods_supported", "none"),
    "The OAuth server does not support public clients.",
  );
  refuseUnless(
    metadata.authorization_response_iss_parameter_supported === true,
    "The OAuth server does not advertise RFC 9207 issuer responses.",
  );
  // Without a list there are no scopes, so discovery fails for a caller that asks for one.
  const scopes = Array.isArray(metadata.scopes_supported) ? metadata.scopes_supported.map(String) : [];
  return { issuer, authorizationEndpoint, tokenEndpoint, scopes };
}

function originOf(address: unknown): string | null {
  return typeof address === "string" && URL.canParse(address) ? new URL(address).origin : null;
}

/**
 * Accepts only a JSON object: arrays, null and text that does not parse end in the same error. It
 * carries the response status, so a server's 502 page in HTML can still be recognised as a passing
 * failure.
 */
export async function readJsonObject(response: Response): Promise<Record<string, unknown>> {
  const text = await response.text();
  let value: unknown;
  try {
    value = JSON.parse(text);
  } catch {
    value = null;
  }
  if (typeof value === "object" && value !== null && !Array.isArray(value)) return value as Record<string, unknown>;
  throw new OAuthAccessTokenError("The OAuth endpoint returned a non-object JSON response.", {
    status: response.status,
  });
}

/*
 * Turns the answer of a silent authorization into one set of fields, whichever way it came. A
 * redirect and an address in JSON both go through readCallback, which accepts only the expected
 * callback; a plain JSON body is read directly. Errors that the server reports in the fields are
 * returned, not thrown, and the caller still has to compare state and issuer.
 */
import { readJsonObject } from "./authorization-server";
import { OAuthAccessTokenError } from "./oauth-error";
import { filledText } from "./token-claims";

/** The fields that an authorization answer can have, wherever they stood. */
export type AuthorizationAnswer = {
  code?: string;
  error?: string;
  description?: string;
  issuer?: string;
  state?: string;
};

/** Reads a silent authorization's answer: a redirect, its address as JSON, or what a followed redirect led to. */
export async function readAuthorizationResponse(response: Response, redirectUri: string): Promise<AuthorizationAnswer> {
  // Redirects must be handled first, since `ok` is false for them too.
  if (response.status >= 300 && response.status < 400) {
    const location = response.headers.get("location");
    // The body is not needed, and cancelling it releases the connection.
    await response.body?.cancel();
    if (!location) throw new OAuthAccessTokenError("The OAuth authorization redirect is missing its location.");
    return readCallback(location, redirectUri);
  }
  if (!response.ok) {
    await response.body?.cancel();
    throw new OAuthAccessTokenError("The OAuth authorization request failed.", { status: response.status });
  }
  const body = await readJsonObject(response);
  // One of the two keys is enough to treat the body as a redirect, which then needs both:
  // `redirect` exactly true and a filled `url`.
  if ("redirect" in body || "url" in body) {
    const url = filledText(body.url);
    if (body.redirect !== true || !url) {
      throw new OAuthAccessTokenError("The OAuth authorization endpoint returned an invalid redirect response.");
    }
    return readCallback(url, redirectUri);
  }
  // Called only for its check: it throws if the followed redirect ended elsewhere. The fields come
  // from the body.
  if (response.redirected) readCallback(response.url, redirectUri);
  return toAnswer((field) => filledText(body[field]));
}

function readCallback(location: string, redirectUri: string): AuthorizationAnswer {
  const expected = new URL(redirectUri);
  // A relative location is resolved against the redirect URI; one that cannot be parsed gives null
  // and is refused below.
  const url = URL.canParse(location, redirectUri) ? new URL(location, redirectUri) : null;
  const isPlain = url && !url.username && !url.password && !url.hash;
  // Query parameters may differ, as they carry the answer; origin and path must be equal.
  if (!isPlain || url.origin !== expected.origin || url.pathname !== expected.pathname) {
    throw new OAuthAccessTokenError("The OAuth authorization response escaped its callback.");
  }
  return toAnswer((field) => url.searchParams.get(field) ?? undefined);
}

/**
 * Takes a reader so that query parameters and JSON fields share one mapping of names.
 */
function toAnswer(read: (field: string) => string | undefined): AuthorizationAnswer {
  return {
    code: read("code"),
    error: read("error"),
    description: read("error_description"),
    issuer: read("iss"),
    state: read("state"),
  };
}

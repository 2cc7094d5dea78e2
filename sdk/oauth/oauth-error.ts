type Details = { oauthError?: string; status?: number; cause?: unknown };

/** The authorization server refused something, or answered what it must not. */
export class OAuthAccessTokenError extends Error {
  override readonly name = "OAuthAccessTokenError";
  readonly oauthError: string | undefined;
  readonly status: number | undefined;

  constructor(message: string, { oauthError, status, cause }: Details = {}) {
    super(message, { cause });
    this.oauthError = oauthError;
    this.status = status;
  }
}

/** The session changed while the request was on its way. */
export class OAuthRequestSupersededError extends Error {
  override readonly name = "OAuthRequestSupersededError";
  constructor() {
    super("OAuth request superseded");
  }
}

/** Failures that say nothing about the session: no connection, no answer in time, a server in trouble. */
export function isTransientOAuthFailure(cause: unknown): boolean {
  if (cause instanceof OAuthRequestSupersededError) return false;
  return !(cause instanceof OAuthAccessTokenError) || (cause.status ?? 0) >= 500;
}

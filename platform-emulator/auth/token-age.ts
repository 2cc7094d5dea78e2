export type TokenClaims = { iat?: number; exp?: number; issued_at_ms?: number };

/**
 * Whether a service token has run out by the platform's clock. The times that the auth library writes into it are those of
 * this machine, so only their distance counts, from the moment that the platform has added.
 */
export function isTokenExpired({ iat = 0, exp = 0, issued_at_ms: issuedAt = 0 }: TokenClaims, now: Date): boolean {
  return now.getTime() >= issuedAt + (exp - iat) * 1000;
}

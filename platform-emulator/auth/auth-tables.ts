/**
 * Names the auth service's tables and builds an empty set of them for the server to start from.
 */
export type Row = Record<string, unknown>;

const tableNames = [
  "user",
  "session",
  "account",
  "verification",
  "organization",
  "member",
  "invitation",
  "passkey",
  "jwks",
  "oauthClient",
  "oauthClientAssertion",
  "oauthClientResource",
  "oauthResource",
  "oauthAccessToken",
  "oauthRefreshToken",
  "oauthConsent",
] as const;

/** The auth service's tables, rows as its library writes them. */
export type AuthTables = Record<(typeof tableNames)[number], Row[]>;

export function emptyAuthTables(): AuthTables {
  // Each name gets an array of its own, so tables never share rows.
  return Object.fromEntries(tableNames.map((name) => [name, []])) as unknown as AuthTables;
}

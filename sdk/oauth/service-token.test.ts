/*
 * Runs the token source against an authorization server held in memory: a stubbed fetch answers
 * discovery, authorization and token requests, and the source reads its time from a clock that
 * moves only when a test sets it. The stub reads the shared answers object at request time, so a
 * test can change the server's behaviour halfway through. It also logs the grant types in order of
 * arrival, which lets a test tell a new sign-in from a refresh.
 */
import { expect, it } from "vitest";
import { createServiceTokenClient, createServiceTokenSource } from "./index";

const api = "https://api.example";
const callback = `${api}/auth/oauth/callback`;
const MINUTE_MS = 60_000;

const metadata = {
  issuer: `${api}/auth`,
  authorization_endpoint: `${api}/auth/authorize`,
  token_endpoint: `${api}/auth/token`,
  code_challenge_methods_supported: ["S256"],
  grant_types_supported: ["authorization_code", "refresh_token"],
  token_endpoint_auth_methods_supported: ["none"],
  scopes_supported: ["offline_access", "api:access"],
  authorization_response_iss_parameter_supported: true,
};

/**
 * btoa pads with "=", which a token segment leaves out. Plain ASCII is enough here, as btoa throws
 * on characters beyond Latin-1.
 */
const encode = (value: unknown) => btoa(JSON.stringify(value)).replaceAll("=", "");

type Answers = {
  metadata?: object;
  /** Where the authorization leads instead of to the callback. */
  location?: string;
  /**
   * Laid over the default claims of authorized and refreshed tokens alike.
   */
  claims?: object;
  head?: object;
  tokenType?: string;
  /** What the token endpoint answers to a refresh, or "offline". */
  refresh?: string;
  /** What a refreshed token says differently. */
  refreshedClaims?: object;
  /**
   * Counted from the clock at the moment of issue; 60 minutes when left out.
   */
  lifetimeMs?: number;
};

/** An authorization server on a clock that the test moves. */
function startSource(answers: Answers = {}) {
  const clock = { now: 0 };
  const grants: string[] = [];
  const token = () => {
    // Later spreads win, so refreshedClaims beat claims, but only if the latest grant was a
    // refresh; otherwise the spread value adds nothing. exp is in seconds: at clock 0 the default
    // lifetime gives 3600. The number claim keeps tokens distinct even when two are issued at the
    // same instant.
    const claims = {
      aud: [api],
      client_id: "desktop",
      scope: "offline_access api:access",
      organization_id: "rhein",
      sub: "anna",
      exp: (clock.now + (answers.lifetimeMs ?? 60 * MINUTE_MS)) / 1000,
      number: grants.length,
      ...answers.claims,
      ...(grants.at(-1) === "refresh_token" && answers.refreshedClaims),
    };
    // The part after the last dot stays empty: these tokens carry no signature.
    return `${encode({ typ: "at+jwt", ...answers.head })}.${encode(claims)}.`;
  };
  // Whatever is neither discovery nor authorization is treated as a token request.
  async function fetch(address: string, init?: RequestInit): Promise<Response> {
    const url = new URL(address);
    if (url.pathname.startsWith("/.well-known")) return Response.json({ ...metadata, ...answers.metadata });
    if (url.pathname === "/auth/authorize") {
      // The state is echoed as it came and iss repeats the issuer, so a redirect to another
      // location differs from a good answer in its address alone.
      const query = new URLSearchParams({
        code: "c",
        iss: metadata.issuer,
        state: url.searchParams.get("state") ?? "",
      });
      return new Response(null, { status: 302, headers: { location: `${answers.location ?? callback}?${query}` } });
    }
    const grant = new URLSearchParams(String(init?.body)).get("grant_type") ?? "";
    // Logged before any refusal, so failed refreshes count too, and before token() runs, which
    // looks at the last entry to see what it is issuing for.
    grants.push(grant);
    // A rejected promise with a TypeError is how fetch reports a network failure, as opposed to an
    // error response such as the 400 below.
    if (grant === "refresh_token" && answers.refresh === "offline") throw new TypeError("fetch failed");
    if (grant === "refresh_token" && answers.refresh) return Response.json({ error: answers.refresh }, { status: 400 });
    return Response.json({ access_token: token(), refresh_token: "r", token_type: answers.tokenType ?? "Bearer" });
  }
  const client = createServiceTokenClient({
    authBaseUrl: `${api}/auth/api`,
    allowInsecureDevelopmentHttp: false,
    clientId: "desktop",
    resource: api,
    redirectUri: callback,
    scopes: ["offline_access", "api:access"],
    requiredScope: "api:access",
    fetch,
    authorizationResponseMode: "manual",
    getCookie: () => "session=1",
    getSession: async () => ({ data: { session: {}, user: {} } }),
  });
  // answers and clock are handed out as the very objects that the closures read, so changes made
  // by a test take effect on the next call.
  return { answers, clock, grants, source: createServiceTokenSource({ client, now: () => clock.now }) };
}

it("shares a token for five minutes, then refreshes it", async () => {
  const { clock, grants, source } = startSource();
  // Both calls start before either settles. The single authorization_code in the final log shows
  // that they shared one sign-in.
  const [first, second] = await Promise.all([source.getResult(), source.getResult()]);
  expect(first).toEqual(second);
  // At 299,999 ms the first token is still handed out; at 300,000 ms it is replaced.
  clock.now = 5 * MINUTE_MS - 1;
  expect(await source.getResult()).toEqual(first);
  clock.now += 1;
  expect(await source.getResult()).not.toEqual(first);
  expect(grants).toEqual(["authorization_code", "refresh_token"]);
});

it("goes on with the held token while the network is down, until it nearly expires", async () => {
  const { clock, source } = startSource({ refresh: "offline" });
  const first = await source.getResult();
  // The token expires at 3,600,000 ms. At 3,569,999 it has 30,001 ms left and is still given out;
  // one millisecond later, with exactly 30,000 left, the failed refresh surfaces.
  clock.now = 59.5 * MINUTE_MS - 1;
  expect(await source.getResult()).toEqual(first);
  clock.now += 1;
  expect(await source.getResult()).toMatchObject({ ok: false, reason: "request-failed" });
});

// Only invalid_grant leads to a new authorization. The other refusal is passed on, although the
// held token would be valid for another 54 minutes; being offline is treated more leniently, as
// the test above shows.
it.each([
  { refresh: "invalid_grant", result: { ok: true }, last: "authorization_code" },
  { refresh: "invalid_request", result: { ok: false, reason: "request-failed" }, last: "refresh_token" },
])("meets a refresh refused as $refresh", async ({ refresh, result, last }) => {
  const { clock, grants, source } = startSource({ refresh });
  await source.getResult();
  clock.now = 6 * MINUTE_MS;
  expect(await source.getResult()).toMatchObject(result);
  expect(grants.at(-1)).toBe(last);
});

it("gives nothing of a session that has ended meanwhile", async () => {
  const { source } = startSource();
  const running = source.getResult();
  // There is no await before this, so the request is still under way when the session is dropped.
  // Its late result must neither reach the caller nor be kept for peek.
  source.invalidate();
  expect(await running).toEqual({ ok: false, reason: "request-superseded" });
  expect(source.peek()).toBeUndefined();
  // The server still issues tokens for "rhein", so asking for "lahn" fails even after a new
  // sign-in.
  expect(await source.getResult("lahn")).toEqual({ ok: false, reason: "organization-mismatch" });
});

it("asks anew when what it refreshes with belongs to the organization before", async () => {
  const { answers, grants, source } = startSource();
  await source.getResult("rhein");
  // From here a new authorization yields "lahn" while a refresh still yields "rhein", like a
  // refresh token bound to the earlier organization. Hence three grants: the refresh is tried, its
  // token does not fit, and a new authorization follows.
  Object.assign(answers, { claims: { organization_id: "lahn" }, refreshedClaims: { organization_id: "rhein" } });
  expect(await source.getResult("lahn")).toMatchObject({ ok: true });
  expect(grants).toEqual(["authorization_code", "refresh_token", "authorization_code"]);
});

// Each row spoils one thing in an otherwise good exchange. Port 444 makes a different origin on
// the same host; "api:accessible" begins with the required scope, so a mere prefix or substring
// match would let it through; 29,000 ms falls short of the 30 seconds seen above.
it.each<{ answers: Answers; reason: string; message?: string }>([
  {
    answers: { location: "https://api.example:444/auth/oauth/callback" },
    reason: "request-failed",
    message: "escaped",
  },
  { answers: { location: `${api}/elsewhere` }, reason: "request-failed", message: "escaped its callback" },
  {
    answers: { metadata: { token_endpoint: "https://evil.example/token" } },
    reason: "request-failed",
    message: "token_endpoint must share the configured OAuth issuer origin.",
  },
  { answers: { metadata: { issuer: api } }, reason: "request-failed", message: "does not match the configured" },
  { answers: { metadata: { scopes_supported: [] } }, reason: "request-failed", message: "the requested scopes" },
  { answers: { head: { typ: "JWT" } }, reason: "invalid-token", message: "must use the RFC 9068 at+jwt type" },
  { answers: { claims: { aud: "other" } }, reason: "invalid-token", message: "audience" },
  { answers: { claims: { client_id: "web" } }, reason: "invalid-token", message: "client does not match" },
  { answers: { claims: { scope: "api:accessible" } }, reason: "invalid-token", message: "required scope api:access." },
  { answers: { claims: { organization_id: "" } }, reason: "invalid-token", message: "organization boundary" },
  { answers: { tokenType: "DPoP" }, reason: "invalid-token", message: "unexpected token type" },
  { answers: { lifetimeMs: 29_000 }, reason: "invalid-token" },
])("refuses $answers", async ({ answers, reason, message }) => {
  const result = await startSource(answers).source.getResult();
  expect(result).toMatchObject({ ok: false, reason });
  // The message is matched as a part of the cause's text; a row without one checks the reason
  // alone.
  if (message) expect(result).toMatchObject({ cause: { message: expect.stringContaining(message) } });
});

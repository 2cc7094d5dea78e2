/*
 * Keeps one token in memory and decides when to use it, replace it or fall back on it. getResult
 * gives the held token while it is fresh, otherwise it joins or starts a request to the client,
 * whose result settle judges and stores. A generation counter ties requests to the session in
 * which they began, so invalidate must be called when the session changes.
 */
import { isTransientOAuthFailure } from "./oauth-error";
import type { ServiceTokenClient, ServiceTokenResult } from "./service-token-client";
import { decodeTokenClaims, filledText, readTokenExpiryMs } from "./token-claims";

/**
 * Taken off the token's lifetime, so that it does not expire on its way to the API.
 */
const EXPIRY_SKEW_MS = 30_000;
const REFRESH_AFTER_MS = 5 * 60_000;

/**
 * After refreshAfterMs a new token is sought; until usableUntilMs the old one can still bridge a
 * failure.
 */
type Entry = { token: string; organizationId: string | undefined; usableUntilMs: number; refreshAfterMs: number };

export type ServiceTokenSource = {
  /** The current token; another one is fetched after five minutes. */
  getResult(organizationId?: string): Promise<ServiceTokenResult>;
  /** The token that `getResult` would give without asking anybody. */
  peek(): string | undefined;
  /** At every change of the session: drops what is held and whatever is on its way. */
  invalidate(): void;
};

type Options = { client: ServiceTokenClient; now?: () => number };

/** Shares one token among all callers, and bridges short failures with the one that is still good. */
export function createServiceTokenSource({ client, now = Date.now }: Options): ServiceTokenSource {
  let entry: Entry | undefined;
  let generation = 0;
  let pending = new Map<string, Promise<ServiceTokenResult>>();

  // A caller that names no organization takes a token of any.
  const matches = (held: Entry, organizationId: string | undefined) =>
    organizationId === undefined || held.organizationId === organizationId;

  function request(organizationId: string | undefined): Promise<ServiceTokenResult> {
    const key = organizationId ?? "";
    // Keeps the map of this session. A request that ends after invalidate removes itself from the
    // old map and leaves the new one alone.
    const requests = pending;
    const held = requests.get(key);
    if (held) return held;
    const begun = generation;
    const ask = async (): Promise<ServiceTokenResult> => {
      const result = await client.requestToken();
      // A result from before the change of session must not reach settle, which would store it.
      return generation === begun ? settle(result, organizationId) : { ok: false, reason: "request-superseded" };
    };
    const started = ask()
      .then((result) => {
        if (result.ok || result.reason !== "organization-mismatch") return result;
        // What the client refreshes with may still belong to the organization before.
        client.invalidate();
        // Asked again only once: a second mismatch is returned to the caller.
        return ask();
      })
      .finally(() => requests.delete(key));
    requests.set(key, started);
    return started;
  }

  function settle(result: ServiceTokenResult, organizationId: string | undefined): ServiceTokenResult {
    const held = entry;
    // Emptied first, so every refusal below leaves no token behind unless it is put back.
    entry = undefined;
    if (!result.ok) {
      const isTransient = result.reason === "request-failed" && isTransientOAuthFailure(result.cause);
      if (!isTransient || !held || held.usableUntilMs <= now() || !matches(held, organizationId)) return result;
      // Put back with its old times, so the next getResult asks again while this one still helps
      // out.
      entry = held;
      return { ok: true, token: held.token };
    }
    const claims = decodeTokenClaims(result.token);
    // A token without a readable expiry counts as expired. One that expires at 12:00:00 is usable
    // until 11:59:30.
    const usableUntilMs = (readTokenExpiryMs(claims) ?? 0) - EXPIRY_SKEW_MS;
    if (usableUntilMs <= now()) return { ok: false, reason: "invalid-token" };
    // The earlier time wins: a token that lives two minutes is renewed after 90 seconds, not after
    // five minutes.
    const fresh: Entry = {
      token: result.token,
      organizationId: filledText(claims?.organization_id),
      usableUntilMs,
      refreshAfterMs: Math.min(now() + REFRESH_AFTER_MS, usableUntilMs),
    };
    if (!matches(fresh, organizationId)) return { ok: false, reason: "organization-mismatch" };
    entry = fresh;
    return result;
  }

  const current = (organizationId?: string) =>
    entry && entry.refreshAfterMs > now() && matches(entry, organizationId) ? entry.token : undefined;

  return {
    async getResult(organizationId) {
      const token = current(organizationId);
      return token ? { ok: true, token } : request(organizationId);
    },
    peek: () => current(),
    // Raising the generation makes running requests end as superseded, and the new map keeps later
    // callers from joining them.
    invalidate() {
      entry = undefined;
      generation += 1;
      pending = new Map();
      client.invalidate();
    },
  };
}

import type { CredentialFetch, CredentialNetwork } from "./credential-fetch";
import { wrapPooledResponse } from "./pooled-response";
import { parseProxyRoute } from "./proxy-route";
import { createSessionPool } from "./session-pool";
import type { CredentialSession } from "./session-request";

const PROXY_RESOLUTION_TIMEOUT_MS = 10_000;

type NetworkOptions = {
  controlRequestSessions: readonly CredentialSession[];
  rendererRequestSessions: readonly CredentialSession[];
  transferRequestSessions: readonly CredentialSession[];
  /** Finds the proxies for all; sends nothing itself. */
  resolverSession: CredentialSession;
};

/** Three ways out that share no session, neither with each other nor with the pages. */
export function createCredentialNetwork({ resolverSession, ...pools }: NetworkOptions): CredentialNetwork {
  const all = [...Object.values(pools).flat(), resolverSession];
  if (new Set(all).size !== all.length) throw new Error("Credential network requires isolated in-memory sessions");
  const fetchOver = (requestSessions: readonly CredentialSession[]) =>
    createCredentialFetch({ requestSessions, resolverSession });
  return {
    controlFetch: fetchOver(pools.controlRequestSessions),
    rendererFetch: fetchOver(pools.rendererRequestSessions),
    transferFetch: fetchOver(pools.transferRequestSessions),
  };
}

/** Whether a request has not left because the system's proxy setting cannot be kept to. */
export const isProxyRefused = (error: unknown): boolean =>
  error instanceof Error && error.message.startsWith("Credential proxy configuration");

type FetchOptions = {
  requestSessions: readonly CredentialSession[];
  resolverSession: CredentialSession;
  proxyResolutionTimeoutMs?: number;
};

/** A fetch over one pool. A session is lent until the body of its answer is through, so read or cancel every body. */
export function createCredentialFetch({
  requestSessions,
  resolverSession,
  proxyResolutionTimeoutMs = PROXY_RESOLUTION_TIMEOUT_MS,
}: FetchOptions): CredentialFetch {
  const all = [...requestSessions, resolverSession];
  const isolated = new Set(all).size === all.length && !all.some((session) => session.isPersistent());
  if (requestSessions.length === 0 || !isolated) {
    throw new Error("Credential network requires isolated in-memory sessions");
  }
  const pool = createSessionPool(requestSessions);

  return async (input, init) => {
    // A request's own copy of a signal falls silent once the request is collected, so the caller's is used.
    const signal = init?.signal ?? (input instanceof Request ? input.signal : new AbortController().signal);
    const asked = new Request(input, init);
    const request = new Request(asked, { redirect: asked.redirect === "manual" ? "manual" : "error" });
    const { url } = request;
    const proxies = await resolveProxyWithTimeout(resolverSession, url, signal, proxyResolutionTimeoutMs);
    const route = parseProxyRoute(proxies);
    if (!route) throw new Error("Credential proxy configuration is unsupported");
    const { entry, release } = await pool.acquire(route.key, signal);
    let response: Response | undefined;
    try {
      if (entry.routeKey !== route.key) {
        entry.routeKey = undefined;
        entry.routeKey = await constrainSessionProxy(entry.session, proxies, url);
      }
      signal.throwIfAborted();
      response = await entry.session.send(request, signal);
      signal.throwIfAborted();
      return wrapPooledResponse(response, signal, release);
    } catch (error) {
      response?.body?.cancel().catch(() => undefined);
      release();
      throw error;
    }
  };
}

export async function resolveProxyWithTimeout(
  resolver: Pick<CredentialSession, "resolveProxy">,
  url: string,
  signal: AbortSignal,
  timeoutMs: number,
): Promise<string> {
  signal.throwIfAborted();
  let timer: NodeJS.Timeout | undefined;
  let abort = () => {};
  const interruption = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new Error("Credential proxy resolution timed out")), timeoutMs);
    abort = () => reject(signal.reason);
    signal.addEventListener("abort", abort, { once: true });
  });
  try {
    return await Promise.race([resolver.resolveProxy(url), interruption]);
  } finally {
    clearTimeout(timer);
    signal.removeEventListener("abort", abort);
  }
}

/** Binds a session to one route and makes sure that it holds. Returns the route's key. */
export async function constrainSessionProxy(
  session: Pick<CredentialSession, "closeAllConnections" | "resolveProxy" | "setProxy">,
  proxies: string,
  url: string,
): Promise<string> {
  const route = parseProxyRoute(proxies);
  if (!route) throw new Error("Credential proxy configuration is unsupported");
  await session.setProxy(route.config);
  await session.closeAllConnections();
  const effective = parseProxyRoute(await session.resolveProxy(url));
  if (effective?.comparisonKey !== route.comparisonKey) {
    throw new Error("Credential proxy configuration could not be constrained");
  }
  return route.key;
}

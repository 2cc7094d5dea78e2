/*
 * Lends out gateway connections by lease, so that callers with the same settings and session key
 * share one adapter. The first request for a key opens the connection, later ones await the same
 * handshake, and the last release starts a delay after which it is closed. The end of a session
 * closes all connections at once and makes requests that are still waiting fail as superseded.
 */
import { GATEWAY_CLIENT_CLOSE_CODES } from "#sdk/gateway";
import { abortReason } from "../network/abort";
import { registerSessionCache } from "../session-state/session-clean-up";
import { GatewayAdapter } from "./gateway-adapter";
import { GatewayHandshakeCancelledError } from "./gateway-errors";
import { describeGatewayError, gatewayLog } from "./gateway-log";
import type { GatewayOptions } from "./gateway-options";
import { TopicSubscriptions } from "./topic-subscriptions";

type Connection = {
  readonly key: string;
  readonly adapter: GatewayAdapter;
  readonly subscriptions: TopicSubscriptions;
  /**
   * Stands for the first handshake only. Later reconnects happen inside the adapter and do not
   * replace it.
   */
  readonly ready: Promise<void>;
  leases: number;
  idleTimer?: ReturnType<typeof setTimeout>;
};

export type GatewayLease = {
  readonly adapter: GatewayAdapter;
  readonly subscriptions: TopicSubscriptions;
  release(): void;
};

/** A page that is left for another one keeps the connection that the next one asks for. */
const IDLE_CLOSE_MS = 5_000;

const connections = new Map<string, Connection>();
/** Fires when the session ends, and with it all that was begun in its name. */
let session = new AbortController();

export const gatewaySessionSignal = (): AbortSignal => session.signal;

/** What two users of the gateway must have in common to share a connection. */
export function gatewayConnectionKey(options: GatewayOptions, sessionKey: string): string {
  // Options left undefined drop out of the JSON, so unset and absent are the same. Callbacks such
  // as `getToken` take no part: a shared connection uses those of the caller who opened it.
  return JSON.stringify({
    url: options.url,
    sessionKey,
    protocols: options.protocols,
    reconnectBaseDelayMs: options.reconnectBaseDelayMs,
    reconnectMaxDelayMs: options.reconnectMaxDelayMs,
    rateLimitReconnectBaseDelayMs: options.rateLimitReconnectBaseDelayMs,
    rateLimitReconnectMaxDelayMs: options.rateLimitReconnectMaxDelayMs,
    heartbeatIntervalMs: options.heartbeatIntervalMs,
    heartbeatTimeoutMs: options.heartbeatTimeoutMs,
    socketOpenTimeoutMs: options.socketOpenTimeoutMs,
    helloTimeoutMs: options.helloTimeoutMs,
    subscriptionAckTimeoutMs: options.subscriptionAckTimeoutMs,
    subscriptionRetryBaseDelayMs: options.subscriptionRetryBaseDelayMs,
    subscriptionRetryMaxDelayMs: options.subscriptionRetryMaxDelayMs,
    subscriptionRetryMaxAttempts: options.subscriptionRetryMaxAttempts,
    socketTransportId: options.socketTransport?.id,
  });
}

/** Shares the connection of the current session, opening it for the first who asks. */
export async function acquireGatewayAdapterLease(options: GatewayOptions, signal?: AbortSignal): Promise<GatewayLease> {
  // Taken before the first await. If the session ends meanwhile, `session` is already the next
  // one, and only this signal tells that the key belongs to the old one.
  const { signal: ended } = session;
  const sessionKey = await options.getSessionKey();
  if (ended.aborted) throw new GatewayHandshakeCancelledError("superseded");
  if (signal?.aborted) throw abortReason(signal);

  const key = gatewayConnectionKey(options, sessionKey);
  // Nothing is awaited between this lookup and the count of the lease, so two callers cannot both
  // open a connection for one key, and the idle timer cannot close it in between.
  const connection = connections.get(key) ?? openConnection(key, options);
  clearTimeout(connection.idleTimer);
  connection.leases += 1;
  let isHeld = true;
  const release = () => {
    // A second call must not take away the lease of another holder.
    if (!isHeld) return;
    isHeld = false;
    connection.leases -= 1;
    if (connection.leases === 0) connection.idleTimer = setTimeout(() => closeWhenIdle(connection), IDLE_CLOSE_MS);
  };
  try {
    await unlessAborted(connection.ready, signal);
    if (ended.aborted) throw new GatewayHandshakeCancelledError("superseded");
  } catch (error) {
    // The lease has counted since before the handshake, so a caller who gives up returns only its
    // own share while others go on waiting.
    release();
    throw error;
  }
  return { adapter: connection.adapter, subscriptions: connection.subscriptions, release };
}

function openConnection(key: string, options: GatewayOptions): Connection {
  const adapter: GatewayAdapter = new GatewayAdapter({
    ...options,
    getResumeAuthTokens: options.getOrderStreamToken && ((topics) => subscriptions.readResumeTokens(topics)),
  });
  const subscriptions = new TopicSubscriptions(adapter, options);
  adapter.on("error", (error) => gatewayLog("warn", "WebSocket error", describeGatewayError(error)));

  const shake = async () => {
    const ready = adapter.waitUntilReady();
    // Both fail when the socket cannot be opened; the first says why.
    ready.catch(() => {});
    await adapter.connect();
    await ready;
  };
  const connection: Connection = { key, adapter, subscriptions, ready: shake(), leases: 0 };
  // A failed first handshake removes the entry, so the next request opens a new connection instead
  // of meeting the same rejected promise. It also ends the adapter's own reconnecting.
  connection.ready.catch(() => {
    closeConnection(connection, GATEWAY_CLIENT_CLOSE_CODES.handshakeFailed, "initial gateway handshake failed");
  });
  connections.set(key, connection);
  return connection;
}

function closeConnection(connection: Connection, code: number, reason: string): void {
  clearTimeout(connection.idleTimer);
  // The comparison keeps a connection that closes late from removing a newer one under the same
  // key.
  if (connections.get(connection.key) === connection) connections.delete(connection.key);
  connection.adapter.disconnect(code, reason);
  connection.subscriptions.dispose();
}

function closeWhenIdle(connection: Connection): void {
  if (connection.leases === 0) closeConnection(connection, GATEWAY_CLIENT_CLOSE_CODES.normal, "no longer needed");
}

/** Ends every connection: nothing of one session may reach the next. Whoever still listens begins anew. */
export function disconnectAllGateways(): void {
  const ended = session;
  // The next session is in place before anything closes, so whoever reacts by asking again belongs
  // to it. The old signal fires last, when the old connections have already left the map.
  session = new AbortController();
  for (const connection of [...connections.values()]) {
    closeConnection(connection, GATEWAY_CLIENT_CLOSE_CODES.normal, "session changed");
  }
  ended.abort(new GatewayHandshakeCancelledError("superseded"));
}

registerSessionCache(disconnectAllGateways);

function unlessAborted<Value>(promise: Promise<Value>, signal: AbortSignal | undefined): Promise<Value> {
  if (!signal) return promise;
  return new Promise((resolve, reject) => {
    // Only this caller stops waiting; the shared promise goes on for the others. The signal must
    // not have fired before the call, since the listener would then never run, and the caller
    // above checks that just before.
    const onAbort = () => reject(abortReason(signal));
    signal.addEventListener("abort", onAbort);
    promise.then(resolve, reject).finally(() => signal.removeEventListener("abort", onAbort));
  });
}

/*
 * Drives one gateway socket at a time from the opening of the transport through `hello_ack` to
 * heartbeats and frames, and replaces it when it is lost. `connect` adopts a socket,
 * `#markProtocolReady` settles those who wait in `waitUntilReady`, and a loss goes through
 * `#handleClose`, which schedules the next `connect` unless the client has disconnected. Topics
 * and cursors outlive the socket, so that a new one can resume where the old one stopped. After
 * `disconnect` the adapter cannot be used again.
 */
import {
  GATEWAY_CLIENT_CLOSE_CODES,
  GATEWAY_CLOSE_CODES,
  GATEWAY_ERROR_CODES,
  type GatewayCommand,
  type GatewayEvent,
  type GatewayFrame,
  type GatewayResumeGap,
} from "#sdk/gateway";
import type { GatewaySocket } from "../platform/dashboard-platform";
import { CommandQueue } from "./command-queue";
import { Emitter } from "./emitter";
import {
  type GatewayCloseDetails,
  GatewayHandshakeCancelledError,
  GatewayHandshakeClosedError,
  GatewayHandshakeTimeoutError,
} from "./gateway-errors";
import { describeGatewayError, gatewayLog } from "./gateway-log";
import { configuredTimeout, type GatewayOptions } from "./gateway-options";
import { closeQuietly, listenToSocket, openGatewaySocket } from "./gateway-socket";
import { NamedTimers } from "./named-timers";
import { ReconnectSchedule } from "./reconnect-delay";
import { buildResumeCommands } from "./resume-commands";
import { runAllResyncs, runResyncsForTopics } from "./resyncs";
import { type GatewayGap, TopicCursors } from "./topic-cursors";

export type GatewayConnectionState = "connecting" | "reconnecting" | "open" | "stale" | "offline";
export type GatewayState = { connectionState: GatewayConnectionState; lastEventAt: number | null };

export type GatewayAdapterEvents = {
  "state-change": GatewayState;
  open: undefined;
  hello: GatewayFrame;
  event: GatewayEvent;
  ack: Extract<GatewayFrame, { type: "ack" }>;
  "gateway-error": Extract<GatewayFrame, { type: "error" }>;
  "resume-gap": GatewayGap;
  reconnected: { watermarks: Record<string, number> };
  reconnecting: { delay: number; attempts: number; event: GatewayCloseDetails };
  close: GatewayCloseDetails;
  error: unknown;
  warn: { message: string };
};

type ReadyWaiter = { resolve(): void; reject(error: Error): void };

const SOCKET_OPEN = 1;
/** So long without a connection, and the screens say that they are offline. */
const OFFLINE_AFTER_MS = 30_000;
const SUPERSEDED = "gateway connection superseded";

/**
 * One connection to the gateway that keeps itself alive: it opens anew after every loss, asks for the events that were
 * missed, and lets each event through once.
 */
export class GatewayAdapter extends Emitter<GatewayAdapterEvents> {
  readonly #options: GatewayOptions;
  readonly #schedule: ReconnectSchedule;
  /**
   * When the queue calls back, the socket is dropped like any other loss and a reconnect follows.
   */
  readonly #commands = new CommandQueue((code, reason) => this.#abandonSocket({ code, reason }));
  readonly #cursors = new TopicCursors();
  /** The topics that are asked for, each with its own token where it needs one. */
  readonly #topics = new Map<string, string | undefined>();
  readonly #timers = new NamedTimers<"handshake" | "heartbeat" | "pong" | "reconnect" | "offline" | "stability">();

  /** Counts connections and disconnections; whatever began under another number has lost its purpose. */
  #generation = 0;
  #socket: GatewaySocket | undefined;
  #detachSocket = () => {};
  #isReady = false;
  /**
   * Stays true after the first completed handshake. It tells a reconnect from a first connection,
   * both for the state shown while connecting and for whether resyncs must run.
   */
  #wasReady = false;
  #isClosedByClient = false;
  /** When the gateway last complained of too many requests. */
  #rateLimitedAt = Number.NEGATIVE_INFINITY;
  #readyWaiters: ReadyWaiter[] = [];
  #state: GatewayState = { connectionState: "offline", lastEventAt: null };

  constructor(options: GatewayOptions) {
    super();
    this.#options = options;
    this.#schedule = new ReconnectSchedule(options);
  }

  getStateSnapshot(): GatewayState {
    return this.#state;
  }

  /** Opens a socket. Whether the gateway takes it is known once `waitUntilReady` resolves. */
  async connect(): Promise<void> {
    if (this.#isClosedByClient) throw new GatewayHandshakeCancelledError("disconnect");
    // The new number is taken before the old socket is released, so an earlier `connect` that
    // still awaits its token or socket finds itself superseded and throws.
    const generation = ++this.#generation;
    const isCurrent = () => generation === this.#generation;
    this.#releaseSocket(GATEWAY_CLIENT_CLOSE_CODES.normal, SUPERSEDED);
    this.#timers.clear("handshake");
    this.#setConnectionState(this.#wasReady ? "reconnecting" : "connecting");
    try {
      const token = this.#options.socketTransport ? "" : ((await this.#options.getToken?.()) ?? "");
      if (!isCurrent()) throw new GatewayHandshakeCancelledError("superseded");
      const fields = { reconnect: this.#wasReady, attempts: this.#schedule.attempts };
      gatewayLog("debug", "socket connecting", fields);
      const socket = await openGatewaySocket(this.#options, token);
      if (!isCurrent()) {
        // Nobody else holds this late socket, so it would stay open if it were not closed here.
        closeQuietly(socket, GATEWAY_CLIENT_CLOSE_CODES.normal, SUPERSEDED);
        throw new GatewayHandshakeCancelledError("superseded");
      }
      this.#adoptSocket(socket, token);
    } catch (error) {
      // A superseded attempt must leave the state alone, or it would overwrite what its successor
      // has set.
      if (isCurrent()) this.#setConnectionState("offline");
      gatewayLog("warn", "socket connect failed", describeGatewayError(error));
      throw error;
    }
  }

  /** Ends the connection for good. */
  disconnect(code: number = GATEWAY_CLIENT_CLOSE_CODES.normal, reason = "client disconnected"): void {
    // Raising the number first voids a `connect` that is still in flight, and the flag makes later
    // ones throw.
    this.#generation += 1;
    this.#isClosedByClient = true;
    this.#timers.clearAll();
    this.#isReady = false;
    this.#rejectWaiters(new GatewayHandshakeCancelledError("disconnect"));
    this.#releaseSocket(code, reason);
    // Listeners still hear of this state because they are removed only afterwards. They get no
    // `close` event, since the socket was detached before it was closed.
    this.#setConnectionState("offline");
    this.removeAllListeners();
  }

  /**
   * Resolves at once while the connection is ready, otherwise with the next accepted `hello_ack`.
   * It rejects when the handshake times out, the socket closes first or the client disconnects.
   */
  waitUntilReady(): Promise<void> {
    if (this.#isReady) return Promise.resolve();
    return new Promise((resolve, reject) => this.#readyWaiters.push({ resolve, reject }));
  }

  subscribe(topic: string, id: string, token?: string, beforeSend?: () => void): void {
    this.#topics.set(topic, token);
    this.#commands.send({ type: "subscribe", topic, id, ...(token && { auth_token: token }) }, beforeSend);
  }

  unsubscribe(topic: string, id: string): void {
    // The topic and its cursor go before the command is sent, since a cursor left behind would be
    // resumed on the next connection.
    this.#topics.delete(topic);
    this.#cursors.forget(topic);
    this.#commands.forgetTopic(topic);
    gatewayLog("debug", "unsubscribe ->");
    this.#commands.send({ type: "unsubscribe", topic, id });
  }

  #adoptSocket(socket: GatewaySocket, token: string): void {
    this.#socket = socket;
    this.#commands.attach(socket);
    // The handshake has two limits in turn under one timer name: this one covers the opening of
    // the transport, and the `open` handler then sets the one for the wait until `hello_ack`.
    this.#startHandshakeTimer("socketOpenTimeoutMs");
    this.#detachSocket = listenToSocket(socket, {
      open: () => {
        this.#startHandshakeTimer("helloTimeoutMs");
        // In a browser the socket cannot carry the credential itself.
        if (!this.#options.socketTransport) {
          socket.send(JSON.stringify({ type: "authenticate", token } satisfies GatewayCommand));
        }
        gatewayLog("debug", "socket transport open; awaiting hello_ack");
      },
      message: ({ data }) => this.#receive(data),
      error: (error) => {
        gatewayLog("warn", "socket error", describeGatewayError(error));
        this.emit("error", error);
      },
      close: ({ code, reason }) => this.#handleClose({ code, reason }),
    });
  }

  /** Lets go of the socket without waiting for its last word, which a dead one never says. */
  #releaseSocket(code: number, reason: string): void {
    const socket = this.#socket;
    // Listeners come off first, so closing the socket below cannot lead back into `#handleClose`.
    // Resetting the field makes a second release harmless.
    this.#detachSocket();
    this.#detachSocket = () => {};
    this.#socket = undefined;
    this.#commands.attach(undefined);
    this.#timers.clear("heartbeat");
    this.#timers.clear("pong");
    if (socket) closeQuietly(socket, code, reason);
  }

  #abandonSocket(details: GatewayCloseDetails): void {
    // Without a socket the loss has been dealt with already, and a second report would schedule
    // another reconnect.
    if (this.#socket) this.#handleClose(details);
  }

  #handleClose(details: GatewayCloseDetails): void {
    gatewayLog("info", "socket close", { code: details.code, closedByClient: this.#isClosedByClient });
    // Read before it is cleared: only a socket that is lost during its handshake has waiters to
    // reject.
    const wasReady = this.#isReady;
    this.#isReady = false;
    this.#timers.clear("handshake");
    this.#timers.clear("stability");
    this.#releaseSocket(details.code, details.reason);
    if (!wasReady) this.#rejectWaiters(new GatewayHandshakeClosedError(details));
    this.emit("close", details);
    // Read after `close` has been emitted, so a listener that calls `disconnect` also prevents the
    // reconnect.
    if (!this.#isClosedByClient) {
      // A recent complaint makes the close count as rate limited whatever its code. Were the limit
      // 10000 ms, a complaint 4000 ms old would count and one 12000 ms old would not; with none,
      // the age is infinite. It is used up here, so it lengthens one delay only through this
      // check.
      const complainedLately = performance.now() - this.#rateLimitedAt < this.#limit("rateLimitStabilityMs");
      this.#rateLimitedAt = Number.NEGATIVE_INFINITY;
      this.#scheduleReconnect(details, details.code === GATEWAY_CLOSE_CODES.rateLimited || complainedLately);
    }
  }

  #startHandshakeTimer(limit: "socketOpenTimeoutMs" | "helloTimeoutMs"): void {
    this.#timers.set("handshake", this.#limit(limit), () => {
      // Waiters are rejected first so that they learn of the timeout; `#handleClose` then finds
      // the list empty and its own error reaches nobody.
      this.#rejectWaiters(new GatewayHandshakeTimeoutError("The gateway did not answer in time"));
      this.#abandonSocket({ code: GATEWAY_CLIENT_CLOSE_CODES.handshakeFailed, reason: "gateway handshake timed out" });
    });
  }

  #scheduleReconnect(event: GatewayCloseDetails, rateLimited: boolean): void {
    const { delayMs, attempts } = this.#schedule.next(rateLimited);
    this.#setConnectionState("reconnecting");
    // A timer that is already running is left alone, so the time counts from the start of the
    // outage and not from the latest retry.
    if (!this.#timers.isSet("offline")) {
      this.#timers.set("offline", OFFLINE_AFTER_MS, () => {
        if (!this.#isReady) this.#setConnectionState("offline");
      });
    }
    this.#timers.set("reconnect", delayMs, async () => {
      // Foretells the number that `connect` will take. From 4 it takes 5; if the attempt fails and
      // the number is still 5, this chain goes on, while a `disconnect` in between has made it 6
      // and ends it.
      const generation = this.#generation + 1;
      try {
        await this.connect();
      } catch (error) {
        gatewayLog("warn", "reconnect attempt failed", describeGatewayError(error));
        // `connect` resolves once a socket is adopted, so this covers failures before that point.
        // Later losses are rescheduled by `#handleClose`.
        if (!this.#isClosedByClient && generation === this.#generation) this.#scheduleReconnect(event, false);
      }
    });
    this.emit("reconnecting", { delay: delayMs, attempts, event });
  }

  #receive(data: unknown): void {
    if (typeof data !== "string") {
      const isBinary = typeof data === "object" && data !== null;
      this.#warn(isBinary ? "gateway JSON binary message ignored" : "gateway message event missing text data");
      return;
    }
    try {
      // The catch covers more than parsing: handlers run synchronously, so an error thrown by a
      // listener of `event` or `ack` is emitted as `error` and the connection stays up.
      this.#handleMessage(JSON.parse(data) as GatewayFrame);
    } catch (error) {
      this.emit("error", error);
    }
  }

  #handleMessage(frame: GatewayFrame): void {
    switch (frame.type) {
      case "hello_ack":
        gatewayLog("debug", "frame hello_ack");
        this.#markProtocolReady();
        this.emit("hello", frame);
        break;
      case "event":
        this.#handleEvent(frame);
        break;
      case "ack":
        gatewayLog("debug", "frame ack", { hasId: Boolean(frame.id), hasTopic: Boolean(frame.topic) });
        this.emit("ack", frame);
        break;
      case "error":
        this.#handleError(frame);
        break;
      case "pong":
        this.#timers.clear("pong");
        break;
      case "resume_gap":
        this.#handleResumeGap(frame);
        break;
      default:
        gatewayLog("warn", "frame unknown");
        this.#warn("unknown message");
    }
  }

  #handleError(frame: GatewayAdapterEvents["gateway-error"]): void {
    const tenantRateLimited = frame.error?.code === GATEWAY_ERROR_CODES.tenantRateLimit;
    gatewayLog("warn", "frame error", { tenantRateLimited });
    // Should the gateway close the connection now, the next one waits longer.
    if (tenantRateLimited) this.#rateLimitedAt = performance.now();
    this.emit("gateway-error", frame);
  }

  #handleEvent(event: GatewayEvent): void {
    // The last events of a topic that nobody asks for any more would leave a trace that is resumed for ever.
    const isFollowed = this.#topics.has(event.topic);
    // A gap is announced before the event that revealed it, so listeners can reload before they
    // apply the event.
    const gap = isFollowed && this.#cursors.followStream(event);
    if (gap) {
      gatewayLog("warn", "event stream instance changed");
      this.#announceGap(gap);
    }
    // Events of topics that are not in `#topics` skip the cursors altogether and are emitted
    // unfiltered.
    if (isFollowed && !this.#cursors.accept(event)) {
      gatewayLog("debug", "frame event ignored as duplicate or stale");
      return;
    }
    // No `state-change` goes out for a new event time; it shows in the snapshot and in the next
    // change of state.
    this.#state = { ...this.#state, lastEventAt: Date.now() };
    gatewayLog("debug", "frame event", { sequenced: typeof event.seq === "number" });
    this.emit("event", event);
  }

  #handleResumeGap(frame: GatewayResumeGap): void {
    gatewayLog("warn", "frame resume_gap", { hasTopic: Boolean(frame.topic) });
    if (frame.topic && !this.#topics.has(frame.topic)) return;
    this.#announceGap(this.#cursors.skipGap(frame));
  }

  #announceGap(gap: GatewayGap): void {
    this.emit("resume-gap", gap);
    if (gap.topic) runResyncsForTopics([gap.topic], { reason: "resume-gap", topics: [gap] });
  }

  #markProtocolReady(): void {
    // A repeated `hello_ack` stops here, so waiters, resyncs and resumes are handled once per
    // connection.
    if (this.#isReady || this.#socket?.readyState !== SOCKET_OPEN) return;
    const isReconnect = this.#wasReady;
    this.#isReady = true;
    this.#wasReady = true;
    this.#timers.clear("handshake");
    this.#timers.clear("offline");
    this.#schedule.succeeded();
    // The memory of a rate limit is dropped only after the connection has lasted. `#handleClose`
    // clears this timer, so a connection that is lost early keeps the memory for its next delay.
    if (this.#schedule.isRateLimited) {
      this.#timers.set("stability", this.#limit("rateLimitStabilityMs"), () => this.#schedule.forgetRateLimit());
    }
    this.#setConnectionState("open");
    for (const { resolve } of this.#readyWaiters.splice(0)) resolve();
    this.emit("open", undefined);
    this.#scheduleHeartbeat();

    const { watermarks } = this.#cursors;
    const topics = Object.keys(watermarks);
    gatewayLog("info", "protocol ready", { reconnect: isReconnect, topicsResumed: topics.length });
    if (isReconnect) {
      this.emit("reconnected", { watermarks });
      runAllResyncs({ reason: "reconnected", watermarks });
    }
    if (topics.length > 0) this.#resumeTopics(topics);
  }

  async #resumeTopics(topics: string[]): Promise<void> {
    const generation = this.#generation;
    let fresh: Record<string, string | null> = {};
    if (this.#options.getResumeAuthTokens) {
      try {
        fresh = (await this.#options.getResumeAuthTokens(topics)) ?? {};
      } catch (error) {
        gatewayLog("warn", "resume auth token refresh failed", describeGatewayError(error));
        this.#warn("resume auth token refresh failed");
        // Null overrides the stored token in the merge below: `{ a: "old" }` merged with `{ a:
        // null }` leaves no token for `a`, so one that could not be refreshed is not sent again.
        fresh = Object.fromEntries(topics.map((topic) => [topic, null]));
      }
    }
    // The tokens may arrive after the connection is gone. Both checks are needed, because a loss
    // clears `#isReady` at once while the generation rises only with the next `connect`. The next
    // handshake starts its own resume.
    if (generation !== this.#generation || !this.#isReady) return;
    const tokens = Object.fromEntries(
      Object.entries({ ...Object.fromEntries(this.#topics), ...fresh }).flatMap(([topic, token]) =>
        token?.trim() ? [[topic, token.trim()]] : [],
      ),
    );
    const isDesktop = this.#options.socketTransport !== undefined;
    for (const command of buildResumeCommands(topics, this.#cursors, tokens, isDesktop)) this.#commands.send(command);
  }

  /**
   * Each round sets the next one before it pings. With an interval of 20000 ms and a timeout of
   * 10000 ms, a ping sent at 20 s and still unanswered at 30 s drops the socket, before the next
   * ping is due at 40 s.
   */
  #scheduleHeartbeat(): void {
    this.#timers.set("heartbeat", this.#limit("heartbeatIntervalMs"), () => {
      this.#scheduleHeartbeat();
      const id = `ping-${Date.now()}-${Math.random().toString(36).slice(2, 8)}`;
      // The gateway's time to answer begins when the ping leaves, not while it waits its turn.
      this.#commands.send({ type: "ping", id }, () => {
        this.#timers.set("pong", this.#limit("heartbeatTimeoutMs"), () => {
          this.#setConnectionState("stale");
          this.#abandonSocket({ code: GATEWAY_CLIENT_CLOSE_CODES.connectionLost, reason: "heartbeat timeout" });
        });
      });
    });
  }

  #rejectWaiters(error: Error): void {
    // `splice(0)` empties the list before the first call, so a waiter is settled once and those
    // added meanwhile wait for the next outcome.
    for (const { reject } of this.#readyWaiters.splice(0)) reject(error);
  }

  #setConnectionState(connectionState: GatewayConnectionState): void {
    // Repeated settings of the same state are swallowed, so listeners hear real changes only.
    if (connectionState === this.#state.connectionState) return;
    this.#state = { ...this.#state, connectionState };
    this.emit("state-change", this.#state);
  }

  #limit(name: Parameters<typeof configuredTimeout>[1]): number {
    return configuredTimeout(this.#options, name);
  }

  #warn(message: string): void {
    this.emit("warn", { message });
  }
}

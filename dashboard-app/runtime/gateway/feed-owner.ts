/*
 * Holds a lease on the shared gateway connection and a retrying subscription for each followed
 * topic, and passes what they report to the handlers in `FeedOwnerEvents`. `follow` may come
 * before or after the lease: topics wait in the map until `#connect` has it and starts them
 * through `#ensure`. A topic's state is derived from the connection's flags and its own, and is
 * reported only when it differs from the last one reported. Once the signal has fired, no
 * subscription starts and no state is reported.
 */
import { type GatewayEvent, parseOrderTopic } from "#sdk/gateway";
import { acquireGatewayAdapterLease } from "./gateway-connections";
import { isGatewayRateLimitError } from "./gateway-errors";
import { describeGatewayError, gatewayLog } from "./gateway-log";
import type { GatewayOptions } from "./gateway-options";
import { subscribeGatewayWithRetry, subscribeTopicWithRetry } from "./subscribe";
import type { TopicState } from "./tab-coordination";

type FeedOwnerEvents = {
  onEvent(event: GatewayEvent): void;
  onState(topic: string, state: TopicState): void;
  /** Data of the topic has changed, or may have while nobody listened. */
  onRefresh(topic: string): void;
  onAttemptFailed(error: unknown, attempt: number): void;
};

/**
 * `stop` is set once the subscription has begun, which keeps `#ensure` from beginning a second
 * one. `state` is the last one reported, so while it is undefined the first report goes through.
 */
type FollowedTopic = { stop?: () => void; isAcknowledged: boolean; hasFailed: boolean; state?: TopicState };

/** Follows the topics of all tabs over one connection, until the signal fires. */
export class FeedOwner {
  readonly #options: GatewayOptions;
  readonly #signal: AbortSignal;
  readonly #events: FeedOwnerEvents;
  readonly #topics = new Map<string, FollowedTopic>();
  #hasLease = false;
  #isOpen = false;
  #hasFailed = false;
  #isOutageKnown = false;

  constructor(options: GatewayOptions, signal: AbortSignal, events: FeedOwnerEvents) {
    this.#options = options;
    this.#signal = signal;
    this.#events = events;
  }

  async run(): Promise<void> {
    const release = await subscribeGatewayWithRetry((signal) => this.#connect(signal), {
      ...this.#options.establishRetry,
      signal: this.#signal,
      onAttemptFailed: (error, attempt) => {
        this.#hasFailed = true;
        this.#reportStates();
        if (attempt === 0) {
          const tenantRateLimited = isGatewayRateLimitError(error);
          const fields = { ...describeGatewayError(error), attempt, tenantRateLimited };
          gatewayLog("warn", "invalidation feed connect failed", fields);
        }
        this.#noteOutage();
        this.#events.onAttemptFailed(error, attempt);
      },
    });
    if (!release) return;
    // A listener added to a signal that has already fired is never called, so in that case the
    // lease is given back at once.
    if (this.#signal.aborted) release();
    else this.#signal.addEventListener("abort", release, { once: true });
  }

  /** Follows these topics and no others. */
  follow(wanted: ReadonlySet<string>): void {
    for (const [topic, { stop }] of [...this.#topics]) {
      if (wanted.has(topic)) continue;
      stop?.();
      this.#topics.delete(topic);
    }
    for (const topic of wanted) {
      if (!this.#topics.has(topic)) this.#topics.set(topic, { isAcknowledged: false, hasFailed: false });
      this.#ensure(topic);
    }
    this.#reportStates();
  }

  /**
   * While the connection is leased and open, the topic's own flags decide. Otherwise a first
   * attempt that is still under way reads as connecting, and a failed attempt or a leased
   * connection that was lost reads as offline.
   */
  stateOf(topic: string): TopicState {
    const followed = this.#topics.get(topic);
    if (this.#hasLease && this.#isOpen) {
      if (followed?.isAcknowledged) return "live";
      return followed?.hasFailed ? "offline" : "connecting";
    }
    return this.#hasFailed || this.#hasLease ? "offline" : "connecting";
  }

  async #connect(signal: AbortSignal): Promise<() => void> {
    const { adapter, release } = await acquireGatewayAdapterLease(this.#options, signal);
    const stopStates = adapter.on("state-change", ({ connectionState }) => {
      this.#isOpen = connectionState === "open";
      if (!this.#isOpen) {
        // An acknowledgement holds for one connection only. Without this reset, topics would read
        // as live as soon as the socket reopens, before the gateway has confirmed them again.
        for (const followed of this.#topics.values()) followed.isAcknowledged = false;
        this.#noteOutage();
      }
      this.#reportStates();
    });
    const stopGaps = adapter.on("resume-gap", ({ topic }) => {
      if (topic && this.#topics.has(topic)) this.#events.onRefresh(topic);
    });
    this.#hasLease = true;
    // The connection may be open already when the lease arrives, and then no state change would
    // tell of it. Topics that were followed earlier have been held back by `#hasLease` and start
    // now.
    this.#isOpen = adapter.getStateSnapshot().connectionState === "open";
    for (const topic of this.#topics.keys()) this.#ensure(topic);
    this.#reportStates();
    return () => {
      stopStates();
      stopGaps();
      release();
    };
  }

  #ensure(topic: string): void {
    const followed = this.#topics.get(topic);
    if (!followed || followed.stop || !this.#hasLease || this.#signal.aborted) return;
    const { getOrderStreamToken } = this.#options;
    const order = parseOrderTopic(topic);
    const note = (isAcknowledged: boolean, hasFailed: boolean) => {
      followed.isAcknowledged = isAcknowledged;
      // A failure sticks until the next acknowledgement: after `note(false, true)`, a later
      // `note(false, false)` leaves `hasFailed` true, so the topic stays offline through its
      // retries instead of flickering to connecting.
      followed.hasFailed = !isAcknowledged && (hasFailed || followed.hasFailed);
      this.#reportState(topic);
    };
    followed.stop = subscribeTopicWithRetry(
      this.#options,
      topic,
      (event) => {
        this.#events.onEvent(event);
        this.#events.onRefresh(topic);
      },
      {
        signal: this.#signal,
        getSubscriptionToken:
          order && getOrderStreamToken && (() => getOrderStreamToken(order.organizationId, order.orderId)),
        onStatusChange: ({ state }) => {
          if (state === "subscribed") {
            // Only a confirmed subscription arms `#noteOutage` again, so a row of failed
            // reconnects asks the caches to reload once.
            this.#isOutageKnown = false;
            // Whatever happened before the gateway began to tell us.
            this.#events.onRefresh(topic);
          }
          note(state === "subscribed", state === "failed");
        },
        retry: { onAttemptFailed: () => note(false, true) },
      },
    );
  }

  /** Once for each loss of the connection: caches reload, since events may be missed from now on. */
  #noteOutage(): void {
    if (this.#isOutageKnown) return;
    this.#isOutageKnown = true;
    for (const topic of this.#topics.keys()) this.#events.onRefresh(topic);
  }

  #reportStates(): void {
    for (const topic of this.#topics.keys()) this.#reportState(topic);
  }

  #reportState(topic: string): void {
    const followed = this.#topics.get(topic);
    const state = this.stateOf(topic);
    if (!followed || followed.state === state || this.#signal.aborted) return;
    // Stored before the call, so a handler that leads back here finds the state already reported.
    followed.state = state;
    this.#events.onState(topic, state);
  }
}

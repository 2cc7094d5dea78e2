/*
 * Keeps one record per topic and shares it among all listeners of that topic on one connection. A
 * request goes from subscribe through #attempt to the adapter; the answer comes back as an adapter
 * event, is matched by command id in #pending, and ends in #acknowledge or #fail. Requests are
 * sent only after the gateway's hello, and each new hello asks for the held topics again. #fail
 * plans the next attempt, or opens the circuit when retries are used up or the refusal is final.
 * Callers wait as waiters on the record, which #byTopic holds until the last listener leaves, the
 * topic is given up or dispose runs.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import type { GatewayEvent } from "#sdk/gateway";
import type { GatewayAdapter } from "./gateway-adapter";
import { GatewaySubscriptionError, isFinalGatewayRefusal, TOKEN_UNAUTHORIZED } from "./gateway-errors";
import { describeGatewayError, gatewayLog } from "./gateway-log";
import { configuredTimeout, type GatewayOptions } from "./gateway-options";
import { computeGatewayRetryDelayMs } from "./reconnect-delay";

type SubscriptionFailure = { source: "client" | "gateway"; code: string; message: string };

export type GatewaySubscriptionStatus = {
  topic: string;
  /** The topic had been followed before: it is asked for again. */
  reconnect: boolean;
} & (
  | { state: "pending" | "subscribed" }
  /** `retryable`: the next attempt comes by itself. */
  | { state: "failed"; retryable: boolean; error: SubscriptionFailure }
);

export type TopicListener = (event: GatewayEvent) => void;
export type StatusListener = (status: GatewaySubscriptionStatus) => void;
/**
 * Called anew for each attempt, so a token that has expired meanwhile is not sent again.
 */
export type SubscriptionTokenSource = () => Promise<string | undefined>;

/**
 * One caller that waits for a grant. Retryable failures leave it waiting; it is rejected when the
 * topic is given up, dropped or aborted.
 */
type Waiter = { resolve(): void; reject(error: Error): void };

type Subscription = {
  readonly topic: string;
  readonly listeners: Set<TopicListener>;
  readonly statusListeners: Set<StatusListener>;
  readonly waiters: Set<Waiter>;
  /**
   * Comes from the first listener that brings one; sources of later listeners are not used while
   * this record lives.
   */
  getToken?: SubscriptionTokenSource;
  /** Counts attempts; late answers to older ones are ignored. */
  attempt: number;
  /**
   * Set by the first grant and never taken back. It decides whether a topic that ran out of
   * retries is kept for the next connection or dropped.
   */
  hasBeenFollowed: boolean;
  isAcknowledged: boolean;
  /**
   * Failures in a row since the last grant, reconnection or explicit new try. It sets the length
   * of the next pause.
   */
  retries: number;
  /** Trying again has no use before the next connection. */
  isCircuitOpen: boolean;
  /**
   * The key of this record in #pending while an answer is awaited.
   */
  commandId?: string;
  /**
   * One slot for both the acknowledgement timeout and the pause before a retry, so #settle can end
   * either.
   */
  timer?: ReturnType<typeof setTimeout>;
  /**
   * Replayed to listeners that join later, who would otherwise not learn where the topic stands.
   */
  lastStatus?: GatewaySubscriptionStatus;
};

/** Whether the gateway will not grant a topic however often it is asked. */
export function isGatewaySubscriptionRefused(status: GatewaySubscriptionStatus): boolean {
  return status.state === "failed" && !status.retryable && isFinalGatewayRefusal(status.error);
}

const abortError = (topic: string) => new DOMException(`Gateway subscription of ${topic} was cancelled`, "AbortError");

/** Follows each topic once on a connection, however many listeners it has, and asks for all again after every loss. */
export class TopicSubscriptions {
  readonly #adapter: GatewayAdapter;
  readonly #options: GatewayOptions;
  readonly #byTopic = new Map<string, Subscription>();
  readonly #pending = new Map<string, Subscription>();
  /**
   * True from hello until the connection leaves "open". While it is false #attempt does nothing,
   * and topics simply wait in #byTopic for the next hello.
   */
  #isGreeted = false;
  #commands = 0;

  constructor(adapter: GatewayAdapter, options: GatewayOptions) {
    this.#adapter = adapter;
    this.#options = options;
    adapter.on("state-change", ({ connectionState }) => {
      if (connectionState !== "open") this.#isGreeted = false;
    });
    // Gives topics that ran out of retries on the old connection a full set of attempts. #attempt
    // skips a topic whose circuit is still open, on hello too.
    adapter.on("reconnected", () => {
      for (const subscription of this.#byTopic.values()) {
        subscription.isCircuitOpen = false;
        subscription.retries = 0;
      }
    });
    adapter.on("hello", () => {
      this.#isGreeted = true;
      gatewayLog("debug", "hello — re-subscribing topics", { topics: this.#byTopic.size });
      for (const subscription of [...this.#byTopic.values()]) this.#attempt(subscription);
    });
    adapter.on("ack", ({ id, topic }) => {
      const subscription = this.#pending.get(id);
      if (!subscription) return;
      // A mismatched answer is only logged. The command stays pending, and the acknowledgement
      // timeout then treats it as failed.
      if (subscription.topic === topic) {
        this.#acknowledge(subscription);
        return;
      }
      const fields = { id, expectedTopic: subscription.topic, receivedTopic: topic };
      gatewayLog("warn", "subscribe acknowledgement topic mismatch", fields);
    });
    adapter.on("gateway-error", ({ id, error }) => {
      // Errors without an id, or with the id of a command already settled, belong to no current
      // attempt and are passed over.
      const subscription = id === undefined ? undefined : this.#pending.get(id);
      if (!subscription) return;
      const { code = "internal_error", message = "Gateway subscription failed" } = error ?? {};
      this.#fail(subscription, { source: "gateway", code, message });
    });
    adapter.on("event", (event) => {
      // Goes over a copy because a listener may detach itself or others while it runs. Each call
      // has its own try, so one that throws does not keep the event from the rest.
      for (const listener of [...(this.#byTopic.get(event.topic)?.listeners ?? [])]) {
        try {
          listener(event);
        } catch (error) {
          gatewayLog("warn", "event listener failed", describeGatewayError(error));
        }
      }
    });
  }

  /** Resolves with the function that detaches the listener, once the gateway has granted the topic. */
  async subscribe(
    topic: string,
    listener: TopicListener,
    options: { getToken?: SubscriptionTokenSource; onStatusChange?: StatusListener; signal?: AbortSignal } = {},
  ): Promise<() => void> {
    const { getToken, onStatusChange, signal } = options;
    const existing = this.#byTopic.get(topic);
    const subscription = existing ?? createSubscription(topic);
    subscription.getToken ??= getToken;
    this.#byTopic.set(topic, subscription);
    // The same function may listen twice.
    const ownListener: TopicListener = (event) => listener(event);
    // Wrapped for the same reason as the event listener: a Set would merge equal functions, and
    // the first detach would then silence both callers.
    const ownStatusListener: StatusListener = (status) => onStatusChange?.(status);
    subscription.listeners.add(ownListener);
    subscription.statusListeners.add(ownStatusListener);

    let isAttached = true;
    const detach = () => {
      // Makes a second call harmless. Without it a late repeat could act on the record after
      // others have changed it.
      if (!isAttached) return;
      isAttached = false;
      subscription.listeners.delete(ownListener);
      subscription.statusListeners.delete(ownStatusListener);
      // The last listener to leave ends the topic on the gateway. Waiters can remain even then,
      // from a call to retry, and are rejected with the AbortError.
      if (subscription.listeners.size === 0) this.#drop(subscription, abortError(topic));
    };

    // A new listener is reason enough to try a topic again that had been given up. On a greeted
    // connection #attempt reports "pending" to everybody at once, so the old failure is not
    // replayed here.
    if (existing?.isCircuitOpen) {
      existing.isCircuitOpen = false;
      existing.retries = 0;
      this.#attempt(existing);
    } else if (existing?.lastStatus) {
      ownStatusListener(existing.lastStatus);
    }
    // Runs after the listeners are in place, because #attempt reports "pending" before its first
    // await. Before the hello it returns without effect, and the hello starts the topic.
    if (!existing) this.#attempt(subscription);
    try {
      await this.#acknowledged(subscription, signal);
    } catch (error) {
      // Takes off only this caller's listeners. If #fail has already dropped the topic, #drop sees
      // that the record is no longer held and sends nothing more.
      detach();
      throw error;
    }
    gatewayLog("debug", "listener attached", { topic, listeners: subscription.listeners.size });
    return detach;
  }

  /** Tries a topic again at once that had been given up. */
  async retry(topic: string): Promise<"not-found" | "subscribed"> {
    const subscription = this.#byTopic.get(topic);
    if (!subscription) return "not-found";
    subscription.isCircuitOpen = false;
    subscription.retries = 0;
    // #attempt clears this flag only once the gateway has greeted us. Without clearing it here, a
    // retry before that would resolve on the earlier grant.
    subscription.isAcknowledged = false;
    this.#attempt(subscription);
    await this.#acknowledged(subscription);
    return "subscribed";
  }

  /** Current tokens of those topics that have tokens of their own. */
  async readResumeTokens(topics: readonly string[]): Promise<Record<string, string | null>> {
    const sources = topics.flatMap((topic) => {
      const getToken = this.#byTopic.get(topic)?.getToken;
      return getToken ? [{ topic, getToken }] : [];
    });
    // Topics without a token source are left out, while a source that yields nothing gives null.
    // One source that fails rejects the whole call.
    return Object.fromEntries(
      await Promise.all(sources.map(async ({ topic, getToken }) => [topic, (await getToken()) ?? null] as const)),
    );
  }

  /** The connection is over: everybody who still waits hears of it. */
  dispose(): void {
    for (const subscription of [...this.#byTopic.values()]) {
      // Removed first, so that attempts still under way and later detach calls find the record no
      // longer held. No unsubscribe is sent to a connection that is over.
      this.#byTopic.delete(subscription.topic);
      this.#settle(subscription);
      this.#rejectWaiters(subscription, superseded(subscription.topic));
    }
  }

  #acknowledged(subscription: Subscription, signal?: AbortSignal): Promise<void> {
    // Checked before the grant: a caller that has already cancelled is rejected even when the
    // topic is being followed.
    if (signal?.aborted) return Promise.reject(abortError(subscription.topic));
    if (subscription.isAcknowledged) return Promise.resolve();
    return new Promise((resolve, reject) => {
      // Removes both the waiter and the abort listener, so whichever outcome comes first leaves
      // nothing behind on a signal that may live much longer.
      const end = () => {
        subscription.waiters.delete(waiter);
        signal?.removeEventListener("abort", onAbort);
      };
      const waiter: Waiter = {
        resolve() {
          end();
          resolve();
        },
        reject(error) {
          end();
          reject(error);
        },
      };
      const onAbort = () => waiter.reject(abortError(subscription.topic));
      subscription.waiters.add(waiter);
      signal?.addEventListener("abort", onAbort);
    });
  }

  async #attempt(subscription: Subscription): Promise<void> {
    const { topic, getToken } = subscription;
    if (!this.#isGreeted || subscription.isCircuitOpen || !this.#holds(subscription)) return;
    // Clears a planned retry or an open command, so that a hello arriving during a pause does not
    // lead to two attempts.
    this.#settle(subscription);
    const attempt = ++subscription.attempt;
    // An attempt goes stale when a newer one has started, the connection was lost or the topic was
    // dropped. It is asked again after each wait, since any of these can happen meanwhile.
    const isCurrent = () => attempt === subscription.attempt && this.#isGreeted && this.#holds(subscription);
    subscription.isAcknowledged = false;
    this.#report(subscription, { state: "pending" });

    let token: string | undefined;
    if (getToken) {
      try {
        token = await getToken();
      } catch (error) {
        if (isCurrent()) this.#fail(subscription, describeTokenFailure(error));
        return;
      }
      if (!isCurrent()) return;
      // The request is sent all the same; whether the topic needs a token is for the gateway to
      // say.
      if (!token) gatewayLog("warn", "subscribe topic without auth token");
    }
    const id = `subscribe-${++this.#commands}`;
    subscription.commandId = id;
    // Registered before the command is handed over, so that an answer finds its record however
    // soon it comes.
    this.#pending.set(id, subscription);
    this.#adapter.subscribe(topic, id, token, () => {
      const failure = {
        source: "client",
        code: "subscription_ack_timeout",
        message: "Gateway subscription acknowledgement timed out",
      } as const;
      // Started from the adapter's callback rather than on handing over the command. After a lost
      // connection isCurrent is false and the timeout does nothing, as the next hello asks again.
      subscription.timer = setTimeout(
        () => isCurrent() && this.#fail(subscription, failure),
        configuredTimeout(this.#options, "subscriptionAckTimeoutMs"),
      );
    });
  }

  #acknowledge(subscription: Subscription): void {
    this.#settle(subscription);
    subscription.isAcknowledged = true;
    subscription.retries = 0;
    // Reported before hasBeenFollowed is set, so the first grant says reconnect: false and later
    // ones true. Status listeners also hear of it before the waiters resolve.
    this.#report(subscription, { state: "subscribed" });
    subscription.hasBeenFollowed = true;
    for (const { resolve } of [...subscription.waiters]) resolve();
  }

  #fail(subscription: Subscription, error: SubscriptionFailure): void {
    const { topic, retries } = subscription;
    this.#settle(subscription);
    subscription.isAcknowledged = false;
    const isFinal = isFinalGatewayRefusal(error);
    // The pause uses the count from before this failure. With a limit of 3, failures at 0, 1 and 2
    // retries wait up to 1, 2 and 4 times the base delay, at least half of that, within the
    // maximum; a fourth in a row opens the circuit.
    if (!isFinal && retries < configuredTimeout(this.#options, "subscriptionRetryMaxAttempts")) {
      subscription.retries += 1;
      const delayMs = computeGatewayRetryDelayMs(retries, {
        baseDelayMs: configuredTimeout(this.#options, "subscriptionRetryBaseDelayMs"),
        maxDelayMs: configuredTimeout(this.#options, "subscriptionRetryMaxDelayMs"),
      });
      // Set before the report, so that a status listener that detaches in answer to it also clears
      // this timer through #drop.
      subscription.timer = setTimeout(() => this.#attempt(subscription), delayMs);
      this.#report(subscription, { state: "failed", retryable: true, error });
      return;
    }

    subscription.isCircuitOpen = true;
    this.#report(subscription, { state: "failed", retryable: false, error });
    const failure = new GatewaySubscriptionError(topic, error.source, error.code, error.message);
    // A topic that worked before is tried again with the next connection.
    if (isFinal || !subscription.hasBeenFollowed) this.#drop(subscription, failure);
    else this.#rejectWaiters(subscription, failure);
  }

  #drop(subscription: Subscription, reason: Error): void {
    if (!this.#holds(subscription)) return;
    this.#settle(subscription);
    this.#byTopic.delete(subscription.topic);
    // An attempt count of 0 means that the topic never got past waiting for the hello, so the
    // gateway has nothing to end.
    if (subscription.attempt > 0) this.#adapter.unsubscribe(subscription.topic, `unsubscribe-${++this.#commands}`);
    this.#rejectWaiters(subscription, reason);
  }

  #holds(subscription: Subscription): boolean {
    // Compares the record and not just the name: a topic may have been dropped and subscribed
    // anew, and work left from the old record must not touch the new one.
    return this.#byTopic.get(subscription.topic) === subscription;
  }

  /** Ends what an attempt still has under way. */
  #settle(subscription: Subscription): void {
    // Does not stop an attempt that is still waiting for its token; isCurrent takes care of that
    // one.
    clearTimeout(subscription.timer);
    if (subscription.commandId) this.#pending.delete(subscription.commandId);
    subscription.commandId = undefined;
  }

  #rejectWaiters(subscription: Subscription, error: Error): void {
    // Copied because each rejection removes its waiter from the set.
    for (const { reject } of [...subscription.waiters]) reject(error);
  }

  #report(
    subscription: Subscription,
    outcome: { state: "pending" | "subscribed" } | { state: "failed"; retryable: boolean; error: SubscriptionFailure },
  ): void {
    const status = { ...outcome, topic: subscription.topic, reconnect: subscription.hasBeenFollowed };
    // Stored before the listeners run, so a subscription made from within one of them sees the
    // current status.
    subscription.lastStatus = status;
    for (const listener of [...subscription.statusListeners]) listener(status);
  }
}

export const superseded = (topic: string) =>
  new GatewaySubscriptionError(topic, "client", "subscription_superseded", "Gateway subscription was superseded");

function describeTokenFailure(error: unknown): SubscriptionFailure {
  // Only these two codes count as the token being refused. Any other failure, such as a service
  // that cannot be reached, gets the "unavailable" code, and #fail decides by the code whether to
  // try again.
  const isRefusal = error instanceof ConnectError && [Code.Unauthenticated, Code.PermissionDenied].includes(error.code);
  return {
    source: "client",
    code: isRefusal ? TOKEN_UNAUTHORIZED : "subscription_token_unavailable",
    message: (error instanceof Error && error.message) || "Gateway subscription token unavailable",
  };
}

function createSubscription(topic: string): Subscription {
  return {
    topic,
    listeners: new Set(),
    statusListeners: new Set(),
    waiters: new Set(),
    attempt: 0,
    hasBeenFollowed: false,
    isAcknowledged: false,
    retries: 0,
    isCircuitOpen: false,
  };
}

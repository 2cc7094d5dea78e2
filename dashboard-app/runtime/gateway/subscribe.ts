/*
 * Lets callers follow gateway topics and connection events, and turns single requests into
 * subscriptions that outlive failures. The direct calls take a lease on the connection's adapter
 * and give it back when the listener ends or the request fails. subscribeTopic makes one request;
 * subscribeGatewayWithRetry repeats such a request with growing pauses until it is granted,
 * refused or aborted; watchGatewaySubscription runs that loop in rounds, each ended by a lost
 * topic, a changed session or the caller. Cancellation travels inwards through abort signals, and
 * cleanup goes back through the returned Detach functions.
 */
import { buildFleetToursDispatcherTopic, buildOrderTopic } from "#sdk/gateway";
import { whenAborted } from "../network/abort";
import { abortableSleep } from "../transports/stream-retry";
import type { GatewayAdapterEvents } from "./gateway-adapter";
import { acquireGatewayAdapterLease, gatewaySessionSignal } from "./gateway-connections";
import { GatewaySubscriptionError, isFinalGatewayRefusal } from "./gateway-errors";
import { describeGatewayError, gatewayLog } from "./gateway-log";
import type { GatewayOptions, GatewayRetryOptions } from "./gateway-options";
import { computeGatewayRetryDelayMs } from "./reconnect-delay";
import {
  type GatewaySubscriptionStatus,
  isGatewaySubscriptionRefused,
  type StatusListener,
  type SubscriptionTokenSource,
  type TopicListener,
} from "./topic-subscriptions";

type Detach = () => void;

export type SubscribeOptions = {
  signal?: AbortSignal;
  getSubscriptionToken?: SubscriptionTokenSource;
  onStatusChange?: StatusListener;
};

/** Follows a topic. Resolves once the gateway has granted it, with the function that ends it. */
export async function subscribeTopic(
  options: GatewayOptions,
  topic: string,
  listener: TopicListener,
  { signal, getSubscriptionToken, onStatusChange }: SubscribeOptions = {},
): Promise<Detach> {
  const name = topic.trim();
  if (!name) throw new Error("Gateway subscription topic is required");
  const { subscriptions, release } = await acquireGatewayAdapterLease(options, signal);
  try {
    // The signal covers the wait for the grant as well as the lease. When it fires during that
    // wait, subscribe takes the listener off itself and rejects, so that the catch below has only
    // the lease to give back.
    const request = { getToken: getSubscriptionToken, onStatusChange, signal };
    const detach = await subscriptions.subscribe(name, listener, request);
    return () => {
      detach();
      release();
    };
  } catch (error) {
    release();
    throw error;
  }
}

/** Asks again at once for a topic that had been given up. */
export async function retryTopicSubscription(
  options: GatewayOptions,
  topic: string,
): Promise<{ state: "not-found" | "subscribed"; topic: string }> {
  const { subscriptions, release } = await acquireGatewayAdapterLease(options);
  try {
    // Trimmed because subscribeTopic registers topics under their trimmed names; the result
    // carries the topic as the caller wrote it. The lease is held until the new attempt is granted
    // or has failed.
    return { state: await subscriptions.retry(topic.trim()), topic };
  } finally {
    release();
  }
}

export type RetryLoopOptions = GatewayRetryOptions & {
  signal?: AbortSignal;
  onAttemptFailed?(error: unknown, attempt: number): unknown;
  /** How long to wait after a failed attempt, counted from 0. */
  delay?(attempt: number): number;
};

/**
 * Errors of other kinds, an AbortError among them, do not count as a refusal, and the loop goes on
 * after them unless its signal has fired.
 */
const isRefused = (error: unknown) => error instanceof GatewaySubscriptionError && isFinalGatewayRefusal(error);

/** Tries until it succeeds. Ends with nothing when the signal fires or the gateway refuses for good. */
export async function subscribeGatewayWithRetry(
  subscribe: (signal: AbortSignal) => Promise<Detach>,
  options: RetryLoopOptions = {},
): Promise<Detach | undefined> {
  const { signal = new AbortController().signal, onAttemptFailed, delay } = options;
  for (let attempt = 0; !signal.aborted; attempt += 1) {
    try {
      const detach = await subscribe(signal);
      // The signal may fire just as the grant arrives. The caller gets nothing back in that case,
      // so the subscription has to be ended here or it would go on with no one able to stop it.
      if (!signal.aborted) return detach;
      detach();
      return undefined;
    } catch (error) {
      if (signal.aborted) return undefined;
      // The callback is awaited, so a slow one puts off the next attempt, and its own failure is
      // logged without ending the loop. It runs before the check for a refusal and therefore hears
      // of that error too.
      try {
        await onAttemptFailed?.(error, attempt);
      } catch (failure) {
        gatewayLog("warn", "retry onAttemptFailed callback failed", describeGatewayError(failure));
      }
      if (isRefused(error)) return undefined;
      // A delay function takes precedence over the computed pause. With the defaults, attempt 0
      // waits 500 to 1,000 ms; attempt 5 would reach 32,000 ms, is capped at 30,000 and so waits
      // 15 to 30 seconds. A rate limit error starts from 30 seconds instead.
      await abortableSleep(delay?.(attempt) ?? computeGatewayRetryDelayMs(attempt, options, error), signal);
    }
  }
  return undefined;
}

type SubscribeWithStatus = (signal: AbortSignal, onStatusChange: StatusListener) => Promise<Detach>;

/**
 * Keeps a subscription alive, through lost topics and changes of the session too. `onSubscribed` runs each time that the
 * gateway has granted it. Returns the function that ends it.
 */
export function watchGatewaySubscription(
  subscribe: SubscribeWithStatus,
  onSubscribed: () => void,
  options: RetryLoopOptions = {},
): Detach {
  const cancelled = new AbortController();
  const signal = options.signal ? AbortSignal.any([cancelled.signal, options.signal]) : cancelled.signal;

  async function follow(): Promise<void> {
    while (!signal.aborted) {
      // Each round gets its own signal, since an aborted one cannot be used again. The session
      // signal is likewise read anew, so that a change of session ends this round and the next one
      // follows the new session.
      const lost = new AbortController();
      const round = AbortSignal.any([signal, lost.signal, gatewaySessionSignal()]);
      let wasAnnounced = false;
      const onStatusChange = (status: GatewaySubscriptionStatus) => {
        // Reports can still arrive between the end of a round and its detach; they must not
        // announce a subscription that is about to be taken down.
        if (round.aborted) return;
        if (status.state === "subscribed") {
          wasAnnounced = true;
          onSubscribed();
        } else if (status.state === "failed" && !status.retryable && !isGatewaySubscriptionRefused(status)) {
          // The connection has given the topic up for now; we have not.
          lost.abort();
        }
      };
      // The round's signal comes after the spread options, which may hold the caller's narrower
      // one. Attempts are counted from 0 again in each round.
      const detach = await subscribeGatewayWithRetry((stop) => subscribe(stop, onStatusChange), {
        ...options,
        signal: round,
      });
      if (detach) {
        // TopicSubscriptions reports "subscribed" before its promise resolves, so the grant is
        // normally announced by now. This covers a subscribe function that never calls the status
        // listener, without announcing twice.
        if (!wasAnnounced) onSubscribed();
        await whenAborted(round);
        detach();
      } else if (!round.aborted) {
        // No subscription although the round still stands means a final refusal, and another round
        // would only repeat it.
        return;
      }
    }
  }
  // Not awaited: the caller gets the function that ends it at once, before any grant.
  follow();
  return () => cancelled.abort();
}

/** Follows a topic for as long as it takes; returns the function that ends it. */
export function subscribeTopicWithRetry(
  options: GatewayOptions,
  topic: string,
  listener: TopicListener,
  {
    signal,
    getSubscriptionToken,
    onStatusChange,
    retry,
  }: SubscribeOptions & { retry?: Omit<RetryLoopOptions, "signal"> } = {},
): Detach {
  // Settings of this call override establishRetry from the gateway options. The empty callback is
  // enough because grants reach the caller through onStatusChange.
  return watchGatewaySubscription(
    (round, report) =>
      subscribeTopic(options, topic, listener, {
        signal: round,
        getSubscriptionToken,
        onStatusChange(status) {
          report(status);
          onStatusChange?.(status);
        },
      }),
    () => {},
    { ...options.establishRetry, ...retry, signal },
  );
}

/** Follows one order, with the token that browsers need for it. */
export function subscribeOrder(
  options: GatewayOptions,
  organizationId: string,
  orderId: string,
  listener: TopicListener,
  { onStatusChange, signal }: Omit<SubscribeOptions, "getSubscriptionToken"> = {},
): Promise<Detach> {
  // Without a configured source the token getter stays undefined, and the topic is asked for
  // without a token.
  const { getOrderStreamToken } = options;
  return subscribeTopic(options, buildOrderTopic(organizationId, orderId), listener, {
    signal,
    onStatusChange,
    getSubscriptionToken: getOrderStreamToken && (() => getOrderStreamToken(organizationId, orderId)),
  });
}

/**
 * Sends no token and takes no signal; the promise rejects once the topic has been given up, and
 * starting over is left to the caller.
 */
export function subscribeFleetToursDispatcher(
  options: GatewayOptions,
  organizationId: string,
  listener: TopicListener,
): Promise<Detach> {
  return subscribeTopic(options, buildFleetToursDispatcherTopic(organizationId), listener);
}

/**
 * Keeps the lease for as long as the listener is attached, and removes the listener before giving
 * the lease back.
 */
async function listenToConnection<Name extends "reconnected" | "resume-gap">(
  options: GatewayOptions,
  name: Name,
  listener: (event: GatewayAdapterEvents[Name]) => void,
  signal?: AbortSignal,
): Promise<Detach> {
  const { adapter, release } = await acquireGatewayAdapterLease(options, signal);
  const stop = adapter.on(name, listener);
  return () => {
    stop();
    release();
  };
}

export function subscribeGatewayReconnect(
  options: GatewayOptions,
  listener: (event: GatewayAdapterEvents["reconnected"]) => void,
): Promise<Detach> {
  return listenToConnection(options, "reconnected", listener);
}

export function subscribeGatewayResumeGap(
  options: GatewayOptions,
  listener: (event: GatewayAdapterEvents["resume-gap"]) => void,
  { signal }: { signal?: AbortSignal } = {},
): Promise<Detach> {
  return listenToConnection(options, "resume-gap", listener, signal);
}

/*
 * Turns what a fleet's drivers report into one stream of batches. `watchFleetDriverStates` reads
 * the list for its topic, opens a `DriverStateFeed` on it and passes its batches on; without a
 * topic, or once the gateway is lost, it changes over to `legacyStream`. In the feed, gateway
 * callbacks and list reads put items into a single queue, and `batches` takes them out in order,
 * sleeping while it is empty. `open` comes before `batches`, and `close` detaches the listeners at
 * the end.
 */
import { fromJson, type JsonValue } from "@bufbuild/protobuf";
import {
  type GatewayOptions,
  type SubscribeOptions,
  subscribeGatewayResumeGap,
  subscribeTopic,
  type TopicListener,
} from "#app/runtime";
import { type DriverState, StreamDriverStatesResponseSchema } from "#sdk/gen/dispatch/v1/dispatch_pb";
import { type LiveDriverState, toLiveDriverState } from "../rules/live-driver-state";

/** `reset`: the reports are complete, and whoever is missing in them is offline. */
export type DriverStateBatch = { reset?: boolean; states: LiveDriverState[] };

export type DriverStateSnapshot = { states: LiveDriverState[]; subscriptionTopics: string[] };

type Detach = () => void;
export type DriverStateGateway = {
  subscribe(topic: string, listener: TopicListener, options: SubscribeOptions): Promise<Detach>;
  subscribeResumeGap(
    listener: (gap: { topic?: string }) => void,
    options: Pick<SubscribeOptions, "signal">,
  ): Promise<Detach>;
};

export const createFleetDriverStateGateway = (options: GatewayOptions): DriverStateGateway => ({
  subscribe: (topic, listener, request) => subscribeTopic(options, topic, listener, request),
  subscribeResumeGap: (listener, request) => subscribeGatewayResumeGap(options, listener, request),
});

export function normalizeFleetDriverStateFrame(
  frame: { reset: boolean; states: DriverState[] },
  organizationId: string,
): DriverStateBatch {
  return { reset: frame.reset, states: normalizeDriverStates(frame.states, organizationId) };
}

/**
 * A state that converts to null or undefined becomes an empty array, which `flatMap` drops from
 * the result.
 */
export const normalizeDriverStates = (states: readonly DriverState[], organizationId: string): LiveDriverState[] =>
  states.flatMap((state) => toLiveDriverState(state, { organizationId }) ?? []);

export type WatchFleetDriverStatesOptions = {
  organizationId: string;
  signal: AbortSignal;
  listSnapshot(): Promise<DriverStateSnapshot>;
  /** The way without the gateway. */
  legacyStream(): AsyncIterable<DriverStateBatch>;
  /**
   * A function is called only within `open`, so an error while building the gateway leads to the
   * fallback too.
   */
  gateway: DriverStateGateway | (() => DriverStateGateway);
  onGatewayUnavailable?(error: unknown): void;
};

/**
 * Errors and the loss of the gateway travel in the same queue as batches, so the consumer meets
 * them after whatever arrived earlier.
 */
type Item = { batch: DriverStateBatch } | { error: unknown } | "gateway-lost";

/** What a fleet's drivers report: through the gateway, and where that cannot serve the fleet, by the service's own stream. */
export async function* watchFleetDriverStates(
  options: WatchFleetDriverStatesOptions,
): AsyncGenerator<DriverStateBatch> {
  const { signal, legacyStream, onGatewayUnavailable } = options;
  // Only the topics of this read are used. Blank names are skipped and the first other one is
  // taken. A failure here goes straight to the caller, without the fallback.
  const topic = (await options.listSnapshot()).subscriptionTopics.map((name) => name.trim()).find(Boolean);
  if (topic) {
    const feed = new DriverStateFeed(options, topic);
    try {
      await feed.open();
      for await (const batch of feed.batches()) yield batch;
    } catch (error) {
      // Only a lost gateway leads to the fallback. A failed list read, or any error after an
      // abort, goes to the caller.
      if (signal.aborted || !(error instanceof GatewayUnavailable)) throw error;
      onGatewayUnavailable?.(error.cause);
    } finally {
      // Runs before the fallback starts, and also when the consumer leaves its loop early, since
      // that ends the generator through `finally`.
      feed.close();
    }
  }
  // An abort ends `batches` without an error and so leads here as well; the check keeps it from
  // starting the other stream.
  if (!signal.aborted) yield* legacyStream();
}

class GatewayUnavailable extends Error {}

/** One fleet's topic, turned into batches in the order of their arrival. */
class DriverStateFeed {
  readonly #options: WatchFleetDriverStatesOptions;
  readonly #topic: string;
  readonly #queue: Item[] = [];
  /**
   * Each undo step is added as soon as its listener is attached, so `close` can clean up even if
   * `open` fails halfway.
   */
  readonly #detach: Detach[] = [];
  /**
   * Ends the current wait in `batches`. Further calls have no effect, because a promise settles
   * only once.
   */
  #wake = () => {};

  constructor(options: WatchFleetDriverStatesOptions, topic: string) {
    this.#options = options;
    this.#topic = topic;
  }

  async open(): Promise<void> {
    const { gateway, signal } = this.#options;
    // Reads `#wake` at the time of the abort, because `batches` replaces it for each wait. Without
    // this listener an abort would leave the consumer asleep on an empty queue.
    const wake = () => this.#wake();
    signal.addEventListener("abort", wake);
    this.#detach.push(() => signal.removeEventListener("abort", wake));
    try {
      const source = typeof gateway === "function" ? gateway() : gateway;
      // A failure that can be retried is passed over, and the feed stays on its topic.
      const onStatusChange: SubscribeOptions["onStatusChange"] = (status) => {
        if (status.state === "failed" && !status.retryable) this.#push("gateway-lost");
      };
      this.#detach.push(await source.subscribe(this.#topic, (event) => this.#read(event), { signal, onStatusChange }));
      // Reports may be missing after a gap, so the whole list is read again.
      const onGap = ({ topic }: { topic?: string }) => {
        if (topic === this.#topic) this.#reload();
      };
      this.#detach.push(await source.subscribeResumeGap(onGap, { signal }));
    } catch (error) {
      throw new GatewayUnavailable("The gateway does not serve the fleet", { cause: error });
    }
    // The first list is older than the subscription.
    this.#reload();
  }

  async *batches(): AsyncGenerator<DriverStateBatch> {
    while (!this.#options.signal.aborted) {
      const item = this.#queue.shift();
      if (item === undefined) {
        // Nothing is awaited between finding the queue empty and setting `#wake`, as the promise
        // runs its callback at once. No item can slip in unnoticed between the two.
        await new Promise<void>((resolve) => {
          this.#wake = resolve;
        });
      } else if (item === "gateway-lost") throw new GatewayUnavailable("The gateway has given the topic up");
      else if ("error" in item) throw item.error;
      else yield item.batch;
    }
  }

  close(): void {
    // `splice(0)` empties the list while handing it over, so a second `close` detaches nothing
    // twice.
    for (const detach of this.#detach.splice(0)) detach();
  }

  #push(item: Item): void {
    this.#queue.push(item);
    this.#wake();
  }

  #read({ topic, payload }: Parameters<TopicListener>[0]): void {
    if (topic !== this.#topic || payload === undefined || payload === null) return;
    const batch = this.#decode(payload);
    // What an unreadable frame said is unknown, so it is treated like a reset: only the full list
    // gives a certain state again. A readable frame without states is skipped.
    if (!batch || batch.reset) this.#reload();
    else if (batch.states.length > 0) this.#push({ batch });
  }

  #decode(payload: unknown): DriverStateBatch | undefined {
    // The frame may lie under `data` or be the payload itself.
    const { data } = payload as { data?: JsonValue };
    try {
      const frame = fromJson(StreamDriverStatesResponseSchema, data ?? (payload as JsonValue), {
        ignoreUnknownFields: true,
      });
      return normalizeFleetDriverStateFrame(frame, this.#options.organizationId);
    } catch {
      // Undefined instead of an empty batch, because `#read` reloads for the one and ignores the
      // other.
      return undefined;
    }
  }

  /**
   * A failed read is queued instead of rejecting, which is why callers can start this without
   * awaiting it.
   */
  async #reload(): Promise<void> {
    try {
      const { states } = await this.#options.listSnapshot();
      this.#push({ batch: { reset: true, states } });
    } catch (error) {
      this.#push({ error });
    }
  }
}

/*
 * Tells watchers of topics when to reload, while the tabs of a browser share one gateway
 * connection. The first watcher starts a run, which joins the other tabs through a channel and two
 * locks: one marks this tab as present, the other makes it the owner. Peers post their topics to
 * the owner and get states and refreshes back. When the last watcher leaves or the page is hidden,
 * the run ends, its locks become free and another tab can take over; a page that is shown again
 * starts a new run.
 */
import type { GatewayEvent } from "#sdk/gateway";
import { whenAborted } from "../network/abort";
import { FeedOwner } from "./feed-owner";
import { describeGatewayError, gatewayLog } from "./gateway-log";
import type { GatewayOptions } from "./gateway-options";
import {
  type FeedMessage,
  getTabCoordination,
  readFeedMessage,
  type TabChannel,
  type TabCoordination,
  type TopicState,
} from "./tab-coordination";

/** One screen that shows data of a topic. */
export type InvalidationWatcher = {
  readonly topic: string;
  invalidate(): void;
  onEvent(event: GatewayEvent): void;
  onStateChange(state: TopicState): void;
  onAttemptFailed(error: unknown, attempt: number): void;
};

type Watched = InvalidationWatcher & { state?: TopicState; isSynced: boolean };

/** A tab whose topics we follow too; it is there for as long as it holds its own lock. */
type Peer = { topics: string[]; gone: AbortController };

/** From the moment that somebody watches to the moment that nobody does, or the page is put aside. */
type Run = {
  ended: AbortController;
  states: Map<string, TopicState>;
  peers: Map<string, Peer>;
  /**
   * Set once the presence lock is held; without it the tab posts no topics.
   */
  peerId?: string;
  channel?: TabChannel;
  owner?: FeedOwner;
};

/**
 * Tells the screens of this tab when to read their data anew. Of all tabs of a browser one, the owner, holds the
 * connection, follows the topics of all and passes on what it hears.
 */
export class GatewayInvalidationFeed {
  readonly #key: string;
  readonly #options: GatewayOptions;
  readonly #onIdle: () => void;
  readonly #tabs: TabCoordination | undefined;
  readonly #watched = new Set<Watched>();
  #run: Run | undefined;

  readonly #suspend = () => this.#stopRun();
  readonly #resume = () => this.#startRun();

  constructor(key: string, options: GatewayOptions, onIdle: () => void, tabs = getTabCoordination()) {
    this.#key = key;
    this.#options = options;
    this.#onIdle = onIdle;
    this.#tabs = tabs;
    tabs?.page.addEventListener("pagehide", this.#suspend);
    tabs?.page.addEventListener("pageshow", this.#resume);
  }

  /** Returns the function that ends it. */
  attach(watcher: InvalidationWatcher): () => void {
    // A copy with its own state, so a watcher that is attached twice counts twice.
    const watched: Watched = { ...watcher, isSynced: false };
    this.#watched.add(watched);
    const run = this.#run;
    // A newcomer to a topic that is already live gets "live" at once, and with it its first
    // reload.
    deliverState(watched, run?.states.get(watcher.topic) ?? "connecting");
    if (run) this.#announceTopics(run);
    else this.#startRun();
    return () => {
      if (!this.#watched.delete(watched)) return;
      if (this.#watched.size === 0) this.#dispose();
      else if (this.#run) this.#announceTopics(this.#run);
    };
  }

  #dispose(): void {
    this.#stopRun();
    this.#tabs?.page.removeEventListener("pagehide", this.#suspend);
    this.#tabs?.page.removeEventListener("pageshow", this.#resume);
    this.#onIdle();
  }

  #localTopics(): string[] {
    return [...new Set([...this.#watched].map(({ topic }) => topic))];
  }

  #startRun(): void {
    // Browsers fire pageshow on the first load too, when a run may already be there.
    if (this.#run || this.#watched.size === 0) return;
    const run: Run = { ended: new AbortController(), states: new Map(), peers: new Map() };
    this.#run = run;
    for (const watched of this.#watched) {
      // Events may have passed unheard while there was no run, so the next "live" has to bring a
      // reload.
      watched.isSynced = false;
      deliverState(watched, "connecting");
    }
    if (this.#tabs) this.#joinTabs(run, this.#tabs);
    else this.#becomeOwner(run);
  }

  #stopRun(): void {
    const run = this.#run;
    if (!run) return;
    // Has to come before #run is cleared, because #post drops messages of a run that is not the
    // current one. The empty list tells the owner to forget this tab.
    if (run.peerId) this.#post(run, { t: "topics", peer: run.peerId, topics: [] });
    this.#run = undefined;
    for (const { gone } of run.peers.values()) gone.abort();
    run.ended.abort();
    run.channel?.close();
  }

  async #joinTabs(run: Run, tabs: TabCoordination): Promise<void> {
    const { signal } = run.ended;
    try {
      run.channel = tabs.openChannel(this.#key);
      run.channel.addEventListener("message", ({ data }) => {
        const message = readFeedMessage(data);
        if (message && run === this.#run) this.#receive(run, message);
      });
      const peerId = crypto.randomUUID();
      // The presence lock comes before the first announcement. In the other order the owner could
      // get the free lock in #awaitDeparture and drop this tab as gone.
      await tabs.lock(this.#presenceKey(peerId), signal, async () => {
        run.peerId = peerId;
        this.#announceTopics(run);
        await tabs.lock(this.#key, signal, async () => {
          this.#becomeOwner(run);
          // Holding on here keeps both locks until the run ends; then the next waiting tab can
          // become owner.
          await whenAborted(signal);
        });
      });
    } catch (error) {
      // Lock requests may reject because the run has ended, which is no failure.
      if (signal.aborted) return;
      gatewayLog("warn", "invalidation feed coordination unavailable", describeGatewayError(error));
      run.channel?.close();
      run.channel = undefined;
      // Without coordination the tab serves itself alone, over its own connection.
      this.#becomeOwner(run);
    }
  }

  #presenceKey(peerId: string): string {
    return `${this.#key}:peer:${peerId}`;
  }

  #announceTopics(run: Run): void {
    if (run.owner) this.#followTopics(run);
    else if (run.peerId) this.#post(run, { t: "topics", peer: run.peerId, topics: this.#localTopics() });
  }

  #becomeOwner(run: Run): void {
    if (run.owner || run.ended.signal.aborted) return;
    // What a former owner said no longer holds; a watcher attached now starts from "connecting"
    // until this owner reports a state.
    run.states.clear();
    run.owner = new FeedOwner(this.#options, run.ended.signal, {
      onEvent: (event) => {
        for (const watched of this.#watchersOf(event.topic)) watched.onEvent(event);
      },
      onState: (topic, state) => {
        this.#setState(run, topic, state);
        this.#post(run, { t: "state", topic, state });
      },
      onRefresh: (topic) => {
        this.#invalidate(topic);
        this.#post(run, { t: "refresh", topic });
      },
      onAttemptFailed: (error, attempt) => {
        for (const watched of this.#watched) watched.onAttemptFailed(error, attempt);
      },
    });
    this.#followTopics(run);
    // A new owner has no list of peers: this message makes the others send their topics.
    this.#post(run, { t: "owner" });
    run.owner.run();
  }

  #followTopics(run: Run): void {
    run.owner?.follow(new Set([...this.#localTopics(), ...[...run.peers.values()].flatMap(({ topics }) => topics)]));
  }

  #receive(run: Run, message: FeedMessage): void {
    if (message.t === "topics") {
      if (run.owner) this.#followPeer(run, message.peer, message.topics);
    } else if (run.owner) {
      // Only one tab speaks for the gateway, and here that is this one.
    } else if (message.t === "owner") {
      this.#announceTopics(run);
    } else if (message.t === "state") {
      this.#setState(run, message.topic, message.state);
    } else {
      this.#invalidate(message.topic);
    }
  }

  #followPeer(run: Run, peerId: string, topics: string[]): void {
    const known = run.peers.get(peerId);
    if (topics.length === 0) {
      // An empty list is a farewell; the abort ends the wait for the peer's lock.
      known?.gone.abort();
      run.peers.delete(peerId);
    } else if (known) {
      known.topics = topics;
    } else {
      const peer: Peer = { topics, gone: new AbortController() };
      run.peers.set(peerId, peer);
      // Started once for a known peer: later announcements replace its topics and leave this wait
      // running.
      this.#awaitDeparture(run, peerId, peer);
    }
    this.#followTopics(run);
    for (const topic of topics) {
      // The peer may have missed earlier state messages, so known states are repeated; watchers
      // that already have them ignore the repeat.
      const state = run.owner?.stateOf(topic);
      if (state) this.#post(run, { t: "state", topic, state });
    }
  }

  /** A tab that crashes says nothing, but its lock becomes free. */
  async #awaitDeparture(run: Run, peerId: string, peer: Peer): Promise<void> {
    try {
      await this.#tabs?.lock(this.#presenceKey(peerId), peer.gone.signal, async () => {
        // Getting the lock means that its holder is gone, so its topics need not be followed any
        // longer.
        run.peers.delete(peerId);
        this.#followTopics(run);
      });
    } catch (error) {
      if (!peer.gone.signal.aborted) {
        gatewayLog("warn", "invalidation peer tracking failed", describeGatewayError(error));
      }
    }
  }

  #watchersOf(topic: string): Watched[] {
    return [...this.#watched].filter((watched) => watched.topic === topic);
  }

  #setState(run: Run, topic: string, state: TopicState): void {
    run.states.set(topic, state);
    for (const watched of this.#watchersOf(topic)) deliverState(watched, state);
  }

  #invalidate(topic: string): void {
    for (const watched of this.#watchersOf(topic)) invalidateWatched(watched);
  }

  #post(run: Run, message: FeedMessage): void {
    if (run === this.#run) run.channel?.postMessage(message);
  }
}

function invalidateWatched(watched: Watched): void {
  // Marked first, so that a "live" right after this brings no second reload.
  watched.isSynced = true;
  watched.invalidate();
}

function deliverState(watched: Watched, state: TopicState): void {
  if (watched.state === state) return;
  watched.state = state;
  watched.onStateChange(state);
  // What happens while offline may go unheard, so the next "live" must reload unless a refresh has
  // come first.
  if (state === "offline") watched.isSynced = false;
  if (state === "live" && !watched.isSynced) invalidateWatched(watched);
}

/** A channel to the other tabs of the dashboard. */
export type TabChannel = {
  postMessage(message: unknown): void;
  addEventListener(name: "message", listener: (event: { data: unknown }) => void): void;
  close(): void;
};

/** How the tabs of one browser agree on who does what. */
export type TabCoordination = {
  /** Waits for a name that one tab can hold at a time, and holds it until the work is done. */
  lock(name: string, signal: AbortSignal, work: () => Promise<void>): Promise<void>;
  openChannel(name: string): TabChannel;
  /** Tells when the page is put aside, and when it comes back. */
  page: Pick<EventTarget, "addEventListener" | "removeEventListener">;
};

/** Nothing where the browser lacks one of the means: then each tab does all work itself. */
export function getTabCoordination(): TabCoordination | undefined {
  const locks = globalThis.navigator?.locks;
  if (!locks || typeof BroadcastChannel === "undefined" || typeof window === "undefined") return undefined;
  return {
    lock: async (name, signal, work) => {
      await locks.request(name, { signal }, work);
    },
    openChannel: (name) => new BroadcastChannel(name),
    page: window,
  };
}

export type TopicState = "connecting" | "live" | "offline";

/** What the tabs tell each other. One of them, the owner, follows the topics of all. */
export type FeedMessage =
  | { t: "topics"; peer: string; topics: string[] }
  | { t: "owner" }
  | { t: "state"; topic: string; state: TopicState }
  | { t: "refresh"; topic: string };

const isText = (value: unknown): value is string => typeof value === "string";

export function readFeedMessage(data: unknown): FeedMessage | undefined {
  if (typeof data !== "object" || data === null) return undefined;
  const { t, peer, topics, topic, state } = data as Record<string, unknown>;
  if (t === "owner") return { t };
  if (t === "topics" && isText(peer) && peer && Array.isArray(topics) && topics.every(isText))
    return { t, peer, topics };
  if (t === "refresh" && isText(topic)) return { t, topic };
  if (t === "state" && isText(topic) && (state === "connecting" || state === "live" || state === "offline")) {
    return { t, topic, state };
  }
  return undefined;
}

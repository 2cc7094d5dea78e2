/*
 * Tests the invalidation feed across several tabs of one imitated browser, all of them served by a
 * single fake gateway. Each opened tab has its own page and feed; locks and channels are shared
 * through the fake browser, which is how the tabs agree on one owner. Calls to the screens are
 * noted in order, and taking the notes empties them, so a check covers what happened since the
 * last one.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { FakeGateway } from "../testing";
import { disconnectAllGateways } from "./gateway-connections";
import { setGatewayLogger } from "./gateway-log";
import { GatewayInvalidationFeed } from "./invalidation-feed";
import type { TabChannel, TabCoordination } from "./tab-coordination";

let gateway: FakeGateway;
let browser: FakeBrowser;
const later = (ms: number) => vi.advanceTimersByTimeAsync(ms);

beforeEach(() => {
  setGatewayLogger(() => {});
  vi.useFakeTimers();
  gateway = new FakeGateway();
  browser = new FakeBrowser();
});

afterEach(() => {
  disconnectAllGateways();
  vi.useRealTimers();
});

/** A tab of the browser that shows data of some topics, and what its screens were told. */
function openTab(...topics: string[]) {
  const page = new EventTarget();
  const options = { url: "wss://g.example", socketTransport: gateway.transport, getSessionKey: async () => "s1" };
  const feed = new GatewayInvalidationFeed("feed", options, () => {}, browser.tab(page));
  const told: string[] = [];
  const ends = topics.map((topic) =>
    feed.attach({
      topic,
      invalidate: () => told.push(`${topic} reload`),
      onEvent: () => told.push(`${topic} event`),
      onStateChange: (state) => told.push(`${topic} ${state}`),
      onAttemptFailed() {},
    }),
  );
  return {
    page,
    takeTold: () => told.splice(0),
    close() {
      for (const end of ends) end();
    },
  };
}

const subscribed = () => [...gateway.sockets].flatMap((socket) => [...socket.topics]).sort();

it("serves all tabs over the connection of one", async () => {
  const first = openTab("a.1");
  await later(100);
  const second = openTab("a.2");
  await later(100);
  expect(gateway.sockets.size).toBe(1);
  expect(subscribed()).toEqual(["a.1", "a.2"]);
  // The refresh arrives before "live" and already marks the screen as synced, so "live" brings no
  // second reload.
  expect(first.takeTold()).toEqual(["a.1 connecting", "a.1 reload", "a.1 live"]);
  expect(second.takeTold()).toEqual(["a.2 connecting", "a.2 reload", "a.2 live"]);

  gateway.publish("a.1");
  gateway.publish("a.2");
  await later(100);
  expect(first.takeTold()).toEqual(["a.1 event", "a.1 reload"]);
  // An event itself stays in the owning tab; the other one just receives the refresh.
  expect(second.takeTold()).toEqual(["a.2 reload"]);

  // The first tab is put aside: the second takes over, and hears events itself from now on.
  first.page.dispatchEvent(new Event("pagehide"));
  await later(100);
  expect(subscribed()).toEqual(["a.2"]);
  expect(second.takeTold()).toEqual(["a.2 connecting", "a.2 reload", "a.2 live"]);
  gateway.publish("a.2");
  await later(100);
  expect(second.takeTold()).toEqual(["a.2 event", "a.2 reload"]);

  first.page.dispatchEvent(new Event("pageshow"));
  await later(100);
  // The first tab comes back as a mere peer, since the second still holds the lock; a.1 is
  // followed on its behalf.
  expect(subscribed()).toEqual(["a.1", "a.2"]);
  first.close();
  await later(100);
  expect(subscribed()).toEqual(["a.2"]);
  second.close();
});

it("reloads once when the connection is lost and once when it is back", async () => {
  const tab = openTab("a.1");
  await later(100);
  tab.takeTold();
  for (const socket of gateway.sockets) socket.end(1006);
  await later(100);
  expect(tab.takeTold()).toEqual(["a.1 reload", "a.1 offline"]);
  await later(5_000);
  // Going offline took the synced mark away, yet the refresh sets it again before "live", so one
  // reload remains.
  expect(tab.takeTold()).toEqual(["a.1 connecting", "a.1 reload", "a.1 live"]);
  tab.close();
});

/** Locks and channels that tabs share. */
class FakeBrowser {
  readonly #locks = new Map<string, Promise<void>>();
  readonly #listeners = new Map<TabChannel, (event: { data: unknown }) => void>();

  tab(page: EventTarget): TabCoordination {
    return {
      page,
      lock: async (name, signal, work) => {
        const previous = this.#locks.get(name) ?? Promise.resolve();
        // Work begins when the previous holder is done; a waiter whose signal was aborted by then
        // lets its turn pass.
        const held = previous.then(() => (signal.aborted ? undefined : work()));
        // The queue keeps a version that cannot reject, so failed work does not block those who
        // wait behind it.
        this.#locks.set(
          name,
          held.catch(() => {}),
        );
        await held;
        // An aborted request rejects, which the feed recognises by its signal and takes for a
        // normal end.
        signal.throwIfAborted();
      },
      openChannel: () => {
        const channel: TabChannel = {
          postMessage: (data) => {
            // The sender does not hear its own message, as with a BroadcastChannel.
            for (const [other, listener] of this.#listeners) if (other !== channel) listener({ data });
          },
          addEventListener: (_name, listener) => this.#listeners.set(channel, listener),
          close: () => this.#listeners.delete(channel),
        };
        return channel;
      },
    };
  }
}

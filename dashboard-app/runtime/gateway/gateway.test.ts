/*
 * Tests subscriptions, reconnection, sessions and data reloads against a fake gateway under fake
 * timers. Each test gets a new gateway and new options; timers run when a test advances the time,
 * so pending work needs such a step before its outcome can be checked. Cleanup ends the followed
 * topics and disconnects before real timers come back. The last test lives through random trouble
 * in many seeded runs and compares the cached data with the records of the imitated platform.
 */
import { QueryClient, QueryObserver } from "@tanstack/react-query";
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { GATEWAY_CLOSE_CODES } from "#sdk/gateway";
import { FakeGateway, FakeSocket } from "../testing";
import { disconnectAllGateways } from "./gateway-connections";
import { setGatewayLogger } from "./gateway-log";
import type { GatewayOptions } from "./gateway-options";
import { reloadQueries } from "./reload-queries";
import { subscribeOrder, subscribeTopic, subscribeTopicWithRetry } from "./subscribe";
import type { TopicListener } from "./topic-subscriptions";
import { type ToldChanges, watchGatewayInvalidations } from "./watch-invalidations";

const SECOND = 1_000;
const HOUR = 3_600 * SECOND;

let gateway: FakeGateway;
let options: GatewayOptions;
let stops: (() => void)[];

beforeEach(() => {
  setGatewayLogger(() => {});
  vi.useFakeTimers();
  stops = [];
  gateway = new FakeGateway();
  options = { url: "wss://gateway.example/ws", socketTransport: gateway.transport, getSessionKey: async () => "s1" };
});

afterEach(() => {
  for (const stop of stops) stop();
  disconnectAllGateways();
  vi.useRealTimers();
});

/**
 * Hands over the shared options object itself, so a test that changes it in place also reaches
 * subscriptions that are running.
 */
const follow = (topic: string, listener: TopicListener) =>
  stops.push(subscribeTopicWithRetry(options, topic, listener));
const later = (ms: number) => vi.advanceTimersByTimeAsync(ms);
const sent = (type: string) => gateway.commands.filter((command) => command.type === type);

it("follows a topic once for all its listeners", async () => {
  const heard: string[] = [];
  const first = subscribeTopic(options, "a.b", () => heard.push("first"));
  const second = subscribeTopic(options, " a.b ", () => heard.push("second"));
  await later(10);
  gateway.publish("a.b");
  await later(10);
  (await first)();
  gateway.publish("a.b");
  await later(10);
  expect(heard).toEqual(["first", "second", "second"]);
  expect(sent("subscribe")).toHaveLength(1);
  expect(sent("unsubscribe")).toHaveLength(0);
  (await second)();
  await later(10);
  expect(sent("unsubscribe")).toHaveLength(1);
  await later(10 * SECOND);
  expect(gateway.sockets.size).toBe(0);
});

it("hears events again within 35 seconds after eight hours of sleep", async () => {
  const seen: unknown[] = [];
  follow("a.b", ({ payload }) => seen.push(payload));
  await later(SECOND);
  gateway.publish("a.b", "before");
  await later(SECOND);
  // Asleep: time goes by, no timer runs, and the connection is gone without a word.
  for (const socket of gateway.sockets) socket.isDead = true;
  vi.setSystemTime(Date.now() + 8 * HOUR);
  gateway.publish("a.b", "while asleep");
  // The default heartbeat interval of 20 seconds, its timeout of 10 and the reconnect base delay
  // of 1 add up to 31, which fits into the 35.
  await later(35 * SECOND);
  gateway.publish("a.b", "awake");
  await later(10);
  // The event published during the sleep arrives too, in its order, although the socket was dead
  // at the time.
  expect(seen).toEqual(["before", "while asleep", "awake"]);
});

it("leaves the other topics alone when the last live order closes while a resume waits", async () => {
  const heard: string[] = [];
  // With delays of 1 ms the next connection is there within the wait of 10 ms that follows the
  // loss, while commands are still queued.
  Object.assign(options, { reconnectBaseDelayMs: 1, reconnectMaxDelayMs: 1 });
  const closeOrder = await settled(subscribeTopic(options, "orders.o1.1.updated", () => heard.push("order")));
  gateway.publish("orders.o1.1.updated");
  await later(10);
  // More topics than the gateway takes commands at once: those of the next connection have to wait.
  for (let index = 0; index < 60; index += 1) {
    follow(`chat.o1.${index}`, () => heard.push(`chat ${index}`));
  }
  await later(10);
  for (const socket of gateway.sockets) socket.end(1006);
  await later(10);
  const [next] = gateway.sockets;
  closeOrder();
  await later(10 * SECOND);
  expect([...gateway.sockets]).toEqual([next]);
  // The order is the one topic that has had an event, and it is closed before its resume was sent.
  expect(sent("resume")).toEqual([]);
  gateway.publish("chat.o1.59");
  await later(10);
  expect(heard).toEqual(["order", "chat 59"]);
});

it("asks again for what may be granted later, and not for what is refused", async () => {
  gateway.refusedTopics.set("a.busy", "unavailable").set("a.secret", "forbidden");
  const busy = subscribeTopic(options, "a.busy", () => {});
  const secret = subscribeTopic(options, "a.secret", () => {});
  await expect(settled(secret)).rejects.toMatchObject({ code: "forbidden", topic: "a.secret" });
  // From here on the gateway would grant both topics, so a single request for a.secret proves that
  // nobody asked again.
  gateway.refusedTopics.clear();
  await later(5 * SECOND);
  await expect(busy).resolves.toBeTypeOf("function");
  expect(sent("subscribe").filter((command) => "topic" in command && command.topic === "a.secret")).toHaveLength(1);
});

it("comes back slowly when it asked too much, and quickly otherwise", async () => {
  follow("a.b", () => {});
  await later(SECOND);
  const lose = async (code: number) => {
    for (const socket of gateway.sockets) socket.end(code);
    const since = Date.now();
    // Waiting goes in steps of 200 ms, so the measured time is a multiple of 200 and can be up to
    // one step too long.
    while (gateway.sockets.size === 0) await later(200);
    const waited = Date.now() - since;
    // Two minutes exceed the default rateLimitStabilityMs of one minute; after them the third loss
    // is expected to be made good quickly again.
    await later(2 * 60 * SECOND);
    return waited;
  };
  expect(await lose(1006)).toBeLessThanOrEqual(1_700);
  expect(await lose(GATEWAY_CLOSE_CODES.rateLimited)).toBeGreaterThanOrEqual(15_000);
  expect(await lose(1006)).toBeLessThanOrEqual(1_700);
});

it("begins anew in the name of the next session and keeps nothing of the last", async () => {
  const heard: unknown[] = [];
  follow("a.b", ({ payload }) => heard.push(payload));
  // Its session key never comes, so this subscription is still waiting when the session changes.
  const pending = subscribeTopic({ ...options, getSessionKey: () => new Promise(() => {}) }, "a.c", () => {});
  // Keeps a rejection from counting as unhandled, whenever it comes.
  pending.catch(() => {});
  await later(SECOND);
  const [old] = gateway.sockets;
  // The object is changed in place because the followed topic holds the same one and must find the
  // new key when it begins again.
  options.getSessionKey = async () => "s2";
  disconnectAllGateways();
  // No time has been advanced since the call, so the sockets must be closed synchronously.
  expect(gateway.sockets.size).toBe(0);
  await later(5 * SECOND);
  expect(gateway.sockets.size).toBe(1);
  expect(gateway.sockets.has(old as never)).toBe(false);
  gateway.publish("a.b", "new session");
  await later(10);
  expect(heard).toEqual(["new session"]);
});

it("brings its credentials itself where no host does", async () => {
  const topic = "orders.o1.7.updated";
  let issued = 0;
  options = {
    url: "https://gateway.example/ws",
    webSocketFactory: async () => new FakeSocket(gateway),
    getSessionKey: async () => "s1",
    getToken: async () => "access",
    // The counter makes each token different: 1 belongs to the subscription, 2 to the resume after
    // the token expired.
    getOrderStreamToken: async (organizationId, orderId) => `${organizationId}/${orderId}/${++issued}`,
  };
  const close = await settled(subscribeOrder(options, "o1", "7", () => {}));
  gateway.publish(topic);
  await later(10);
  for (const socket of gateway.sockets) socket.end(GATEWAY_CLOSE_CODES.tokenExpired);
  await later(5 * SECOND);
  close();
  const [hello, subscribe] = gateway.commands;
  expect(hello).toEqual({ type: "authenticate", token: "access" });
  expect(subscribe).toMatchObject({ topic, auth_token: "o1/7/1" });
  expect(sent("authenticate")).toHaveLength(2);
  expect(sent("resume")).toMatchObject([
    { watermarks: { [topic]: 1 }, stream_instances: { [topic]: "stream-1" }, auth_tokens: { [topic]: "o1/7/2" } },
  ]);
});

describe("data that events keep fresh", () => {
  it("asks once more when an event comes while the first answer is on its way", async () => {
    const queryClient = new QueryClient();
    let state = "old";
    const queryFn = async () => {
      // The answer is fixed before the wait, as by a server that read its data early; when the
      // state changes at 50 ms, the first request already carries "old".
      const answer = state;
      await wait(100);
      return answer;
    };
    const stop = new QueryObserver(queryClient, { queryKey: ["order"], queryFn }).subscribe(() => {});
    await later(50);
    state = "new";
    reloadQueries(queryClient, { queryKey: ["order"] });
    await later(500);
    expect(queryClient.getQueryData(["order"])).toBe("new");
    stop();
  });

  it("gathers the changes that come during a reload", async () => {
    const reloads: ToldChanges[] = [];
    stops.push(
      watchGatewayInvalidations(options, "a.b", (told) => {
        reloads.push(told);
        return wait(200);
      }),
    );
    await later(SECOND);
    // Nobody knows what has changed before somebody listened.
    expect(reloads.splice(0)).toEqual([undefined]);
    for (let event = 0; event < 1_000; event += 1) {
      gateway.publish("a.b");
      await later(1);
    }
    await later(SECOND);
    // A reload takes 200 ms and the events last about 1,000 ms: one reload starts with the first
    // event, four follow in between and a last one takes the rest. Together they are told of as
    // many changes as were published.
    expect(reloads).toHaveLength(6);
    expect(reloads.flat()).toHaveLength(1_000);
  });

  const RUNS = 1_000;
  const TOPICS = ["orders.o1.1.updated", "dispatch.o1.queue", "chat.o1.inbox.u1"];
  const seed = Number(import.meta.env.VITE_SEED ?? Math.floor(Math.random() * 2 ** 31));

  it(`equals the platform's in the end, whatever happens on the way (VITE_SEED=${seed})`, async () => {
    for (let run = 0; run < RUNS; run += 1) {
      // A failure names seed + run; given as VITE_SEED, that number makes the failing run the
      // first one.
      const problem = await liveThroughTrouble(createRandom(seed + run));
      if (problem) throw new Error(`VITE_SEED=${seed + run}: ${problem}`);
    }
  }, 120_000);

  async function liveThroughTrouble(random: () => number): Promise<string | undefined> {
    gateway = new FakeGateway();
    const runOptions = { ...options, socketTransport: gateway.transport };
    const chance = (share: number) => random() < share;
    const upTo = (ms: number) => Math.floor(random() * ms);
    const records = new Map(TOPICS.map((topic) => [topic, 0]));
    const withLostEvents = new Set<string>();
    // Answers with the delays at which a frame arrives: an empty list loses it, two delays deliver
    // it twice, and long ones let it fall behind later frames.
    gateway.network = (frame) => {
      if (frame.type !== "event") return [1 + upTo(50)];
      if (chance(0.03)) {
        withLostEvents.add(frame.topic);
        return [];
      }
      return chance(0.2) ? [upTo(3_000), upTo(3_000)] : [upTo(500)];
    };

    // Nothing goes stale by age, so fetches after the first have to come from the reloads under
    // test.
    const queryClient = new QueryClient({ defaultOptions: { queries: { staleTime: Number.POSITIVE_INFINITY } } });
    const ends = TOPICS.flatMap((topic) => {
      const queryFn = async () => {
        await wait(upTo(300));
        const answer = records.get(topic);
        await wait(upTo(300));
        return answer;
      };
      const stopQuery = new QueryObserver(queryClient, { queryKey: [topic], queryFn }).subscribe(() => {});
      return [
        stopQuery,
        watchGatewayInvalidations(runOptions, topic, () => reloadQueries(queryClient, { queryKey: [topic] })),
      ];
    });

    const change = (topic: string) => {
      records.set(topic, (records.get(topic) ?? 0) + 1);
      gateway.publish(topic);
    };
    for (let step = 0; step < 12; step += 1) {
      const topic = TOPICS[upTo(TOPICS.length)] ?? "";
      // Of the steps, 55% change a record, 20% close the sockets, 10% silence them, 5% restart the
      // gateway and 10% do nothing.
      const event = random();
      if (event < 0.55) change(topic);
      else if (event < 0.75) for (const socket of [...gateway.sockets]) socket.end(1006);
      else if (event < 0.85) for (const socket of gateway.sockets) socket.isDead = true;
      else if (event < 0.9) gateway.restart();
      await later(upTo(2_000));
    }
    // Of an event that is lost on a living connection only the next one of its topic can tell.
    gateway.network = () => [1];
    for (const topic of withLostEvents) change(topic);
    await later(40 * SECOND);

    const wrong = TOPICS.filter((topic) => queryClient.getQueryData([topic]) !== records.get(topic));
    for (const end of ends) end();
    queryClient.clear();
    disconnectAllGateways();
    return wrong.length > 0 ? `${wrong.join(", ")} is not what the platform holds` : undefined;
  }
});

const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

async function settled<Value>(promise: Promise<Value>): Promise<Value> {
  // The rejection may come while time is advanced, before the caller awaits it; the returned
  // promise still rejects.
  promise.catch(() => {});
  await later(SECOND);
  return promise;
}

function createRandom(seed: number): () => number {
  let state = seed;
  return () => {
    // "| 0" wraps the sum to 32 bits, so the state stays an integer however many numbers are
    // drawn.
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    // ">>> 0" makes the value unsigned, and the division brings it to 0 or more and below 1, the
    // range of Math.random.
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
}

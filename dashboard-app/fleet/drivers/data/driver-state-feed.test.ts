/*
 * Tests the feed of driver states with a hand-made gateway and list, without a network. The list
 * grows by one driver with each read, so the ids in a batch show how often it has been read.
 * `follow` sets up the feed, and `summarize` shortens a batch to a string that is easy to compare.
 */
import { expect, it } from "vitest";
import type { LiveDriverState } from "../rules/live-driver-state";
import { type DriverStateBatch, type DriverStateGateway, watchFleetDriverStates } from "./driver-state-feed";

const state = (driverId: string): LiveDriverState => ({
  driverId,
  status: "busy",
  location: null,
  locationRedacted: false,
  offlineReason: "none",
  presenceHealth: "unknown",
});

type Subscribe = DriverStateGateway["subscribe"];

/** Follows a fleet whose list holds one driver more each time it is read. */
function follow(topics: string[], subscribe: Subscribe = async () => () => {}) {
  const stopped = new AbortController();
  const lost: unknown[] = [];
  const known: LiveDriverState[] = [];
  const batches = watchFleetDriverStates({
    organizationId: "org",
    signal: stopped.signal,
    async listSnapshot() {
      // The first read only supplies the topics. The first batch comes from the second read, which
      // is why it already holds u0 and u1.
      known.push(state(`u${known.length}`));
      return { states: [...known], subscriptionTopics: topics };
    },
    // An id that occurs nowhere else, so a batch with it proves that the fallback was taken.
    async *legacyStream() {
      yield { states: [state("streamed")] };
    },
    gateway: { subscribe, subscribeResumeGap: async () => () => {} },
    onGatewayUnavailable: (error) => lost.push(error),
  });
  const next = async () => summarize((await batches.next()).value);
  return { next, lost, stopped };
}

/**
 * A reset batch of u0 and u1 becomes "all: u0,u1", as the template joins the array with commas. A
 * finished generator gives undefined.
 */
const summarize = (batch: DriverStateBatch | undefined) =>
  batch && `${batch.reset ? "all: " : ""}${batch.states.map(({ driverId }) => driverId)}`;

it("hears reports through the gateway, and reads all of them when it may have missed some", async () => {
  let report: Parameters<Subscribe>[1] = () => {};
  // The blank topic has to be passed over and the padded one trimmed before subscribing.
  const { next } = follow([" ", " drivers.org "], async (topic, listener) => {
    expect(topic).toBe("drivers.org");
    report = listener;
    return () => {};
  });
  const event = (payload: object) => report({ type: "event", topic: "drivers.org", payload });
  expect(await next()).toBe("all: u0,u1");
  // u8 names no organization and must not show up in the batch. `added` is a field the schema does
  // not know, and it must not make the frame unreadable.
  event({ states: [{ driverId: "u7", organizationId: "org", status: "busy" }, { driverId: "u8" }], added: "later" });
  expect(await next()).toBe("u7");
  event({ reset: true });
  expect(await next()).toBe("all: u0,u1,u2");
  // This frame cannot be decoded, so the feed has to read the whole list once more, which adds u3.
  event({ states: "unreadable" });
  expect(await next()).toBe("all: u0,u1,u2,u3");
});

// The last column counts the notices: a fleet without a topic is no failure and gives none, while
// a refused subscription gives one.
it.each<[string, string[], Subscribe | undefined, number]>([
  ["has no topic for the fleet", [], undefined, 0],
  ["refuses it", ["drivers.org"], () => Promise.reject(new Error("forbidden")), 1],
])("takes the service's stream when the gateway %s", async (_, topics, subscribe, notices) => {
  const { next, lost } = follow(topics, subscribe);
  expect(await next()).toBe("streamed");
  expect(lost).toHaveLength(notices);
});

it("takes the service's stream once the gateway has given the topic up", async () => {
  const { next, lost } = follow(["drivers.org"], async (topic, _, { onStatusChange }) => {
    const error = { source: "gateway", code: "forbidden", message: "" } as const;
    // Reported before `subscribe` resolves, so the loss is queued ahead of the first list and no
    // gateway batch comes out. `retryable` decides here, not `reconnect`.
    onStatusChange?.({ topic, reconnect: true, state: "failed", retryable: false, error });
    return () => {};
  });
  expect([await next(), lost.length]).toEqual(["streamed", 1]);
});

/*
 * Runs the gateway against a started platform and checks it from the client's side: live events,
 * resuming after a lost connection, access to the topics of orders, and the ways to sign in. One
 * platform, cookie and service token are shared by the tests, so events published in one test
 * raise the sequence numbers for the next. The history of a topic is also tested alone, on a log
 * of its own.
 */
import { createClient } from "@connectrpc/connect";
import { afterAll, beforeAll, expect, it } from "vitest";
import { buildDispatchQueueTopic, buildOrderTopic, GATEWAY_AUTH_SUBPROTOCOL } from "#sdk/gateway";
import { OrderService } from "#sdk/gen/orders/v1/order_pb";
import { type Platform, serviceToken, signInOnDesktop, startPlatform, transportFor } from "../index";
import { openGateway } from "../testing/gateway";
import { createTopicLog } from "./topic-log";

const queue = buildDispatchQueueTopic("org-rheinland");

let platform: Platform;
let cookie: string;
let authorization: string;
beforeAll(async () => {
  platform = await startPlatform();
  cookie = await signInOnDesktop(platform, "tobias.arndt@trovela.example");
  authorization = `Bearer ${(await serviceToken(platform, cookie)).access_token}`;
});
afterAll(() => platform.stop());

/** A dispatcher's connection that listens to the dispatch queue. */
async function listen() {
  // The greeting is awaited before the first command, because the connection serves commands only
  // once it is known who speaks.
  const client = openGateway(platform, { headers: { authorization } });
  await client.hears("hello_ack");
  client.send({ type: "subscribe", topic: queue, id: "subscribe-1" });
  expect(await client.hears("ack")).toEqual({ type: "ack", id: "subscribe-1", topic: queue });
  return client;
}

it("pushes an event to whoever listens", async () => {
  const client = await listen();
  platform.events.publish(queue, { data: { orderId: "o1" } });
  expect(await client.hears("event")).toMatchObject({ topic: queue, payload: { data: { orderId: "o1" } } });
  client.close();
});

it("goes on after a break with what was missed", async () => {
  const client = await listen();
  platform.events.publish(queue, "seen");
  // The number of the last event seen is the watermark for resuming later.
  const { seq = 0 } = await client.hears("event");
  platform.gateway.drop();
  // 1006 is what a WebSocket client reports when the connection ends without a close frame.
  expect(await client.ended).toBe(1006);
  platform.events.publish(queue, "missed");

  const next = openGateway(platform, { headers: { authorization } });
  await next.hears("hello_ack");
  // The second topic belongs to another organization. It must be passed over silently and must not
  // keep the first from being resumed.
  next.send({ type: "resume", watermarks: { [queue]: seq, "dispatch.org-lahn.queue": 0 } });
  expect(await next.hears("event")).toMatchObject({ seq: seq + 1, payload: "missed" });
  platform.events.publish(queue, "live");
  // No subscribe was sent on this connection, so "live" arrives only because resuming also listens
  // from then on. Comparing the whole list shows that nothing came twice.
  await expect.poll(() => next.events().map(({ payload }) => payload)).toEqual(["missed", "live"]);
  next.close();
});

it("tells a gap when events are gone or were counted by another run", () => {
  // With room for two events, recording "c" pushes "a" out, and "b" becomes the earliest one left.
  const log = createTopicLog({ retained: 2 });
  const [first, second, third] = ["a", "b", "c"].map((payload) => log.record({ topic: queue, payload }));
  if (!first || !second || !third) throw new Error("Nothing recorded");
  const gap = {
    type: "resume_gap",
    topic: queue,
    earliest_seq: second.seq,
    stream_instance_id: first.stream_instance_id,
  };
  // Whoever saw the first event misses only the two that are still there, so there is no gap.
  expect(log.missed(queue, first.seq)).toEqual([second, third]);
  expect(log.missed(queue, third.seq)).toEqual([]);
  // Here the first event was missed as well and is gone, so the gap is told before the rest.
  expect(log.missed(queue, first.seq - 1)).toEqual([gap, second, third]);
  // A watermark ahead of the log can't come from this run. The client gets the gap and everything
  // that is kept.
  expect(log.missed(queue, third.seq + 1)).toEqual([gap, second, third]);
});

it("sends an order's events to whoever has the order's token", async () => {
  const client = await listen();
  const orders = createClient(OrderService, await transportFor(platform, "tobias.arndt@trovela.example"));
  const order = platform.store.orders.list("org-rheinland")[0];
  const topic = buildOrderTopic("org-rheinland", order?.id ?? "");
  // Without a token even a member of the order's own organization is refused.
  client.send({ type: "subscribe", topic, id: "2" });
  expect(await client.hears("error")).toMatchObject({ id: "2", error: { code: "forbidden" } });
  const { token } = await orders.issueOrderStreamToken({ orderId: order?.id });
  client.send({ type: "subscribe", topic, id: "3", auth_token: token });
  await expect.poll(() => client.frames).toContainEqual({ type: "ack", id: "3", topic });
  // The token holds for its own order only; with another order's topic it is invalid.
  client.send({ type: "subscribe", topic: buildOrderTopic("org-rheinland", "other"), id: "4", auth_token: token });
  const refused = { type: "error", id: "4", error: expect.objectContaining({ code: "invalid_token" }) };
  await expect.poll(() => client.frames).toContainEqual(refused);

  // An order of one organization that another one carries. Its topic is named after the customer,
  // and the carrier's dispatcher still gets a token that opens it.
  const carried = platform.store.orders
    .list()
    .find(
      ({ organizationId, assignment }) =>
        organizationId === "org-bergmann" && assignment?.organizationId === "org-rheinland",
    );
  const customersTopic = buildOrderTopic("org-bergmann", carried?.id ?? "");
  const { token: carriers } = await orders.issueOrderStreamToken({ orderId: carried?.id });
  client.send({ type: "subscribe", topic: customersTopic, id: "5", auth_token: carriers });
  await expect.poll(() => client.frames).toContainEqual({ type: "ack", id: "5", topic: customersTopic });
  client.close();
});

it("admits the desktop by its upgrade and browsers by their first frame or cookie", async () => {
  // These two are turned away during the upgrade with an HTTP status, before any frame is
  // exchanged. The cookie itself is valid; the foreign origin is what rules it out.
  expect(await openGateway(platform, { headers: { authorization: "Bearer wrong" } }).ended).toBe(401);
  expect(await openGateway(platform, { headers: { cookie, origin: "https://elsewhere.example" } }).ended).toBe(401);

  const browser = { protocol: GATEWAY_AUTH_SUBPROTOCOL, headers: { cookie, origin: platform.origin } };
  // An empty token leaves it to the cookie; the other run sends the bearer token, without the
  // seven characters of "Bearer ".
  for (const token of ["", authorization.slice(7)]) {
    const client = openGateway(platform, browser);
    await client.opened;
    client.send({ type: "authenticate", token });
    await client.hears("hello_ack");
    client.close();
  }
  const stranger = openGateway(platform, browser);
  await stranger.opened;
  stranger.send({ type: "authenticate", token: "wrong" });
  // The connection was already open, so the refusal is a close code and not a 401. The valid
  // cookie doesn't make up for a wrong token.
  expect(await stranger.ended).toBe(4402);
});

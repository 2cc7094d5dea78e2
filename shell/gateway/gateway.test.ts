/*
 * Plays both ends of the proxy: a test page opens connections, and a scripted hidden window
 * answers through a real GatewayWorkerSocket. `openGateway` wires the two to a fake token source,
 * a fake fetch and a real session epoch, and its `connect` brings a page as far as its "open"
 * frame. The tests then check what the page receives, what the gateway is told in `heard`, and
 * with which codes each side is closed. Because frames travel over ports, they poll with `OFTEN`
 * or call `settle` before asserting.
 */
import { expect, it, vi } from "vitest";
import type { GatewayHostFrame } from "#sdk/bridge";
import { buildDispatchQueueTopic, buildOrderTopic } from "#sdk/gateway";
import { createSessionEpoch } from "#shell/session";
import { createTestPage, openTestPorts, settle } from "#shell/testing";
import { createGatewayProxy } from "./gateway-proxy";
import { GatewayWorkerSocket } from "./gateway-worker-socket";

const orderTopic = buildOrderTopic("org1", "order1");
const queueTopic = buildDispatchQueueTopic("org1");

const OFTEN = { interval: 1, timeout: 4000 };

/** A proxy whose sockets the test plays: `tell` speaks for the hidden window, `heard` is what the host told it. */
function openGateway() {
  const page = createTestPage();
  const sockets: { token: string; heard: unknown[]; tell: (event: object) => void; socket: GatewayWorkerSocket }[] = [];
  let token = 1;
  const fetchImpl = vi.fn(async (_url: unknown, _init?: RequestInit) => Response.json({ token: "order-token" }));
  // `proxy` is declared below, which works because the callback runs only when a transition
  // begins.
  const sessionEpoch = createSessionEpoch({ onTransitionBegin: () => proxy.reset() });
  const proxy = createGatewayProxy({
    ipc: page.ipc,
    assertSender: () => {},
    apiBaseUrl: new URL("https://api.trovela.example"),
    gatewayUrl: new URL("wss://gateway.trovela.example/ws"),
    auth: {
      // The number rises on each invalidation, so a token shows whether the one before it was
      // given up.
      getServiceToken: async () => `token${token}`,
      invalidateServiceToken: () => {
        token += 1;
      },
    },
    createGatewaySocket: async (options) => {
      const [port, workerPort] = openTestPorts();
      const heard: unknown[] = [];
      workerPort.on("message", ({ data }) => heard.push(data));
      const window = { destroy: vi.fn(), isDestroyed: () => false };
      const socket = new GatewayWorkerSocket({ ...options, port, window, cleanup: vi.fn() });
      options.signal.addEventListener("abort", () => socket.terminate());
      sockets.push({ token: options.token, heard, tell: (event) => workerPort.postMessage(event), socket });
      return socket;
    },
    fetchImpl,
    sessionEpoch,
  });

  const open = () => page.open<GatewayHostFrame>({ protocols: ["json.v1"] });
  /** A page connected to the gateway. */
  async function connect() {
    const connection = open();
    // The socket is pushed only after asynchronous setup, so the present length is the index the
    // new one will take.
    const count = sockets.length;
    const worker = await vi.waitFor(() => sockets[count] ?? Promise.reject(new Error("No socket yet")), OFTEN);
    worker.tell({ type: "open" });
    await connection.hears(1);
    const send = (command: object | string) =>
      connection.post({ type: "send", data: typeof command === "string" ? command : JSON.stringify(command) });
    /** The commands that went to the gateway. */
    const sent = (count: number) =>
      vi.waitFor(() => {
        // The first frame heard is the "open" command from `start`; the rest are sends whose
        // `data` is JSON.
        const commands = worker.heard.slice(1).map((frame) => JSON.parse((frame as { data: string }).data));
        expect(commands).toHaveLength(count);
        return commands;
      }, OFTEN);
    return { connection, worker, send, sent };
  }
  return { connect, fetchImpl, open, proxy, sessionEpoch, sockets };
}

const closed = (code: number, reason: string) => ({ type: "close", code, reason });

it("passes events on as far as the page has credit, in their order", async () => {
  const { connection, worker } = await openGateway().connect();
  for (const data of ["äää", "b", "c"]) worker.tell({ type: "message", data });
  await settle();
  // In UTF-8 "äää" takes 6 bytes, so a credit of 5 releases nothing. "b" would fit, but must not
  // overtake it.
  connection.post({ type: "credit", bytes: 5 });
  await settle();
  expect(connection.frames).toEqual([{ type: "open" }]);
  // Credit adds up: 5 + 2 = 7 covers 6 bytes for "äää" and 1 for "b", which leaves 0 and keeps "c"
  // waiting.
  connection.post({ type: "credit", bytes: 2 });
  expect((await connection.hears(3)).slice(1)).toEqual([
    { type: "message", data: "äää" },
    { type: "message", data: "b" },
  ]);
});

it("says that the credential has expired, and tries again with a fresh one", async () => {
  const { open, connect, sockets } = openGateway();
  const refused = open();
  await vi.waitFor(() => expect(sockets).toHaveLength(1), OFTEN);
  // A 401 on the upgrade must reach the page as 4401 and also invalidate the service token, or the
  // next connection would present "token1" again.
  sockets[0]?.socket.emit("upgrade-rejected", 401);
  expect(await refused.ends()).toEqual([
    { type: "error", message: "Gateway authentication expired" },
    closed(4401, "gateway authentication expired"),
  ]);
  await connect();
  expect(sockets.map(({ token }) => token)).toEqual(["token1", "token2"]);
});

it("keeps all other topics alive when one order is refused", async () => {
  const { connect, fetchImpl } = openGateway();
  const { connection, send, sent } = await connect();
  // Only the first token request fails; later ones get the default "order-token".
  fetchImpl.mockResolvedValueOnce(new Response("forbidden", { status: 403 }));
  send({ type: "subscribe", topic: orderTopic, id: "subscribe-1" });
  send({ type: "subscribe", topic: queueTopic, id: "subscribe-2" });
  // The refused topic is subscribed without a token, and the resume asks for one anew. The queue
  // topic needs none, so `auth_tokens` names the order alone.
  send({ type: "resume", watermarks: { [orderTopic]: 4, [queueTopic]: 0 } });
  expect(await sent(3)).toEqual([
    { type: "subscribe", topic: orderTopic, id: "subscribe-1" },
    { type: "subscribe", topic: queueTopic, id: "subscribe-2" },
    { type: "resume", watermarks: { [orderTopic]: 4, [queueTopic]: 0 }, auth_tokens: { [orderTopic]: "order-token" } },
  ]);
  expect(connection.frames).toEqual([{ type: "open" }]);
  const [url, init] = fetchImpl.mock.lastCall ?? [];
  expect(String(url)).toBe("https://api.trovela.example/orders.v1.OrderService/IssueOrderStreamToken");
  expect(init?.body).toBe('{"orderId":"order1"}');
});

it("has one connection, which ends with the session", async () => {
  const { connect, open, proxy, sessionEpoch } = openGateway();
  const { connection } = await connect();
  expect((await open().ends())[0]).toEqual({ type: "error", message: "A gateway connection is already active" });
  const transition = sessionEpoch.beginTransition();
  expect((await connection.ends())[1]).toEqual(closed(1000, "session scope changed"));
  // The request is well formed, but no epoch can be captured until the transition is released.
  expect((await open().ends())[0]).toEqual({ type: "error", message: "The gateway request was rejected" });
  sessionEpoch.releaseTransition(transition);
  const next = await connect();
  proxy.dispose();
  const goodbye = closed(1000, "application shutdown");
  expect((await next.connection.ends())[1]).toEqual(goodbye);
  await vi.waitFor(() => expect(next.worker.heard.at(-1)).toEqual(goodbye), OFTEN);
});

/**
 * `rejected` answers a command whose content is refused, `invalid` a frame that breaks the port's
 * own limits.
 */
const rejected = closed(1008, "gateway command rejected");
const invalid = closed(1008, "invalid client frame");
const command = (value: object) => ({ type: "send", data: JSON.stringify(value) });

it("closes the gateway's side with a code that a page's socket can send", async () => {
  const { connection, worker, send } = await openGateway().connect();
  send("{");
  await connection.ends();
  // The page is told 1008, but a browser's `WebSocket.close` takes only 1000 or 3000 to 4999, so
  // the gateway's side gets 4002.
  await vi.waitFor(() => expect(worker.heard.at(-1)).toEqual(closed(4002, "gateway command rejected")), OFTEN);
});

// A close reason may hold at most 123 bytes in the WebSocket protocol, so 124 is the first length
// refused. The final row is a valid close, whose code and reason come back unchanged.
it.each([
  ["a credential of its own", command({ type: "authenticate", token: "x" }), rejected],
  ["a token of its own", command({ type: "subscribe", id: "1", topic: queueTopic, auth_token: "x" }), rejected],
  ["a topic that is none", command({ type: "subscribe", id: "1", topic: "orders.*" }), rejected],
  ["nothing to resume", command({ type: "resume", watermarks: {} }), rejected],
  ["a negative sequence", command({ type: "resume", watermarks: { [queueTopic]: -1 } }), rejected],
  ["no JSON", { type: "send", data: "{" }, rejected],
  ["an oversized frame", { type: "send", data: "a".repeat(262_145) }, invalid],
  ["a close code below 1000", { type: "close", code: 999 }, invalid],
  ["a long reason", { type: "close", code: 1000, reason: "a".repeat(124) }, invalid],
  ["a close", { type: "close", code: 4000, reason: "heartbeat timeout" }, closed(4000, "heartbeat timeout")],
])("closes on %s", async (_name, frame, answer) => {
  const { connection } = await openGateway().connect();
  connection.post(frame);
  expect((await connection.ends()).slice(1)).toEqual([answer]);
});

it("stops a page that sends faster than the gateway takes", async () => {
  const { connect, fetchImpl } = openGateway();
  const { connection, send } = await connect();
  // A token that never comes holds the first subscribe at the head of the queue, and the 256 pings
  // pile up behind it: 257 commands in all.
  fetchImpl.mockReturnValue(new Promise(() => {}));
  send({ type: "subscribe", topic: orderTopic, id: "0" });
  for (let id = 1; id <= 256; id++) send({ type: "ping", id: String(id) });
  expect((await connection.ends()).at(-1)).toEqual(closed(1009, "gateway command queue exceeded"));
});

it("gives up on a page that reads nothing", async () => {
  const { connection, worker } = await openGateway().connect();
  // No credit is given, so nothing drains. 32 messages of 262,144 bytes make 8,388,608, exactly 8
  // MiB, and the 33rd goes past that.
  for (let count = 0; count < 33; count++) worker.tell({ type: "message", data: "a".repeat(262_144) });
  expect((await connection.ends()).slice(1)).toEqual([closed(1009, "gateway receive buffer exceeded")]);
});

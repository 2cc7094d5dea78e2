/*
 * Drives the worker through a fake port and a fake socket, without a network. `tell` plays the
 * host, `hear` plays the socket, and `events` gathers what the worker posts, in order.
 * `openWorker` sends the open command itself, so a refused address has left its error in `events`
 * before the test goes on.
 */
import { expect, it, vi } from "vitest";
import { type BrowserSocket, runGatewayWorker, type WorkerPort } from "./run-worker";

/** A worker with a socket that closes by the browser's rules. */
function openWorker({ url = "wss://gateway.trovela.example/ws" } = {}) {
  const events: unknown[] = [];
  const port: WorkerPort = { onmessage: null, postMessage: (event) => events.push(event) };
  const listeners = new Map<string, (event: object) => void>();
  const socket = {
    readyState: 1,
    bufferedAmount: 0,
    send: vi.fn(),
    close: vi.fn((code: number) => {
      // A browser's socket throws for 1009, so this fake would reveal a worker that passes that
      // code on.
      if (code !== 1000 && (code < 3000 || code > 4999)) throw new Error("InvalidAccessError");
      socket.readyState = 2;
    }),
    // Keeps one listener for each type, which is enough because the worker adds one of each.
    addEventListener: (type: string, listener: (event: object) => void) => listeners.set(type, listener),
  };
  const openSocket = vi.fn(() => socket as BrowserSocket);
  runGatewayWorker(port, openSocket);
  const tell = (command: object) => port.onmessage?.({ data: command });
  tell({ type: "open", url, protocols: ["json.v1"] });
  return { events, openSocket, socket, tell, hear: (type: string, event = {}) => listeners.get(type)?.(event) };
}

it("passes on what the socket says", () => {
  const { events, hear } = openWorker();
  hear("open");
  hear("message", { data: "{}" });
  hear("message", { data: new ArrayBuffer(3) });
  hear("close", { code: 4401, reason: "expired" });
  expect(events).toEqual([
    { type: "open" },
    { type: "message", data: "{}" },
    { type: "binary-message" },
    { type: "close", code: 4401, reason: "expired" },
  ]);
});

it("cuts the connection at an oversized message, and hears nothing after it", () => {
  const { events, hear, socket } = openWorker();
  // 256 KiB and one byte.
  hear("message", { data: "a".repeat(262_145) });
  hear("message", { data: "{}" });
  hear("close", { code: 4002 });
  expect(events).toEqual([{ type: "close", code: 1009, reason: "gateway frame too large" }]);
  // State 2 means closing: the worker chose a code that the socket accepts, although the host was
  // told 1009.
  expect(socket.readyState).toBe(2);
});

it("tells how much waits to be sent, and cuts the connection when it is too much", () => {
  vi.useFakeTimers();
  const { events, socket, tell } = openWorker();
  socket.bufferedAmount = 1_048_574;
  // 1,048,574 waiting and 2 new bytes make 1,048,576, exactly the limit, so the text is still
  // sent.
  tell({ type: "send", data: "ab" });
  socket.bufferedAmount = 0;
  // Time enough for four reports, but the first one finds 0 and ends the series.
  vi.advanceTimersByTime(100);
  expect(events).toEqual([
    { type: "buffered", bufferedAmount: 1_048_574 },
    { type: "buffered", bufferedAmount: 0 },
  ]);
  socket.bufferedAmount = 1_048_574;
  // One byte more than before makes 1,048,577, so the connection is cut and this text never
  // reaches the socket.
  tell({ type: "send", data: "abc" });
  expect(events.at(-1)).toEqual({ type: "close", code: 1009, reason: "gateway send buffer exceeded" });
  expect(socket.send).toHaveBeenCalledOnce();
  vi.useRealTimers();
});

it.each([
  "ws://gateway.trovela.example/ws",
  "https://gateway.trovela.example/ws",
  "wss://gateway.trovela.example/ws?token=1",
  "wss://user@gateway.trovela.example/ws",
])("opens no socket to %s", (url) => {
  const { events, openSocket } = openWorker({ url });
  expect(events).toEqual([{ type: "error" }]);
  expect(openSocket).not.toHaveBeenCalled();
});

/*
 * Checks how the socket queues events, gives credit and closes, against a fake connection. Frames
 * go in through `post`, and the mocks record what the socket asks of the host in return. Fake
 * timers let the close timeout pass at once.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { GatewayHostFrame } from "#sdk/bridge";
import { DesktopGatewaySocket } from "./desktop-gateway-socket";

let post: (frame: GatewayHostFrame) => void;
/**
 * The socket's constructor calls onMessage, which points `post` at the newest socket. Once that
 * socket stops its input, `post` does nothing.
 */
const connection = {
  close: vi.fn(),
  credit: vi.fn(),
  send: vi.fn(),
  onMessage(listener: typeof post) {
    post = listener;
    return () => {
      post = () => {};
    };
  },
};

beforeEach(() => {
  vi.useFakeTimers();
  vi.clearAllMocks();
});
afterEach(() => {
  vi.useRealTimers();
});

it("holds events in order until somebody listens, and gives credit back for each message", () => {
  const socket = new DesktopGatewaySocket(connection);
  const heard: unknown[] = [];
  post({ type: "open" });
  post({ type: "message", data: "äöü1234" });
  socket.addEventListener("message", ({ data }) => heard.push(data));
  expect(heard).toEqual([]);
  socket.onopen = () => heard.push("open");
  socket.addEventListener("close", () => heard.push("close"));
  expect(heard).toEqual(["open", "äöü1234"]);
  // The first grant is made on construction. The second is the size in UTF-8: three umlauts of 2
  // bytes and four digits of 1 make 10.
  expect(connection.credit.mock.calls).toEqual([[262_144], [10]]);
  socket.send("text");
  expect(connection.send).toHaveBeenCalledWith("text");
});

it("ends the connection of a page that never listens", () => {
  const socket = new DesktopGatewaySocket(connection);
  post({ type: "open" });
  // The open event takes the first of 16 places and 15 messages fill the rest, so the last message
  // of the loop is the one too many.
  for (let count = 0; count < 16; count += 1) post({ type: "message", data: "x" });
  expect(socket.readyState).toBe(3);
  expect(connection.close).toHaveBeenCalledWith(1009, "gateway event buffer exceeded");
  const onClose = vi.fn();
  socket.addEventListener("close", onClose);
  expect(onClose.mock.calls).toEqual([[{ code: 1009, reason: "gateway event buffer exceeded" }]]);
});

it.each([
  [[4000, "bye"], { code: 4000, reason: "bye" }],
  [[], { code: 1006, reason: "gateway close acknowledgement timed out" }],
] as [[number?, string?], object][])("closes after a second, acknowledged or not: %j", (args, event) => {
  // No close frame ever comes here, so the timer alone ends the socket, with the page's own code
  // and reason where it gave them. The second close() must neither ask the host again nor start
  // another timer.
  const socket = new DesktopGatewaySocket(connection);
  const onClose = vi.fn();
  socket.onclose = onClose;
  socket.close(...args);
  socket.close();
  expect(connection.close).toHaveBeenCalledTimes(1);
  vi.advanceTimersByTime(1_000);
  expect(onClose.mock.calls).toEqual([[event]]);
  expect(() => socket.send("late")).toThrow("Gateway socket is not open");
});

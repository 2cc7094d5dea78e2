/*
 * Runs a single gateway socket on commands from a port and reports what happens to it as events.
 * Each incoming frame is parsed and then obeyed; one that cannot be parsed yields an error event
 * and changes nothing else. The flag `isCut` is shared by all handlers: once the worker has cut
 * the connection, its own close event is the last word. After a send, a timer keeps reporting how
 * much still waits, until nothing does.
 */
import { utf8Length } from "#sdk/bridge";
import { GATEWAY_CLIENT_CLOSE_CODES, GATEWAY_SUBPROTOCOL } from "#sdk/gateway";
import {
  type GatewayWorkerCommand,
  type GatewayWorkerEvent,
  isGatewayText,
  MAX_BUFFERED_BYTES,
  MAX_REASON_BYTES,
  parseGatewayWorkerCommand,
} from "./frames";

const BUFFER_REPORT_MS = 25;
/**
 * The standard close code for a message that is too big.
 */
const TOO_LARGE = 1009;

type SocketEvent = { data?: unknown; code?: number; reason?: string };

/** What the worker uses of the browser's `WebSocket`. */
export type BrowserSocket = {
  readonly readyState: number;
  readonly bufferedAmount: number;
  send(data: string): void;
  close(code: number, reason: string): void;
  addEventListener(type: "open" | "message" | "error" | "close", listener: (event: SocketEvent) => void): void;
};

/** What the worker uses of its end of the host's port. */
export type WorkerPort = {
  onmessage: ((event: { data: unknown }) => void) | null;
  postMessage(event: GatewayWorkerEvent): void;
};

/** Owns the one socket to the gateway, on behalf of the host at the other end of the port. */
export function runGatewayWorker(
  port: WorkerPort,
  openSocket: (url: string, protocols: string[]) => BrowserSocket,
): void {
  let socket: BrowserSocket | undefined;
  let reportTimer: ReturnType<typeof setTimeout> | undefined;
  let isCut = false;
  const post = (event: GatewayWorkerEvent) => port.postMessage(event);
  const fail = () => post({ type: "error" });

  function reportBuffered(): void {
    const bufferedAmount = socket?.bufferedAmount ?? 0;
    post({ type: "buffered", bufferedAmount });
    // Clearing the timer at zero matters: `send` starts a new series only when none is running.
    reportTimer = bufferedAmount > 0 ? setTimeout(reportBuffered, BUFFER_REPORT_MS) : undefined;
  }

  function stopReports(): void {
    clearTimeout(reportTimer);
    reportTimer = undefined;
  }

  /** A page's socket takes no standard code but 1000, so the gateway sees one of ours and the host the real one. */
  function cut(reason: string): void {
    // Set before closing, so that messages still arriving and the socket's own close event are
    // ignored.
    isCut = true;
    stopReports();
    socket?.close(GATEWAY_CLIENT_CLOSE_CODES.protocolViolated, reason);
    post({ type: "close", code: TOO_LARGE, reason });
  }

  function open(url: string): void {
    // The socket is never unset, not even after it closed, so one worker opens at most one.
    if (socket || !isGatewayUrl(url)) {
      fail();
      return;
    }
    socket = openSocket(url, [GATEWAY_SUBPROTOCOL]);
    socket.addEventListener("open", () => post({ type: "open" }));
    socket.addEventListener("error", fail);
    socket.addEventListener("message", ({ data }) => {
      if (isCut) return;
      if (typeof data !== "string") post({ type: "binary-message" });
      else if (isGatewayText(data)) post({ type: "message", data });
      else cut("gateway frame too large");
    });
    // 1006 is the standard code for a connection that ended without a close frame.
    socket.addEventListener("close", ({ code = 1006, reason = "" }) => {
      if (isCut) return;
      stopReports();
      post({ type: "close", code, reason: reason.slice(0, MAX_REASON_BYTES) });
    });
  }

  function send(data: string): void {
    if (isCut) return;
    // State 1 is open. Sending earlier or later gives an error event, and the text is not kept for
    // another try.
    if (socket?.readyState !== 1) {
      fail();
      return;
    }
    // Checked before sending, so the text that would pass the limit is not handed over: 1,048,574
    // waiting and 3 new bytes are too much.
    if (socket.bufferedAmount + utf8Length(data) > MAX_BUFFERED_BYTES) {
      cut("gateway send buffer exceeded");
      return;
    }
    try {
      socket.send(data);
    } catch {
      fail();
      return;
    }
    // The first report goes out at once. While a series runs, its next report covers this text
    // too.
    if (!reportTimer) reportBuffered();
  }

  function obey(command: GatewayWorkerCommand): void {
    if (command.type === "open") open(command.url);
    else if (command.type === "send") send(command.data);
    else {
      stopReports();
      // States 0 and 1 are connecting and open. A socket that is already closing, for instance
      // after a cut, is left alone.
      if (socket && socket.readyState < 2) socket.close(command.code ?? 1000, command.reason ?? "client closed");
    }
  }

  port.onmessage = ({ data }) => {
    const command = parseGatewayWorkerCommand(data);
    if (command) obey(command);
    else fail();
  };
}

function isGatewayUrl(text: string): boolean {
  // `new URL` throws for an invalid text, so this is asked first.
  if (!URL.canParse(text)) return false;
  const { protocol, hostname, username, password, search, hash } = new URL(text);
  const isOnThisMachine = hostname === "localhost" || hostname === "127.0.0.1";
  return (protocol === "wss:" || (protocol === "ws:" && isOnThisMachine)) && !(username || password || search || hash);
}

/*
 * Wraps a message port to the hidden window in a socket-like event emitter. The methods post
 * commands, and the window's events come back through `#handleWorkerEvent`, where "open" and
 * "close" change the ready state before listeners hear of them. The owner calls `start` once, may
 * send only after "open", and must call `terminate` to destroy the window and run `cleanup`, as a
 * "close" event alone does neither.
 */
import { EventEmitter } from "node:events";
import type { BrowserWindow, MessagePortMain } from "electron";
import { utf8Length } from "#sdk/bridge";
import { GATEWAY_SUBPROTOCOL } from "#sdk/gateway";
import { type GatewayWorkerCommand, parseGatewayWorkerEvent } from "#shell/gateway-worker";

type SocketEvents = {
  open: [];
  message: [data: string, isBinary: boolean];
  error: [];
  close: [code: number, reason: string];
  /** The gateway, or a proxy, refused the connection with this status. */
  "upgrade-rejected": [status: number];
};

type Options = {
  gatewayUrl: URL;
  port: MessagePortMain;
  window: Pick<BrowserWindow, "destroy" | "isDestroyed">;
  cleanup: () => void;
};

/** The host's hold on the socket that lives in the hidden window. The window ends with it. */
export class GatewayWorkerSocket extends EventEmitter<SocketEvents> {
  readonly #options: Options;
  #readyState: 0 | 1 | 2 | 3 = 0;
  #bufferedAmount = 0;
  #isStarted = false;
  #isTerminated = false;

  constructor(options: Options) {
    super();
    this.#options = options;
    const { port } = options;
    port.on("message", ({ data }) => this.#handleWorkerEvent(data));
    port.on("close", () => this.#end(1006, "gateway worker port closed"));
    // A port holds its messages back until started, so both listeners are in place before the
    // first arrives.
    port.start();
  }

  /** 0 connecting, 1 open, 2 closing, 3 closed. */
  get readyState(): number {
    return this.#readyState;
  }

  get bufferedAmount(): number {
    return this.#bufferedAmount;
  }

  start(): void {
    if (this.#isStarted || this.#isTerminated) throw new Error("Gateway worker already started");
    this.#isStarted = true;
    this.#post({ type: "open", url: this.#options.gatewayUrl.href, protocols: [GATEWAY_SUBPROTOCOL] });
  }

  send(data: string): void {
    if (this.#readyState !== 1 || this.#isTerminated) throw new Error("Gateway worker socket is not open");
    // Counted at once, before the window can report; a later "buffered" event replaces the sum.
    // Sending "äää" adds 6.
    this.#bufferedAmount += utf8Length(data);
    this.#post({ type: "send", data });
  }

  close(code = 1000, reason = "client closed"): void {
    if (this.#isTerminated || this.#readyState > 1) return;
    this.#readyState = 2;
    this.#post({ type: "close", code, reason });
  }

  terminate(): void {
    if (this.#isTerminated) return;
    // Set before the port closes, so that its "close" event and any nested call find the work done
    // and listeners get no "close".
    this.#isTerminated = true;
    this.#readyState = 3;
    const { port, window, cleanup } = this.#options;
    port.close();
    cleanup();
    if (!window.isDestroyed()) window.destroy();
    this.removeAllListeners();
  }

  #post(command: GatewayWorkerCommand): void {
    this.#options.port.postMessage(command);
  }

  #handleWorkerEvent(frame: unknown): void {
    if (this.#isTerminated) return;
    const event = parseGatewayWorkerEvent(frame);
    switch (event?.type) {
      case "open":
        this.#readyState = 1;
        this.emit("open");
        break;
      case "buffered":
        this.#bufferedAmount = event.bufferedAmount;
        break;
      case "message":
        this.emit("message", event.data, false);
        break;
      case "binary-message":
        this.emit("message", "", true);
        break;
      case "close":
        this.#end(event.code, event.reason);
        break;
      default:
        // Frames the parser does not recognise also land here; they raise "error" but leave the
        // ready state alone.
        this.#fail();
    }
  }

  #fail(): void {
    // Without a listener an "error" event would be thrown.
    if (this.listenerCount("error") > 0) this.emit("error");
  }

  #end(code: number, reason: string): void {
    // The first ending wins: a "close" from the window keeps its code, and the port closing after
    // it does not add a 1006.
    if (this.#isTerminated || this.#readyState === 3) return;
    this.#readyState = 3;
    this.emit("close", code, reason);
  }
}

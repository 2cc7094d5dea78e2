/*
 * Makes a `WebSocket` class for one owner, built on the `ws` library. The constructor returns at
 * once while `#connect` asks the session's filters, opens the Node socket and turns its events
 * into the page's. Refusals and failures meet in `#fail`, ordinary endings in `#end`, and both
 * lead to state 3 and one "close" event. `#tell` is the one place where events reach the page.
 */
import type { IncomingHttpHeaders, IncomingMessage } from "node:http";
import type { WebSocket as Socket } from "ws";
import type { Session } from "../network/session";

export type SocketOwner = { webContentsId: number; session: Session; origin: string; onLogin(status: number): void };

/**
 * A control frame carries at most 125 bytes, and the close code takes two of them.
 */
const MAX_REASON_BYTES = 123;
let lastRequestId = 0;

/** A page's `WebSocket` on Node: it passes its session's request filters and keeps the browser's rules for closing. */
export function createWebSocketClass(
  owner: SocketOwner,
): new (
  url: string | URL,
  protocols?: string | string[],
) => EventTarget {
  return class PageWebSocket extends EventTarget {
    static readonly CONNECTING = 0;
    static readonly OPEN = 1;
    static readonly CLOSING = 2;
    static readonly CLOSED = 3;

    binaryType: "arraybuffer" | "blob" = "blob";
    protocol = "";
    readyState = 0;
    readonly url: string;
    onopen: ((event: Event) => void) | null = null;
    onmessage: ((event: MessageEvent) => void) | null = null;
    onerror: ((event: Event) => void) | null = null;
    onclose: ((event: Event) => void) | null = null;
    #socket: Socket | null = null;

    constructor(url: string | URL, protocols: string | string[] = []) {
      super();
      this.url = new URL(url).href;
      // A malformed address has thrown by now, straight to the caller. Later failures come as
      // events after an await, which leaves the page time to set its handlers.
      this.#connect([protocols].flat()).catch(() => this.#fail());
    }

    get bufferedAmount(): number {
      return this.#socket?.bufferedAmount ?? 0;
    }

    send(data: string | ArrayBuffer | ArrayBufferView): void {
      if (this.readyState === 0) throw new DOMException("Still in CONNECTING state.", "InvalidStateError");
      // Data sent while closing or closed is dropped without an error.
      if (this.readyState === 1) this.#socket?.send(data);
    }

    close(code?: number, reason = ""): void {
      // So 1000 and 3000 pass, while 1001 throws.
      if (code !== undefined && code !== 1000 && !(code >= 3000 && code <= 4999)) {
        const message = `The close code must be either 1000, or between 3000 and 4999. ${code} is neither.`;
        throw new DOMException(message, "InvalidAccessError");
      }
      // Bytes count, not characters: 62 times "é" makes 124 bytes and is refused.
      if (Buffer.byteLength(reason) > MAX_REASON_BYTES) {
        throw new DOMException("The close reason must not be greater than 123 UTF-8 bytes.", "SyntaxError");
      }
      if (this.readyState > 1) return;
      // Read before the state changes. A socket still connecting is torn down and reports an
      // error; an open one says goodbye first, and its "close" event then calls `#end`.
      const isConnecting = this.readyState === 0;
      this.readyState = 2;
      if (isConnecting) this.#fail();
      else this.#socket?.close(code, reason);
    }

    async #connect(protocols: string[]): Promise<void> {
      const { webRequest } = owner.session;
      const request = {
        id: ++lastRequestId,
        url: this.url,
        method: "GET",
        resourceType: "webSocket",
        webContentsId: owner.webContentsId,
        referrer: "",
        timestamp: Date.now(),
      };
      const { cancel } = await webRequest.beforeRequest(request);
      if (cancel) return this.#fail();
      const own = { Upgrade: "websocket", Connection: "Upgrade", Origin: owner.origin };
      const sending = await webRequest.beforeSendHeaders({ ...request, requestHeaders: own });
      // The page may have called `close` while the filters were deciding; no connection may start
      // then.
      if (sending.cancel || this.readyState !== 0) return this.#fail();
      // The filters see the handshake headers, but `ws` sets these two itself.
      const { Upgrade: _, Connection: __, ...headers } = sending.requestHeaders ?? own;

      const agent = owner.session.agentFor(this.url.replace(/^ws/, "http"));
      const { WebSocket: NodeSocket } = await import("ws");
      const socket = new NodeSocket(this.url, protocols, { agent, headers, perMessageDeflate: false });
      this.#socket = socket;
      const tell = (response: IncomingMessage) => {
        const statusCode = response.statusCode ?? 0;
        const statusLine = `HTTP/1.1 ${statusCode} ${response.statusMessage}`;
        const responseHeaders = listHeaders(response.headers);
        return webRequest.headersReceived({ ...request, statusCode, statusLine, responseHeaders } as never);
      };
      socket.on("upgrade", tell);
      // With a listener for this event, `ws` leaves the refused request to the listener, which
      // therefore has to end it. The filters hear of the status before the page hears of the
      // failure.
      socket.on("unexpected-response", async (outgoing, response) => {
        await tell(response);
        if (response.headers["www-authenticate"]) owner.onLogin(response.statusCode ?? 401);
        outgoing.destroy();
        this.#fail();
      });
      // The state stays as it is here, because `ws` follows an error with "close".
      socket.on("error", () => this.#tell("error"));
      socket.on("open", () => {
        this.readyState = 1;
        this.protocol = socket.protocol;
        this.#tell("open");
      });
      socket.on("message", (data: Buffer, isBinary) => {
        // The copy has a buffer of its own. A Node buffer may be a slice of a larger one, and
        // `.buffer` would then hand the page bytes around its message.
        const bytes = Uint8Array.from(data);
        const binary = this.binaryType === "blob" ? new Blob([bytes]) : bytes.buffer;
        this.#tell("message", { data: isBinary ? binary : data.toString() });
      });
      socket.on("close", (code, reason) => this.#end(code, reason.toString()));
    }

    #fail(): void {
      if (this.readyState === 3) return;
      // Without its listeners the socket cannot report this end a second time. The empty one is
      // needed because `terminate` raises an error during the handshake, and an "error" that
      // nobody hears is thrown.
      this.#socket?.removeAllListeners();
      this.#socket?.on("error", () => {});
      this.#socket?.terminate();
      this.#tell("error");
      this.#end(1006, "");
    }

    #end(code: number, reason: string): void {
      if (this.readyState === 3) return;
      // Set before the event, so that handlers already read 3 and a second ending stops at the
      // check above.
      this.readyState = 3;
      // Code 1006 stands for an ending without a close frame.
      this.#tell("close", { code, reason, wasClean: code !== 1006 });
    }

    #tell(type: "open" | "message" | "error" | "close", details: object = {}): void {
      const event = Object.assign(new Event(type), details);
      // The `on…` handler runs before the listeners added with `addEventListener`.
      this[`on${type}`]?.(event as MessageEvent);
      this.dispatchEvent(event);
    }
  };
}

function listHeaders(headers: IncomingHttpHeaders): Record<string, string[]> {
  // Single values become lists of one, and lists such as that of `set-cookie` stay flat.
  return Object.fromEntries(Object.entries(headers).map(([name, value]) => [name, [value ?? ""].flat()]));
}

/*
 * Turns the frames that the desktop host sends into the events of a socket, and hands text and
 * close requests back to the host. A frame enters through #take, which queues an event with #emit;
 * #deliver then empties the queue from the front for as long as somebody listens. Setting an `on…`
 * property does not start delivery by itself: the next event or addEventListener does. Each way to
 * the end sets CLOSED, stops the input and leaves a close event as the last one in the queue.
 */
import { DESKTOP_SENTINELS } from "#sdk/addresses";
import type { DesktopBridge, GatewayHandle, GatewayHostFrame } from "#sdk/bridge";
import type { GatewaySocket, GatewaySocketEvents, GatewaySocketTransport } from "../platform/dashboard-platform";

export const DESKTOP_GATEWAY_URL = `${DESKTOP_SENTINELS.gateway}/ws`;

/**
 * Granted once. After that #take gives back just the bytes of each message, so that the host can
 * go on sending.
 */
const INITIAL_CREDIT_BYTES = 262_144;
const CLOSE_TIMEOUT_MS = 1_000;
/**
 * Events of every kind count, so an open event that nobody has heard uses up one place.
 */
const MAX_HELD_EVENTS = 16;
const MAX_HELD_BYTES = 1_048_576;
const OVERFLOW = { code: 1009, reason: "gateway event buffer exceeded" };

type EventName = keyof GatewaySocketEvents;
type HeldEvent = { [Name in EventName]: { name: Name; event: GatewaySocketEvents[Name] } }[EventName];
type Listener = (event: never) => void;

const CONNECTING = 0;
const OPEN = 1;
const CLOSING = 2;
const CLOSED = 3;

/**
 * Counts UTF-8 bytes, not characters: "ä" is 2. #take adds and #deliver subtracts by this same
 * measure, which brings #heldBytes back to 0 when the queue is empty.
 */
const byteLength = (text: string) => new TextEncoder().encode(text).byteLength;

/** The gateway's connection as a page sees it. The host holds the real one; events wait here until somebody listens. */
export class DesktopGatewaySocket implements GatewaySocket {
  readyState: number = CONNECTING;
  onopen: ((event: GatewaySocketEvents["open"]) => void) | null = null;
  onmessage: ((event: GatewaySocketEvents["message"]) => void) | null = null;
  onerror: ((event: GatewaySocketEvents["error"]) => void) | null = null;
  onclose: ((event: GatewaySocketEvents["close"]) => void) | null = null;

  readonly #connection: GatewayHandle;
  readonly #listeners: Record<EventName, Set<Listener>> = {
    open: new Set(),
    message: new Set(),
    error: new Set(),
    close: new Set(),
  };
  #held: HeldEvent[] = [];
  #heldBytes = 0;
  #closeTimer: ReturnType<typeof setTimeout> | undefined;
  #stopInput: (() => void) | undefined;

  constructor(connection: GatewayHandle) {
    this.#connection = connection;
    // Frames may come in before onMessage returns. A #finish at that moment finds #stopInput still
    // unset and can't detach, which is why the constructor looks at the state again afterwards.
    this.#stopInput = connection.onMessage((frame) => this.#take(frame));
    // The connection may have ended while its first frames were read.
    if (this.#isClosed) this.#detachInput();
    else connection.credit(INITIAL_CREDIT_BYTES);
  }

  get #isClosed(): boolean {
    return this.readyState === CLOSED;
  }

  /**
   * The listener may be called before this returns, with events that have waited. With open and
   * message held, a message listener alone gets nothing until open has a taker too.
   */
  addEventListener<Name extends EventName>(name: Name, listener: (event: GatewaySocketEvents[Name]) => void): void {
    this.#listeners[name]?.add(listener as Listener);
    this.#deliver();
  }

  removeEventListener<Name extends EventName>(name: Name, listener: (event: GatewaySocketEvents[Name]) => void): void {
    this.#listeners[name]?.delete(listener as Listener);
  }

  send(text: string): void {
    if (this.readyState !== OPEN) throw new Error("Gateway socket is not open");
    this.#connection.send(text);
  }

  close(code?: number, reason?: string): void {
    if (this.readyState >= CLOSING) return;
    this.readyState = CLOSING;
    // Started before the host is asked, so that a close frame or an error during that call finds a
    // timer to clear. If the host stays silent for a second, the page still gets its close event.
    this.#closeTimer = setTimeout(
      () => this.#finish(code ?? 1006, reason ?? "gateway close acknowledgement timed out"),
      CLOSE_TIMEOUT_MS,
    );
    try {
      this.#connection.close(code, reason);
    } catch {
      this.#finish(1006, "gateway close request failed");
    }
  }

  #take(frame: GatewayHostFrame): void {
    if (this.#isClosed) return;
    if (frame.type === "open") {
      this.readyState = OPEN;
      this.#emit({ name: "open", event: {} });
    } else if (frame.type === "message") {
      const bytes = byteLength(frame.data);
      this.#emit({ name: "message", event: { data: frame.data } }, bytes);
      // Credit goes back once the message is queued, not once it is heard, so credit does not
      // bound what waits here; the limits in #emit do. An overflow has closed the connection, and
      // nothing more is granted then.
      if (bytes > 0 && !this.#isClosed) this.#connection.credit(bytes);
    } else if (frame.type === "error") {
      this.#emit({ name: "error", event: { message: frame.message } });
    } else {
      this.#finish(frame.code, frame.reason);
    }
  }

  #emit(entry: HeldEvent, bytes = 0): void {
    // Checked before adding: a 17th event is too many, while exactly 1,048,576 bytes still fit. A
    // single larger message ends the connection even when somebody listens, as each event passes
    // through the queue.
    if (this.#held.length >= MAX_HELD_EVENTS || this.#heldBytes + bytes > MAX_HELD_BYTES) {
      clearTimeout(this.#closeTimer);
      // Set before the host is asked, so that #take ignores a close frame that arrives during the
      // call and the page hears of the overflow alone.
      this.readyState = CLOSED;
      try {
        this.#connection.close(OVERFLOW.code, OVERFLOW.reason);
      } catch {
        // The connection is gone already.
      }
      this.#detachInput();
      // What waited is dropped, and the close event moves to the front, where a late close
      // listener can still get it.
      this.#held = [{ name: "close", event: OVERFLOW }];
      this.#heldBytes = 0;
    } else {
      this.#held.push(entry);
      this.#heldBytes += bytes;
    }
    this.#deliver();
  }

  /** Hands events on in their order; one that nobody listens for holds back those behind it. */
  #deliver(): void {
    // The front is read anew each time, because a handler may close the socket or add a listener,
    // which runs #deliver inside this run.
    for (let next = this.#held[0]; next; next = this.#held[0]) {
      const { name, event } = next;
      const handler = this[`on${name}`] as Listener | null;
      const listeners = [...this.#listeners[name]];
      if (!handler && listeners.length === 0) return;
      // Taken off before anybody is called; an inner run would otherwise deliver the same event
      // twice.
      this.#held.shift();
      if (next.name === "message") this.#heldBytes -= byteLength(next.event.data);
      handler?.call(this, event as never);
      for (const listener of listeners) listener(event as never);
    }
    // Reached only with an empty queue, so the close event has been heard. Until then the early
    // return above keeps the listeners in place.
    if (this.#isClosed) this.#forgetListeners();
  }

  #finish(code: number, reason: string): void {
    clearTimeout(this.#closeTimer);
    // A close frame, the timer and a failed close request can all lead here; the first one wins,
    // and the page gets one close event.
    if (this.#isClosed) return;
    this.readyState = CLOSED;
    this.#detachInput();
    this.#emit({ name: "close", event: { code, reason } });
  }

  #detachInput(): void {
    this.#stopInput?.();
    this.#stopInput = undefined;
  }

  #forgetListeners(): void {
    for (const listeners of Object.values(this.#listeners)) listeners.clear();
    this.onopen = null;
    this.onmessage = null;
    this.onerror = null;
    this.onclose = null;
  }
}

/** Opens the gateway through the host, which alone knows its address. */
export function createDesktopGatewaySocketTransport(host: DesktopBridge["gateway"]): GatewaySocketTransport {
  return {
    id: "trovela-desktop-main-v1",
    async open(protocols, url) {
      // The whole string is compared, so even an added query is refused. The host gets the
      // protocols only.
      if (url !== DESKTOP_GATEWAY_URL) throw new Error("Desktop gateway destination is fixed by the main process");
      return new DesktopGatewaySocket(await host.open({ protocols }));
    },
  };
}

/*
 * Simulates the gateway connection in memory, so that tests can lose, delay, repeat or cut its
 * traffic. A socket registers with its gateway when it is built; commands reach the gateway
 * through `send`, and frames come back through `deliver`, which asks `network` when each copy
 * arrives. Sequence numbers and a short history per topic belong to the gateway, so they outlast a
 * socket and a later one can resume from them. Greeting, commands and frames all travel by
 * `setTimeout`, so a test has to let timers run before it sees their effect.
 */
import { GATEWAY_CLOSE_CODES, type GatewayCommand, type GatewayEvent, type GatewayFrame } from "#sdk/gateway";
import type { GatewaySocket, GatewaySocketEvents, GatewaySocketTransport } from "../platform/dashboard-platform";

/**
 * `seq` is the number of the last event published, 0 before the first; `history` holds the newest
 * events, oldest first.
 */
type Stream = { instance: string; seq: number; history: GatewayEvent[] };

/** What the way between page and gateway does to a frame: after how many milliseconds it arrives, each time that it does. */
export type Network = (frame: GatewayFrame) => number[];

const HISTORY_LENGTH = 5;

/** The gateway as pages on the desktop meet it, in memory. */
export class FakeGateway {
  readonly sockets = new Set<FakeSocket>();
  /**
   * From topic to the error code with which a subscribe to it is answered.
   */
  readonly refusedTopics = new Map<string, string>();
  readonly commands: GatewayCommand[] = [];
  /**
   * An empty list loses the frame, two numbers deliver it twice, and unequal delays let frames
   * overtake each other.
   */
  network: Network = () => [1];
  /** Closes each new connection with this code instead of greeting it. */
  refuseWith: number | undefined;
  readonly #streams = new Map<string, Stream>();
  /**
   * `restart` leaves this alone, so a topic that counts from 1 again does so under a stream id it
   * has not had before.
   */
  #instances = 0;

  readonly transport: GatewaySocketTransport = {
    id: "fake",
    open: async () => new FakeSocket(this),
  };

  publish(topic: string, payload?: unknown): void {
    const stream = this.#streamOf(topic);
    stream.seq += 1;
    const event: GatewayEvent = {
      type: "event",
      topic,
      seq: stream.seq,
      stream_instance_id: stream.instance,
      payload,
    };
    // Kept even when no socket has subscribed, because a later resume may ask for it.
    stream.history = [...stream.history, event].slice(-HISTORY_LENGTH);
    for (const socket of this.sockets) if (socket.topics.has(topic)) socket.deliver(event);
  }

  /** The gateway forgets what it has sent and counts anew. */
  restart(): void {
    this.#streams.clear();
    // Goes through a copy: a close listener that connects again at once adds a socket to the set,
    // and the loop would end that one too.
    for (const socket of [...this.sockets]) socket.end(1012, "service restart");
  }

  handle(socket: FakeSocket, command: GatewayCommand): void {
    this.commands.push(command);
    if (command.type === "ping") socket.deliver({ type: "pong", id: command.id });
    else if (command.type === "unsubscribe") socket.topics.delete(command.topic);
    else if (command.type === "subscribe") {
      const { id, topic } = command;
      const code = this.refusedTopics.get(topic);
      if (code) {
        socket.deliver({ type: "error", id, error: { code, message: `${topic} is refused` } });
      } else {
        socket.topics.add(topic);
        socket.deliver({ type: "ack", id, topic });
      }
    } else if (command.type === "resume") {
      const watermarks = Object.entries(command.watermarks);
      // So does the desktop's host.
      if (watermarks.length === 0) socket.end(1008, "gateway command rejected");
      // A resume only replays. Events published later reach the socket only if it has also
      // subscribed to the topic.
      for (const [topic, seq] of watermarks) this.#resume(socket, topic, seq);
    }
  }

  #resume(socket: FakeSocket, topic: string, watermark: number): void {
    const { history, instance, seq } = this.#streamOf(topic);
    // Without history the earliest is the next number to come: on a fresh stream that is 1, and a
    // watermark of 0 is then no gap.
    const earliest = history[0]?.seq ?? seq + 1;
    // After seven events the history holds 3 to 7. A watermark of 2 has missed nothing that is
    // gone; a watermark of 1 lacks event 2, so the gap is told first and 3 to 7 follow.
    if (watermark < earliest - 1) {
      socket.deliver({ type: "resume_gap", topic, earliest_seq: earliest, stream_instance_id: instance });
    }
    for (const event of history) if ((event.seq ?? 0) > watermark) socket.deliver(event);
  }

  #streamOf(topic: string): Stream {
    const known = this.#streams.get(topic);
    if (known) return known;
    const stream: Stream = { instance: `stream-${++this.#instances}`, seq: 0, history: [] };
    this.#streams.set(topic, stream);
    return stream;
  }
}

export class FakeSocket implements GatewaySocket {
  /**
   * Numbered as in WebSocket: 0 connecting, 1 open, 3 closed.
   */
  readyState = 0;
  readonly topics = new Set<string>();
  /** Neither side hears the other any more, and nobody says so. */
  isDead = false;
  readonly #gateway: FakeGateway;
  readonly #listeners: { [Name in keyof GatewaySocketEvents]: Set<(event: GatewaySocketEvents[Name]) => void> } = {
    open: new Set(),
    message: new Set(),
    error: new Set(),
    close: new Set(),
  };

  constructor(gateway: FakeGateway) {
    this.#gateway = gateway;
    // Registered before it opens, so `restart` also ends connections that are still being made.
    gateway.sockets.add(this);
    // The delay leaves the page time to add its listeners before the first event.
    setTimeout(() => {
      if (gateway.refuseWith) this.end(gateway.refuseWith, "refused");
      // A refusal has just set the state to 3, and the page may have hung up meanwhile; neither
      // gets a greeting.
      if (this.isDead || this.readyState !== 0) return;
      this.readyState = 1;
      this.#emit("open", {});
      this.#emit("message", { data: JSON.stringify({ type: "hello_ack" }) });
    }, 1);
  }

  addEventListener<Name extends keyof GatewaySocketEvents>(
    name: Name,
    listener: (event: GatewaySocketEvents[Name]) => void,
  ): void {
    this.#listeners[name].add(listener);
  }

  removeEventListener<Name extends keyof GatewaySocketEvents>(
    name: Name,
    listener: (event: GatewaySocketEvents[Name]) => void,
  ): void {
    this.#listeners[name].delete(listener);
  }

  send(text: string): void {
    setTimeout(() => {
      // Checked on arrival, not on sending: a command still on its way when the socket closes is
      // lost without an error.
      if (this.readyState === 1 && !this.isDead) this.#gateway.handle(this, JSON.parse(text));
    }, 1);
  }

  /** The page hangs up. */
  close(): void {
    // Emits nothing. Listeners hear of a close only through `end`.
    this.readyState = 3;
    this.#gateway.sockets.delete(this);
  }

  /** The gateway hangs up, or the connection breaks. */
  end(code: number = GATEWAY_CLOSE_CODES.tokenExpired, reason = ""): void {
    // Keeps the close event to one at most, and to none after the page itself has hung up.
    if (this.readyState === 3) return;
    this.close();
    this.#emit("close", { code, reason });
  }

  deliver(frame: GatewayFrame): void {
    for (const delayMs of this.#gateway.network(frame)) {
      setTimeout(() => {
        if (this.readyState === 1 && !this.isDead) this.#emit("message", { data: JSON.stringify(frame) });
      }, delayMs);
    }
  }

  #emit<Name extends keyof GatewaySocketEvents>(name: Name, event: GatewaySocketEvents[Name]): void {
    // The copy keeps a listener that is added during the event from being called for that same
    // event.
    for (const listener of [...this.#listeners[name]]) listener(event);
  }
}

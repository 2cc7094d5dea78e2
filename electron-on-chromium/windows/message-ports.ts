/*
 * Links two ports so that what one posts is emitted by the other, in a later microtask and never
 * during the call itself.
 */
import { EventEmitter } from "node:events";

/** One end of a message channel in the host. Messages wait until `start`. */
export class MessagePortMain extends EventEmitter implements Pick<Electron.MessagePortMain, "close" | "start"> {
  #peer: MessagePortMain | null = null;
  /**
   * Deliveries held back until `start`; null means started, and a second `start` then finds
   * nothing to deliver.
   */
  #waiting: (() => void)[] | null = [];

  static pair(): [MessagePortMain, MessagePortMain] {
    const [one, two] = [new MessagePortMain(), new MessagePortMain()];
    one.#peer = two;
    two.#peer = one;
    return [one, two];
  }

  postMessage(message: unknown, ports: MessagePortMain[] = []): void {
    const peer = this.#peer;
    // Copied when sent, so later changes by the sender do not show; a value that cannot be cloned
    // throws here.
    const data: unknown = structuredClone(message);
    if (peer) peer.#deliver(() => peer.emit("message", { data, ports }));
  }

  start(): void {
    const waiting = this.#waiting ?? [];
    this.#waiting = null;
    for (const deliver of waiting) queueMicrotask(deliver);
  }

  close(): void {
    const peer = this.#peer;
    if (!peer) return;
    // Both ends are unlinked, so later posts from either go nowhere and closing again does
    // nothing.
    this.#peer = null;
    peer.#peer = null;
    // What was sent before is read first.
    queueMicrotask(() => peer.emit("close"));
  }

  #deliver(deliver: () => void): void {
    if (this.#waiting) this.#waiting.push(deliver);
    else queueMicrotask(deliver);
  }
}

export class MessageChannelMain implements Record<keyof Electron.MessageChannelMain, MessagePortMain> {
  readonly port1: MessagePortMain;
  readonly port2: MessagePortMain;

  constructor() {
    [this.port1, this.port2] = MessagePortMain.pair();
  }
}

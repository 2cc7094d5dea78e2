/*
 * Turns the events of a host port into DOM events and passes calls straight through to that port.
 */
import type { MessagePortMain } from "./message-ports";

/** A message port as pages know it, for a window's script that runs beside the host. */
export class InProcessPort extends EventTarget {
  #onmessage: ((event: Event) => void) | null = null;

  constructor(private readonly port: MessagePortMain) {
    super();
    port.on("message", ({ data }) => {
      const event = Object.assign(new Event("message"), { data });
      this.#onmessage?.(event);
      this.dispatchEvent(event);
    });
    port.on("close", () => this.dispatchEvent(new Event("close")));
  }

  get onmessage() {
    return this.#onmessage;
  }

  set onmessage(listener: ((event: Event) => void) | null) {
    this.#onmessage = listener;
    // Setting the property starts the port, as in browsers; with `addEventListener` alone,
    // messages wait until `start` is called.
    this.port.start();
  }

  postMessage(message: unknown): void {
    this.port.postMessage(message);
  }

  start(): void {
    this.port.start();
  }

  close(): void {
    this.port.close();
  }
}

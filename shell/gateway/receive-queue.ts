import { HOST_STREAM_BUFFER_BYTES, utf8Length } from "#sdk/bridge";

/** What a page may leave unread: a burst after a long sleep fits, a page that hangs does not fill the memory. */
const MAX_QUEUED_BYTES = 8_388_608;

/** Hands the gateway's messages to the page in their order, as far as the page has given credit. */
export class ReceiveQueue {
  readonly #deliver: (data: string) => void;
  #waiting: { data: string; size: number }[] = [];
  #waitingBytes = 0;
  #credit = 0;

  constructor(deliver: (data: string) => void) {
    this.#deliver = deliver;
  }

  grant(bytes: number): void {
    this.#credit = Math.min(HOST_STREAM_BUFFER_BYTES, this.#credit + bytes);
    this.#flush();
  }

  /** False when the page is too far behind to take it. */
  offer(data: string): boolean {
    const size = utf8Length(data);
    if (this.#waitingBytes + size > MAX_QUEUED_BYTES) return false;
    this.#waiting.push({ data, size });
    this.#waitingBytes += size;
    this.#flush();
    return true;
  }

  clear(): void {
    this.#waiting = [];
  }

  #flush(): void {
    for (let next = this.#waiting[0]; next && next.size <= this.#credit; next = this.#waiting[0]) {
      this.#waiting.shift();
      this.#waitingBytes -= next.size;
      this.#credit -= next.size;
      this.#deliver(next.data);
    }
  }
}

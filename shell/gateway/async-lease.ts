type Waiter = { signal: AbortSignal; admit: () => void };

/** Something that one holder at a time may use; the others wait in the order they came. */
export class AsyncLease {
  #isHeld = false;
  readonly #waiting = new Set<Waiter>();

  /** Resolves with the function that gives the lease back, or fails once the signal fires. */
  async acquire(signal: AbortSignal): Promise<() => void> {
    signal.throwIfAborted();
    if (this.#isHeld) await this.#wait(signal);
    this.#isHeld = true;
    let isReleased = false;
    return () => {
      if (isReleased) return;
      isReleased = true;
      this.#passOn();
    };
  }

  #wait(signal: AbortSignal): Promise<void> {
    return new Promise((resolve, reject) => {
      const giveUp = () => {
        this.#waiting.delete(waiter);
        reject(signal.reason);
      };
      const admit = () => {
        signal.removeEventListener("abort", giveUp);
        resolve();
      };
      const waiter = { signal, admit };
      this.#waiting.add(waiter);
      signal.addEventListener("abort", giveUp, { once: true });
    });
  }

  /** Stays held when somebody waits, so that nobody can come in between. */
  #passOn(): void {
    const [next] = this.#waiting;
    if (!next) {
      this.#isHeld = false;
      return;
    }
    this.#waiting.delete(next);
    next.admit();
  }
}

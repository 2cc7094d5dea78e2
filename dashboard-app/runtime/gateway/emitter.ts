/**
 * Keeps one set of listeners per event name and calls them synchronously in the order they were
 * added, so a listener that throws stops those after it.
 */
type Listener<Payload> = (payload: Payload) => void;

/** Calls the listeners of named events. */
export class Emitter<Events extends object> {
  readonly #listeners = new Map<keyof Events, Set<Listener<never>>>();

  /** Returns the function that removes the listener. */
  on<Name extends keyof Events>(name: Name, listener: Listener<Events[Name]>): () => void {
    const listeners = this.#listeners.get(name) ?? new Set();
    this.#listeners.set(name, listeners.add(listener));
    return () => listeners.delete(listener);
  }

  off<Name extends keyof Events>(name: Name, listener: Listener<Events[Name]>): void {
    this.#listeners.get(name)?.delete(listener);
  }

  emit<Name extends keyof Events>(name: Name, payload: Events[Name]): void {
    // The copy fixes who is called: listeners added or removed during an emit count from the next
    // one.
    for (const listener of [...(this.#listeners.get(name) ?? [])]) (listener as Listener<Events[Name]>)(payload);
  }

  removeAllListeners(): void {
    this.#listeners.clear();
  }
}

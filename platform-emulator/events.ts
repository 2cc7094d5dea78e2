export type PlatformEvent = { topic: string; payload: unknown };

/** Carries what happens from the services to the gateway. Topics are those of the gateway, payloads plain JSON. */
export type EventBus = {
  publish: (topic: string, payload: unknown) => void;
  /** Returns the function that ends it. */
  subscribe: (listener: (event: PlatformEvent) => void) => () => void;
};

export function createEventBus(): EventBus {
  const listeners = new Set<(event: PlatformEvent) => void>();
  return {
    publish: (topic, payload) => {
      for (const listener of listeners) listener({ topic, payload });
    },
    subscribe: (listener) => {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
  };
}

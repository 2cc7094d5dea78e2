/*
 * Holds the registered handlers in a map, so that a test can invoke them by channel name with an
 * empty object as the event.
 */
import type { DESKTOP_IPC_CHANNELS } from "#sdk/bridge";
import type { HostChannels } from "#shell/channels";

type Listener = (event: never, ...args: unknown[]) => unknown;

/** Channels without a window: `call` does what the page's request would. */
export function createTestChannels() {
  const handlers = new Map<string, Listener>();
  const ipc = {
    handle: (channel: string, listener: Listener) => void handlers.set(channel, listener),
    removeHandler: (channel: string) => void handlers.delete(channel),
  } as unknown as HostChannels;
  return {
    ipc,
    handlers,
    // Being async, it turns a handler's immediate throw into a rejection; a channel without
    // handler gives undefined.
    call: async (channel: (typeof DESKTOP_IPC_CHANNELS)[keyof typeof DESKTOP_IPC_CHANNELS], ...args: unknown[]) =>
      handlers.get(channel)?.({} as never, ...args),
  };
}

import type { IpcMain, IpcMainInvokeEvent } from "electron";
import type { BridgeAnswer } from "#sdk/bridge";

/** Where handlers of the page's messages are registered. */
export type HostChannels = Pick<IpcMain, "handle" | "removeHandler" | "on" | "removeListener">;

/**
 * The host's channels. A handler answers or throws; the page gets the very message that was thrown, which the plain
 * channel would bury in a sentence of its own.
 */
export function createHostChannels(ipc: HostChannels): HostChannels {
  const channels: HostChannels = {
    handle(channel, listener) {
      ipc.handle(channel, (event, ...args) => answer(() => listener(event, ...args)));
    },
    removeHandler: (channel) => ipc.removeHandler(channel),
    on(channel, listener) {
      ipc.on(channel, listener);
      return ipc as IpcMain;
    },
    removeListener(channel, listener) {
      ipc.removeListener(channel, listener);
      return ipc as IpcMain;
    },
  };
  return channels;
}

async function answer(work: () => unknown): Promise<BridgeAnswer> {
  try {
    return { ok: true, value: await work() };
  } catch (error) {
    return { ok: false, message: error instanceof Error ? error.message : "Desktop request failed" };
  }
}

export type RequestHandler = (event: IpcMainInvokeEvent, ...args: unknown[]) => unknown;

/** Registers a group of request handlers. Returns the function that removes them all. */
export function registerRequestHandlers(ipc: HostChannels, handlers: Record<string, RequestHandler>): () => void {
  for (const [channel, handler] of Object.entries(handlers)) ipc.handle(channel, handler);
  return () => {
    for (const channel of Object.keys(handlers)) ipc.removeHandler(channel);
  };
}

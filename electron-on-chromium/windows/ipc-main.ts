/*
 * Adds a table of invoke handlers, at most one for each channel, to an emitter for plain messages.
 * Whoever answers an invoke fetches the handler with `handlerFor` and calls it.
 */
import { EventEmitter } from "node:events";

type InvokeHandler = (event: Electron.IpcMainInvokeEvent, ...args: unknown[]) => unknown;

/** The host's handlers for what pages ask. */
export class IpcMain extends EventEmitter implements Pick<Electron.IpcMain, "handle" | "handleOnce" | "removeHandler"> {
  readonly #handlers = new Map<string, InvokeHandler>();

  handle(channel: string, handler: InvokeHandler): void {
    if (this.#handlers.has(channel)) {
      throw new Error(`Attempted to register a second handler for '${channel}'`);
    }
    this.#handlers.set(channel, handler);
  }

  handleOnce(channel: string, handler: InvokeHandler): void {
    this.handle(channel, (event, ...args) => {
      // Removed before it runs: a second invoke that arrives during a slow answer finds no
      // handler, and the handler may register a successor.
      this.removeHandler(channel);
      return handler(event, ...args);
    });
  }

  removeHandler(channel: string): void {
    this.#handlers.delete(channel);
  }

  handlerFor(channel: string): InvokeHandler | undefined {
    return this.#handlers.get(channel);
  }
}

/** Hears every window's messages; a window's own `webContents.ipc` comes first. */
export const ipcMain = new IpcMain();

/*
 * Gives each window's contents an identity, a main frame and a message channel, and leaves loading
 * and sending to subclasses. A subclass passes what its page says to `hearMessage` or
 * `answerInvoke`. A plain message reaches the listeners of both the contents' own `ipc` and the
 * shared `ipcMain`, while an invoke is answered by a single handler.
 */
import { EventEmitter } from "node:events";
import { originOf } from "../addresses";
import type { Session } from "../network/session";
import { IpcMain, ipcMain } from "./ipc-main";
import type { MessagePortMain } from "./message-ports";

export type WindowOpenHandler = Parameters<Electron.WebContents["setWindowOpenHandler"]>[0];

/** What a window's preferences say that concerns its page. */
export type PagePreferences = { preload?: string; additionalArguments?: string[]; session: Session };

/** The frame that a window's messages come from. Embedded frames have no bridge script and so never send any. */
export class MainFrame {
  url = "";
  readonly parent = null;
  readonly detached = false;
  readonly processId: number;
  readonly routingId = 1;
  readonly frameTreeNodeId: number;
  readonly frames: MainFrame[] = [];

  constructor(id: number) {
    // Both numbers are the id of the contents, not a process id of the operating system.
    this.processId = id;
    this.frameTreeNodeId = id;
  }

  get origin(): string {
    return originOf(this.url);
  }

  get top(): MainFrame {
    return this;
  }

  isDestroyed(): boolean {
    return false;
  }
}

let lastId = 0;

/** What every window's contents share, shown by a browser page or not. */
export abstract class Contents extends EventEmitter {
  /**
   * Must stay above `mainFrame`, whose initializer reads it: fields are set in the order they are
   * written.
   */
  readonly id = ++lastId;
  readonly ipc = new IpcMain();
  readonly mainFrame = new MainFrame(this.id);
  readonly session: Session;
  protected destroyed = false;
  protected windowOpenHandler: WindowOpenHandler = () => ({ action: "deny" });

  constructor(protected readonly preferences: PagePreferences) {
    super();
    this.session = preferences.session;
    // Zero lifts Node's limit, which otherwise warns once an event has more than ten listeners.
    this.setMaxListeners(0);
  }

  abstract loadURL(url: string): Promise<void>;
  abstract close(): void;
  abstract postMessage(channel: string, message: unknown, transfer?: MessagePortMain[]): void;
  abstract send(channel: string, ...args: unknown[]): void;

  /** Whether the page lets itself be closed or loaded anew. */
  async mayUnload(): Promise<boolean> {
    return true;
  }

  getURL(): string {
    return this.mainFrame.url;
  }

  isDestroyed(): boolean {
    return this.destroyed;
  }

  setWindowOpenHandler(handler: WindowOpenHandler): void {
    this.windowOpenHandler = handler;
  }

  protected hearMessage(channel: string, args: unknown[], ports: MessagePortMain[]): void {
    // Both emitters get the same object, so what a listener on `ipc` sets on it, such as
    // `returnValue`, is seen by those on `ipcMain`.
    const event = {
      ...this.#source(),
      ports,
      returnValue: undefined,
      reply: (answerChannel: string, ...answer: unknown[]) => this.send(answerChannel, ...answer),
    };
    this.ipc.emit(channel, event, ...args);
    ipcMain.emit(channel, event, ...args);
  }

  protected async answerInvoke(channel: string, args: unknown[]): Promise<unknown> {
    const handler = this.ipc.handlerFor(channel) ?? ipcMain.handlerFor(channel);
    // In an async method this becomes a rejected promise, so the caller handles a missing handler
    // like one that failed.
    if (!handler) throw new Error(`No handler registered for '${channel}'`);
    return handler(this.#source() as unknown as Electron.IpcMainInvokeEvent, ...args);
  }

  #source() {
    return { type: "frame", sender: this, senderFrame: this.mainFrame, processId: this.id, frameId: 1 };
  }
}

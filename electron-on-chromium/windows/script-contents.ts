/*
 * Runs a bridge script in a `node:vm` context inside the host, without a browser page. `loadURL`
 * takes the address through the session's filters and fetches it, then `#run` starts the script,
 * and only afterwards are the load events emitted. Messages to the script go through an emitter
 * that each run replaces; messages from it go straight to the methods of this object. Arguments
 * are cloned in both directions, as if they crossed between processes.
 */
import { EventEmitter } from "node:events";
import { readFileSync } from "node:fs";
import { createContext, runInContext } from "node:vm";
import { originOf } from "../addresses";
import { hostEvent } from "../host-event";
import { Contents } from "./contents";
import { InProcessPort } from "./in-process-port";
import type { MessagePortMain } from "./message-ports";
import { createWebSocketClass } from "./page-web-socket";

/**
 * A new context has the language's own objects but none of Node's globals, so the script finds
 * only what is listed here or added in `#run`.
 */
const PAGE_GLOBALS = {
  AbortController,
  AbortSignal,
  Blob,
  DOMException,
  Event,
  EventTarget,
  TextDecoder,
  TextEncoder,
  URL,
  clearInterval,
  clearTimeout,
  console,
  performance,
  queueMicrotask,
  setInterval,
  setTimeout,
  structuredClone,
};

/**
 * The contents of a hidden window that only runs its bridge script: a context of its own inside the host. Chromium tells
 * nobody with which status a server refused a WebSocket, so here the script's sockets are Node's.
 */
export class ScriptContents extends Contents {
  #renderer = new EventEmitter();

  async loadURL(url: string): Promise<void> {
    const { webRequest, protocol } = this.session;
    const request = {
      id: 0,
      url,
      method: "GET",
      resourceType: "mainFrame",
      webContentsId: this.id,
      timestamp: Date.now(),
    };
    const { cancel } = await webRequest.beforeRequest(request);
    // A request cancelled at the first filter does not reach the second; both cases fail with the
    // same error.
    const sending = cancel ? { cancel } : await webRequest.beforeSendHeaders({ ...request, requestHeaders: {} });
    if (sending.cancel) throw new Error(`ERR_BLOCKED_BY_CLIENT loading '${url}'`);
    // `URL` gives the scheme with its colon, so `app:` is cut to `app`.
    const isHandled = protocol.isProtocolHandled(new URL(url).protocol.slice(0, -1));
    const response = isHandled ? await protocol.answer(new Request(url)) : await fetch(url);
    const responseHeaders = Object.fromEntries([...response.headers].map(([name, value]) => [name, [value]]));
    const statusLine = `HTTP/1.1 ${response.status} ${response.statusText}`;
    await webRequest.headersReceived({ ...request, statusCode: response.status, statusLine, responseHeaders } as never);
    // Nothing uses the text, but reading it makes the load fail if the body breaks off midway.
    await response.text();
    // The window may have been closed during the awaits above; its script must not start then.
    if (this.destroyed) throw new Error(`ERR_ABORTED loading '${url}'`);
    // Set before `#run`, which derives the script's `location` and its sockets' origin from it.
    this.mainFrame.url = url;
    this.#run();
    this.emit("did-navigate", hostEvent({}), url, response.status, response.statusText);
    // By now the script has run, so listeners it added straight away hear what the host sends on
    // this event.
    this.emit("dom-ready", hostEvent({}));
    this.emit("did-finish-load");
  }

  send(channel: string, ...args: unknown[]): void {
    this.#renderer.emit(channel, { ports: [] }, ...structuredClone(args));
  }

  postMessage(channel: string, message: unknown, transfer: MessagePortMain[] = []): void {
    // Ports are not cloned with the message: they are wrapped and travel in the event.
    const ports = transfer.map((port) => new InProcessPort(port));
    this.#renderer.emit(channel, { ports }, structuredClone(message));
  }

  close(): void {
    if (this.destroyed) return;
    // Marked before the event, so that a listener calling `close` again does nothing.
    this.destroyed = true;
    this.emit("destroyed");
  }

  #run(): void {
    const { preload, additionalArguments = [] } = this.preferences;
    if (!preload) return;
    const WebSocket = createWebSocketClass({
      webContentsId: this.id,
      session: this.session,
      origin: originOf(this.mainFrame.url),
      onLogin: (status) => {
        const { hostname, port } = new URL(this.mainFrame.url);
        // Status 407 is a proxy asking for a login, 401 the server itself.
        const details = { isProxy: status === 407, scheme: "basic", host: hostname, port: Number(port), realm: "" };
        this.emit("login", hostEvent({}), { url: this.mainFrame.url }, details, () => {});
      },
    });
    // A new emitter for each load: listeners of the former script hear nothing more.
    this.#renderer = new EventEmitter();
    // A fresh object for each run, so that names the script adds do not stay in `PAGE_GLOBALS` for
    // the next.
    const page: Record<string, unknown> = { ...PAGE_GLOBALS, WebSocket, location: new URL(this.mainFrame.url) };
    page.window = page;
    page.self = page;
    // The file is read anew at each run. The wrapper takes up the first line, so places in stack
    // traces lie one line further down than in the file.
    const run = runInContext(
      `(function (require, process, module, exports) {\n${readFileSync(preload, "utf8")}\n})`,
      createContext(page),
      { filename: preload },
    );
    const module = { exports: {} };
    const argv = [process.execPath, "--type=renderer", ...additionalArguments];
    run(this.#require, { argv, platform: process.platform, type: "renderer", sandboxed: true }, module, module.exports);
  }

  readonly #require = (name: string) => {
    if (name !== "electron") throw new Error(`module not found: ${name}`);
    // Held for as long as this `ipcRenderer` lives: a listener that an old script adds late still
    // lands on the old emitter.
    const renderer = this.#renderer;
    const ipcRenderer = {
      on: (channel: string, listener: (...args: unknown[]) => void) => renderer.on(channel, listener),
      once: (channel: string, listener: (...args: unknown[]) => void) => renderer.once(channel, listener),
      off: (channel: string, listener: (...args: unknown[]) => void) => renderer.off(channel, listener),
      removeListener: (channel: string, listener: (...args: unknown[]) => void) => renderer.off(channel, listener),
      send: (channel: string, ...args: unknown[]) => this.hearMessage(channel, structuredClone(args), []),
      invoke: (channel: string, ...args: unknown[]) => this.answerInvoke(channel, structuredClone(args)),
    };
    // The script has no page beside it to receive an api, so exposing one does nothing.
    return { ipcRenderer, contextBridge: { exposeInMainWorld: () => {} } };
  };
}

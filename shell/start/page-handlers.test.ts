/*
 * Checks that a page's handlers answer nobody but the window's own top frame at an accepted
 * origin, and that disposing removes them all. attachToWindow runs the real attachPageHandlers
 * against a fake ipcMain that records what is registered. The tests then call those listeners
 * directly, with events whose sender and frame they choose.
 */
import { EventEmitter } from "node:events";
import { expect, it, vi } from "vitest";
import { APP_ORIGIN } from "#sdk/addresses";
import { DESKTOP_IPC_CHANNELS, type DesktopIpcChannel } from "#sdk/bridge";
import { attachPageHandlers } from "./page-handlers";

type Listener = (event: unknown, ...args: unknown[]) => unknown;

/**
 * These go from the host to the page, so there is no inbound listener to test.
 */
const hostEvents: DesktopIpcChannel[] = ["authSessionChanged", "nativeNavigationRequested", "updateStatusChanged"];
/**
 * These are answered through the port that comes with the event, so a refusal shows up as a
 * message on the port and not as a return value.
 */
const portStreams: DesktopIpcChannel[] = ["filesOpen", "gatewayOpen", "networkOpen"];

function attachToWindow() {
  const ipcMain = Object.assign(new EventEmitter(), {
    handlers: new Map<string, Listener>(),
    // Request handlers land in the map and plain listeners in the emitter, so both kinds can be
    // looked up and counted.
    handle(channel: string, listener: Listener) {
      ipcMain.handlers.set(channel, listener);
    },
    removeHandler: (channel: string) => ipcMain.handlers.delete(channel),
  });
  const webContents = {};
  const handlers = attachPageHandlers({
    electron: { app: { isPackaged: true }, ipcMain, session: { fromPartition: vi.fn() } },
    folders: { scripts: "", pages: "" },
    services: {
      config: { rendererOrigins: new Set([APP_ORIGIN]), apiBaseUrl: new URL("https://api.trovela.example") },
      network: {},
      updates: { onStatusChanged: () => vi.fn() },
    },
    sessionChanges: {},
    window: { isDestroyed: () => false, webContents },
    dashboard: {},
  } as never);
  return { ipcMain, webContents, handlers };
}

/**
 * Each case below departs from this frame or from the window's own sender in a single respect, so
 * that one check alone has to refuse it.
 */
const ownFrame = { parent: null, url: `${APP_ORIGIN}/de` };

it.each([
  { name: "a second window", own: false, senderFrame: ownFrame },
  { name: "an embedded frame", own: true, senderFrame: { ...ownFrame, parent: ownFrame } },
  { name: "a foreign origin", own: true, senderFrame: { parent: null, url: "https://dashboard.trovela.example/" } },
  { name: "a frame that has gone", own: true, senderFrame: null },
])("refuses $name on every channel", async ({ own, senderFrame }) => {
  const { ipcMain, webContents } = attachToWindow();
  const sender = own ? webContents : {};
  const inbound = Object.keys(DESKTOP_IPC_CHANNELS) as DesktopIpcChannel[];
  for (const name of inbound.filter((channel) => !hostEvents.includes(channel))) {
    const channel = DESKTOP_IPC_CHANNELS[name];
    if (portStreams.includes(name)) {
      const port = Object.assign(new EventEmitter(), { postMessage: vi.fn(), close: vi.fn(), start: vi.fn() });
      ipcMain.emit(channel, { sender, senderFrame, ports: [port] }, {});
      // The channel name is passed along so that a failure in this loop tells which channel it
      // was.
      expect(port.postMessage.mock.calls[0], name).toMatchObject([{ type: "error" }]);
      expect(port.close, name).toHaveBeenCalled();
    } else {
      const answer = await ipcMain.handlers.get(channel)?.({ sender, senderFrame });
      expect(answer, name).toEqual({ ok: false, message: "Desktop bridge sender is not trusted" });
    }
  }
});

it("leaves no handler behind when the window closes", () => {
  const { ipcMain, handlers } = attachToWindow();
  // Adds the request handlers to the channels that have plain listeners. The number changes with
  // every channel that is added or taken away.
  expect(ipcMain.handlers.size + ipcMain.eventNames().length).toBe(21);
  handlers.dispose();
  expect(ipcMain.handlers.size + ipcMain.eventNames().length).toBe(0);
});

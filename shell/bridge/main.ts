/*
 * Binds the bridge to Electron's IPC and exposes it to the page's world, then suppresses auxiliary
 * clicks in the capture phase.
 */
import { contextBridge, ipcRenderer } from "electron";
import { createDesktopBridge } from "./create-bridge";
import type { PagePort } from "./port-handles";

contextBridge.exposeInMainWorld(
  "trovela",
  createDesktopBridge({
    invoke: (channel, ...args) => ipcRenderer.invoke(channel, ...args),
    openPort(channel, request) {
      const { port1, port2 } = new MessageChannel();
      // The second port is transferred to the host along with the request; the page's side keeps
      // the first.
      ipcRenderer.postMessage(channel, request, [port2]);
      return port1 as unknown as PagePort;
    },
    subscribe(channel, listener) {
      // Drops Electron's event object, and gives removal the same function reference that was
      // registered.
      const receive = (_event: unknown, payload: unknown) => listener(payload);
      ipcRenderer.on(channel, receive);
      return () => {
        ipcRenderer.removeListener(channel, receive);
      };
    },
    processArguments: process.argv,
    platform: process.platform,
  }),
);

// A middle click would open the link in a window of its own.
(globalThis as unknown as EventTarget).addEventListener("auxclick", (event) => event.preventDefault(), true);

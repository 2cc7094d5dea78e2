/*
 * Gives the page its `sample` object: a start argument, calls to the main process and an echo
 * port.
 */
import { contextBridge, ipcRenderer } from "electron";

contextBridge.exposeInMainWorld("sample", {
  argument: process.argv.find((argument) => argument.startsWith("--sample=")),
  invoke: (channel: string, ...args: unknown[]) => ipcRenderer.invoke(channel, ...args),
  openEcho() {
    const { port1, port2 } = new MessageChannel();
    ipcRenderer.postMessage("echo", null, [port2]);
    // Listeners added with addEventListener don't start a port, unlike `onmessage`.
    port1.start();
    return {
      send: (data: unknown) => port1.postMessage(data),
      onMessage: (listener: (data: unknown) => void) => port1.addEventListener("message", ({ data }) => listener(data)),
    };
  },
});

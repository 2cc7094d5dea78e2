/*
 * Waits for the first port message, and starts the worker on its port if it brings exactly one.
 */
import { ipcRenderer } from "electron";
import { WORKER_PORT_CHANNEL } from "./frames";
import { type BrowserSocket, runGatewayWorker, type WorkerPort } from "./run-worker";

declare const WebSocket: new (url: string, protocols: string[]) => BrowserSocket;

ipcRenderer.once(WORKER_PORT_CHANNEL, ({ ports }) => {
  const [port] = ports;
  if (!port || ports.length > 1) return;
  runGatewayWorker(port as unknown as WorkerPort, (url, protocols) => new WebSocket(url, protocols));
});

/*
 * Opens a socket for each address received through a port and reports its events back.
 */
import { ipcRenderer } from "electron";

ipcRenderer.on("port", ({ ports: [port] }) => {
  if (!port) return;
  port.onmessage = ({ data: { url } }) => {
    const socket = new WebSocket(url, ["json.v1"]);
    socket.onmessage = ({ data }) => {
      port.postMessage({ type: "message", data });
      try {
        // Scripts may close only with 1000 or 3000 to 4999, so this throws.
        socket.close(1009);
      } catch (error) {
        port.postMessage({ type: "refused", name: (error as Error).name });
        socket.close(1000, "done");
      }
    };
    socket.onclose = ({ code, reason }) => port.postMessage({ type: "close", code, reason });
  };
});

/*
 * Opens a socket to the gateway by the first means at hand, and helps callers to listen to it and
 * close it. A transport from the options comes first, then a factory from the options, then the
 * WebSocket of the environment.
 */
import { GATEWAY_AUTH_SUBPROTOCOL, GATEWAY_SUBPROTOCOL } from "#sdk/gateway";
import type { GatewaySocket, GatewaySocketEvents } from "../platform/dashboard-platform";
import { type GatewayOptions, normalizeGatewayUrl } from "./gateway-options";

export async function openGatewaySocket(options: GatewayOptions, token: string): Promise<GatewaySocket> {
  const { socketTransport, webSocketFactory, protocols: asked } = options;
  const url = normalizeGatewayUrl(options.url);
  const standard = socketTransport ? GATEWAY_SUBPROTOCOL : GATEWAY_AUTH_SUBPROTOCOL;
  // An empty list counts as no wish, so the standard protocol is offered then too.
  const protocols = asked?.length ? asked : [standard];
  if (socketTransport) return socketTransport.open(protocols, url);
  // Of the three ways, this one alone is handed the token.
  if (webSocketFactory) return webSocketFactory({ url, protocols, token });
  if (typeof WebSocket === "undefined") throw new Error("WebSocket not available in this environment");
  return new WebSocket(url, protocols);
}

type SocketListeners = { [Name in keyof GatewaySocketEvents]: (event: GatewaySocketEvents[Name]) => void };

/** Returns the function that removes the listeners. */
export function listenToSocket(socket: GatewaySocket, { open, message, error, close }: SocketListeners): () => void {
  socket.addEventListener("open", open);
  socket.addEventListener("message", message);
  socket.addEventListener("error", error);
  socket.addEventListener("close", close);
  // Removal works by identity, so it has to use the same function objects that were added above.
  return () => {
    socket.removeEventListener("open", open);
    socket.removeEventListener("message", message);
    socket.removeEventListener("error", error);
    socket.removeEventListener("close", close);
  };
}

export function closeQuietly(socket: GatewaySocket, code: number, reason: string): void {
  try {
    socket.close(code, reason);
  } catch {
    // It is gone already.
  }
}

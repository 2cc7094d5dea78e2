/*
 * Listens for the page's request to open the gateway and turns an accepted one, with the message
 * port it carries, into a GatewayConnection. The `connection` variable is the only state here:
 * acceptance fills it, the callback given to the connection empties it, and while it is filled
 * further requests are refused. Refusals go back over the request's own port.
 */
import type { IpcMainEvent, MessagePortMain } from "electron";
import { DESKTOP_IPC_CHANNELS, type GatewayHostFrame, hasOnlyKeys, isRecord } from "#sdk/bridge";
import { GATEWAY_SUBPROTOCOL } from "#sdk/gateway";
import type { AssertSender, HostChannels } from "#shell/channels";
import { GatewayConnection, type GatewayServices } from "./gateway-connection";

export type GatewayProxyOptions = GatewayServices & { ipc: HostChannels; assertSender: AssertSender };

export type GatewayProxy = {
  /** Ends the connection, because the session changes. */
  reset(): void;
  /** Ends it and takes no more. */
  dispose(): void;
};

/** Gives the main window's page its one connection to the realtime gateway. Opening it again is the page's work. */
export function createGatewayProxy({ ipc, assertSender, ...services }: GatewayProxyOptions): GatewayProxy {
  let connection: GatewayConnection | undefined;

  const listen = (event: IpcMainEvent, request: unknown) => {
    const [port] = event.ports;
    // An answer needs exactly one port to travel on, so a request with none or several is dropped
    // without a word.
    if (!port || event.ports.length > 1) return;
    let epoch: number;
    try {
      assertSender(event);
      assertOpenRequest(request);
      // Capturing can throw while the session is in transition; inside the try, that is answered
      // like a malformed request.
      epoch = services.sessionEpoch.capture();
    } catch {
      reject(port, "The gateway request was rejected");
      return;
    }
    if (connection) {
      reject(port, "A gateway connection is already active");
      return;
    }
    connection = new GatewayConnection(services, port, epoch, () => {
      connection = undefined;
    });
  };
  ipc.on(DESKTOP_IPC_CHANNELS.gatewayOpen, listen);

  return {
    // The listener stays, and `connection` is emptied by the connection's own callback, so the
    // page can open anew.
    reset: () => connection?.close(1000, "session scope changed"),
    dispose() {
      ipc.removeListener(DESKTOP_IPC_CHANNELS.gatewayOpen, listen);
      connection?.close(1000, "application shutdown");
    },
  };
}

function assertOpenRequest(request: unknown): void {
  const protocols = isRecord(request) && hasOnlyKeys(request, ["protocols"]) ? request.protocols : undefined;
  if (Array.isArray(protocols) && protocols.length === 1 && protocols[0] === GATEWAY_SUBPROTOCOL) return;
  throw new Error("Gateway open request is invalid");
}

/** The page tries again only after a "close". */
function reject(port: MessagePortMain, message: string): void {
  const frames: GatewayHostFrame[] = [
    { type: "error", message },
    { type: "close", code: 1008, reason: message },
  ];
  for (const frame of frames) port.postMessage(frame);
  port.close();
}

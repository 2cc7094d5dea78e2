import { WebSocket } from "ws";
import { GATEWAY_SUBPROTOCOL, type GatewayCommand, type GatewayEvent, type GatewayFrame } from "#sdk/gateway";

type Options = { protocol?: string; headers?: Record<string, string> };

/** A connection to the platform's gateway that remembers what it hears. */
export function openGateway({ origin }: { origin: string }, { protocol = GATEWAY_SUBPROTOCOL, headers }: Options = {}) {
  const socket = new WebSocket(`${origin.replace("http", "ws")}/ws`, protocol, { headers });
  const frames: GatewayFrame[] = [];
  const waiting = new Set<() => void>();
  socket.on("message", (data) => {
    frames.push(JSON.parse(String(data)));
    for (const check of waiting) check();
  });
  const ended = new Promise<number>((resolve) => {
    socket.on("error", () => {});
    socket.on("unexpected-response", (_request, { statusCode }) => resolve(statusCode ?? 0));
    socket.on("close", resolve);
  });

  return {
    frames,
    /** Tells the close code, or the status of a refused upgrade. */
    ended,
    opened: new Promise((resolve) => socket.on("open", resolve)),
    send: (command: GatewayCommand) => socket.send(JSON.stringify(command)),
    close: () => socket.close(),
    /** The first frame of a kind, as soon as it is there. */
    hears: <Type extends GatewayFrame["type"]>(type: Type) =>
      new Promise<Extract<GatewayFrame, { type: Type }>>((resolve) => {
        const check = () => {
          const found = frames.find((frame) => frame.type === type);
          if (!found) return;
          waiting.delete(check);
          resolve(found as Extract<GatewayFrame, { type: Type }>);
        };
        waiting.add(check);
        check();
      }),
    events: () => frames.filter((frame): frame is GatewayEvent => frame.type === "event"),
  };
}

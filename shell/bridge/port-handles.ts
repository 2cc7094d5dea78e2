import {
  type GatewayHandle,
  type GatewayHostFrame,
  type GatewayPortFrame,
  HOST_STREAM_BUFFER_BYTES,
  type HostStreamFrame,
  MAX_GATEWAY_FRAME_BYTES,
  type StreamControlFrame,
  type StreamHandle,
  utf8Length,
} from "#sdk/bridge";

/** The page's end of a message channel, as far as a handle needs it. */
export type PagePort = {
  postMessage(message: unknown): void;
  start(): void;
  onmessage: ((event: { data: unknown }) => void) | null;
};

/** What a page holds of one request: it can ask for more, stop, and listen. The port itself stays here. */
export function createStreamHandle(port: PagePort): StreamHandle<HostStreamFrame> {
  const post = (frame: StreamControlFrame) => port.postMessage(frame);
  return {
    cancel: () => post({ type: "cancel" }),
    credit: (bytes) => post({ type: "credit", bytes: checkCredit(bytes, "Stream") }),
    onMessage: listenersOf<HostStreamFrame>(port),
  };
}

/** What a page holds of the gateway connection. */
export function createGatewayHandle(port: PagePort): GatewayHandle {
  const post = (frame: GatewayPortFrame) => port.postMessage(frame);
  return {
    close: (code, reason) => post({ type: "close", code, reason }),
    credit: (bytes) => post({ type: "credit", bytes: checkCredit(bytes, "Gateway") }),
    onMessage: listenersOf<GatewayHostFrame>(port),
    send(text) {
      if (typeof text !== "string" || utf8Length(text) > MAX_GATEWAY_FRAME_BYTES) {
        throw new Error("Gateway frame is invalid or too large");
      }
      post({ type: "send", data: text });
    },
  };
}

function checkCredit(bytes: number, name: string): number {
  if (Number.isSafeInteger(bytes) && bytes >= 1 && bytes <= HOST_STREAM_BUFFER_BYTES) return bytes;
  throw new Error(`${name} credit must be between 1 byte and 1 MiB`);
}

function listenersOf<Frame>(port: PagePort) {
  const listeners = new Set<(frame: Frame) => void>();
  let isStarted = false;
  port.onmessage = ({ data }) => {
    for (const listener of [...listeners]) listener(data as Frame);
  };
  return (listener: (frame: Frame) => void) => {
    listeners.add(listener);
    // The port keeps what arrives before anybody listens.
    if (!isStarted) port.start();
    isStarted = true;
    return () => {
      listeners.delete(listener);
    };
  };
}

/** The most body bytes that a page can have asked for at once, and the largest single piece the host takes in. */
export const HOST_STREAM_BUFFER_BYTES = 1_048_576;

/** What a page asks for at a time while it reads a body. */
export const STREAM_CREDIT_BYTES = 65_536;

/** The largest text frame to or from the gateway. */
export const MAX_GATEWAY_FRAME_BYTES = 262_144;

/** Host to page, on the port of one request. */
export type HostStreamFrame =
  | { type: "headers"; status: number; statusText: string; headers: Record<string, string> }
  | { type: "chunk"; data: Uint8Array }
  | { type: "end" }
  | { type: "error"; code: string; message: string };

/** Page to host, on the port of one request. */
export type StreamControlFrame = { type: "credit"; bytes: number } | { type: "cancel" };

export type NetworkDestination = "api" | "connect";

/** One API call of a page. */
export type NetworkRequest = {
  destination: NetworkDestination;
  method: string;
  path: string;
  headers?: Record<string, string>;
  body?: ArrayBuffer;
  expectedSessionEpoch?: number;
};

/** One presigned upload or download of a page. */
export type FileTransferRequest =
  | { kind: "upload"; url: string; body: ArrayBuffer; headers?: Record<string, string> }
  | { kind: "download"; url: string; maxBytes: number };

export type GatewayOpenRequest = { protocols: string[] };

/** Page to host, on the gateway's port. */
export type GatewayPortFrame =
  | { type: "credit"; bytes: number }
  | { type: "send"; data: string }
  | { type: "close"; code?: number; reason?: string };

/** Host to page, on the gateway's port. */
export type GatewayHostFrame =
  | { type: "open" }
  | { type: "message"; data: string }
  | { type: "error"; message: string }
  | { type: "close"; code: number; reason: string };

/** The page's end of a request: the port itself never leaves the bridge script. */
export type StreamHandle<Frame> = {
  cancel(): void;
  credit(bytes: number): void;
  onMessage(listener: (frame: Frame) => void): () => void;
};

/** The page's end of the gateway connection. */
export type GatewayHandle = {
  close(code?: number, reason?: string): void;
  credit(bytes: number): void;
  onMessage(listener: (frame: GatewayHostFrame) => void): () => void;
  send(text: string): void;
};

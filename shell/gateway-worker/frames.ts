/*
 * Defines the messages between the host and the hidden window that holds the gateway socket, and
 * checks them on arrival. The two parsers take an unknown value and return a new frame with the
 * known fields, or null if a field breaks its rule. They never throw for a malformed frame; what
 * null leads to is the caller's choice. The size and close checks are shared, so both directions
 * keep the same limits.
 */
import { hasOnlyKeys, isRecord, MAX_GATEWAY_FRAME_BYTES, utf8Length } from "#sdk/bridge";
import { GATEWAY_SUBPROTOCOL } from "#sdk/gateway";

/** On this channel the hidden window's script receives its port. */
export const WORKER_PORT_CHANNEL = "trovela:gateway-worker-port";

/** The most that may wait in the socket to be sent. */
export const MAX_BUFFERED_BYTES = 1_048_576;

/** The most that the socket protocol lets a reason hold. */
export const MAX_REASON_BYTES = 123;

/** Host to worker. */
export type GatewayWorkerCommand =
  | { type: "open"; url: string; protocols: string[] }
  | { type: "send"; data: string }
  | { type: "close"; code?: number; reason?: string };

/** Worker to host. */
export type GatewayWorkerEvent =
  | { type: "open" }
  | { type: "buffered"; bufferedAmount: number }
  | { type: "message"; data: string }
  | { type: "binary-message" }
  | { type: "error" }
  | { type: "close"; code: number; reason: string };

export const isGatewayText = (value: unknown): value is string =>
  typeof value === "string" && utf8Length(value) <= MAX_GATEWAY_FRAME_BYTES;

/**
 * Both ends of the range count: 1000 and 4999 pass, 999 and 5000 do not.
 */
export const isCloseCode = (value: unknown): value is number =>
  Number.isInteger(value) && Number(value) >= 1000 && Number(value) <= 4999;

export const isCloseReason = (value: unknown): value is string =>
  typeof value === "string" && utf8Length(value) <= MAX_REASON_BYTES;

export function parseGatewayWorkerCommand(frame: unknown): GatewayWorkerCommand | null {
  if (!isRecord(frame)) return null;
  const { type, url, protocols, data, code, reason } = frame;
  if (type === "open" && hasOnlyKeys(frame, ["protocols", "type", "url"])) {
    // Exactly one protocol, ours. A list that holds it beside others is refused as well.
    const isOurs = Array.isArray(protocols) && protocols.length === 1 && protocols[0] === GATEWAY_SUBPROTOCOL;
    return isOurs && typeof url === "string" ? { type, url, protocols } : null;
  }
  if (type === "send" && isGatewayText(data)) return { type, data };
  if (type !== "close") return null;
  // Both may be missing in a command, and the worker then fills in its defaults. In an event both
  // are required.
  const isValid = (code === undefined || isCloseCode(code)) && (reason === undefined || isCloseReason(reason));
  return isValid ? { type, code, reason } : null;
}

export function parseGatewayWorkerEvent(frame: unknown): GatewayWorkerEvent | null {
  if (!isRecord(frame)) return null;
  const { type, bufferedAmount, data, code, reason } = frame;
  switch (type) {
    case "open":
    case "binary-message":
    case "error":
      return { type };
    case "buffered":
      // Zero is valid and matters: it tells that the socket has sent everything.
      return Number.isSafeInteger(bufferedAmount) && Number(bufferedAmount) >= 0
        ? { type, bufferedAmount: Number(bufferedAmount) }
        : null;
    case "message":
      return isGatewayText(data) ? { type, data } : null;
    case "close":
      return isCloseCode(code) && isCloseReason(reason) ? { type, code, reason } : null;
    default:
      return null;
  }
}

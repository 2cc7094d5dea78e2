/*
 * Turns an untyped message into a credit, send or close frame built from its checked fields alone,
 * or into null when one of them fails its check.
 */
import { type GatewayPortFrame, HOST_STREAM_BUFFER_BYTES, isRecord } from "#sdk/bridge";
import { isCloseCode, isCloseReason, isGatewayText } from "#shell/gateway-worker";

/** A page's frame on the gateway's port, or null when it is none. */
export function parseGatewayPortFrame(frame: unknown): GatewayPortFrame | null {
  if (!isRecord(frame)) return null;
  const { type, bytes, data, code, reason } = frame;
  if (type === "credit") {
    // Zero marks a count that is no safe integer, so the range test below turns it down together
    // with negative counts.
    const credit = Number.isSafeInteger(bytes) ? Number(bytes) : 0;
    return credit > 0 && credit <= HOST_STREAM_BUFFER_BYTES ? { type, bytes: credit } : null;
  }
  if (type === "send") return isGatewayText(data) ? { type, data } : null;
  if (type !== "close") return null;
  const isValid = (code === undefined || isCloseCode(code)) && (reason === undefined || isCloseReason(reason));
  return isValid ? { type, code, reason } : null;
}

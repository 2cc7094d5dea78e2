/*
 * Defines the errors that a gateway handshake or a topic subscription can end with, and sorts them
 * for the code that decides what comes next. A close by the gateway carries its code and reason
 * inside the error; classification reads them back and turns the code into a kind. The rate-limit
 * check and the check for expected failures both rest on that classification, so a new close code
 * takes effect in them through one place.
 */
import { GATEWAY_CLOSE_CODES, RETRYABLE_GATEWAY_ERROR_CODES } from "#sdk/gateway";

export type GatewayCloseDetails = { code: number; reason: string };

/** Nobody waits for this connection any more: a newer one took its place, or the session ended. */
export class GatewayHandshakeCancelledError extends Error {
  override name = "GatewayHandshakeCancelledError";
  constructor(reason: "superseded" | "disconnect", options?: ErrorOptions) {
    super(reason, options);
  }
}

export class GatewayHandshakeTimeoutError extends Error {
  override name = "GatewayHandshakeTimeoutError";
}

export class GatewayHandshakeClosedError extends Error {
  override name = "GatewayHandshakeClosedError";
  constructor(readonly details: GatewayCloseDetails) {
    super(`The gateway closed the connection (${details.code})`);
  }
}

/** A topic that cannot be followed. */
export class GatewaySubscriptionError extends Error {
  override name = "GatewaySubscriptionError";
  constructor(
    readonly topic: string,
    readonly source: "client" | "gateway",
    readonly code: string,
    message: string,
  ) {
    super(message);
  }
}

export const TOKEN_UNAUTHORIZED = "subscription_token_unauthorized";

/** Whether asking for a topic again would only bring the same refusal. */
export function isFinalGatewayRefusal({ source, code }: { source: string; code: string }): boolean {
  // The two sides have opposite defaults: a gateway code is final unless it is listed as
  // retryable, while a client code is retryable unless it is TOKEN_UNAUTHORIZED. An unknown code
  // therefore ends the matter when the gateway sends it, but not when it arose here.
  return source === "gateway" ? !RETRYABLE_GATEWAY_ERROR_CODES.has(code) : code === TOKEN_UNAUTHORIZED;
}

export function getGatewayHandshakeCloseDetails(error: unknown): GatewayCloseDetails | undefined {
  return error instanceof GatewayHandshakeClosedError ? error.details : undefined;
}

export type GatewayHandshakeFailure = {
  kind: "cancelled" | "timeout" | "unknown" | "rate-limited" | "authentication-required" | "unauthorized" | "closed";
  code?: number;
  reason?: string;
};

/**
 * A code that is missing here is no error: it becomes "closed" below.
 */
const KIND_BY_CLOSE_CODE = new Map<number, GatewayHandshakeFailure["kind"]>([
  [GATEWAY_CLOSE_CODES.rateLimited, "rate-limited"],
  [GATEWAY_CLOSE_CODES.authenticationRequired, "authentication-required"],
  [GATEWAY_CLOSE_CODES.tokenExpired, "unauthorized"],
  [GATEWAY_CLOSE_CODES.tokenInvalid, "unauthorized"],
  [GATEWAY_CLOSE_CODES.identityIncomplete, "unauthorized"],
]);

export function classifyGatewayHandshakeFailure(error: unknown): GatewayHandshakeFailure {
  if (error instanceof GatewayHandshakeCancelledError) return { kind: "cancelled" };
  if (error instanceof GatewayHandshakeTimeoutError) return { kind: "timeout" };
  const details = getGatewayHandshakeCloseDetails(error);
  if (!details) return { kind: "unknown" };
  // A tokenExpired close, for instance, gives the kind "unauthorized" together with its code and
  // reason; the kinds returned above carry neither.
  return { kind: KIND_BY_CLOSE_CODE.get(details.code) ?? "closed", ...details };
}

export function isGatewayRateLimitError(error: unknown): boolean {
  return classifyGatewayHandshakeFailure(error).kind === "rate-limited";
}

/** Failures that belong to the life of a connection; anything else is a defect. */
export function isExpectedGatewayHandshakeFailure(error: unknown): boolean {
  return classifyGatewayHandshakeFailure(error).kind !== "unknown";
}

/** The subprotocols of the gateway: on the desktop the upgrade carries the credential, on the web the first frame does. */
export const GATEWAY_SUBPROTOCOL = "json.v1";
export const GATEWAY_AUTH_SUBPROTOCOL = "json.v1.auth.v1";

/** Why the gateway ends a connection, where the client acts on it. */
export const GATEWAY_CLOSE_CODES = Object.freeze({
  authenticationRequired: 4400,
  tokenExpired: 4401,
  tokenInvalid: 4402,
  identityIncomplete: 4403,
  rateLimited: 4429,
});

/**
 * Codes with which clients close. A page's WebSocket takes no codes but 1000 and 3000 to 4999: use these on the wire, and
 * the standard ones only in reports.
 */
export const GATEWAY_CLIENT_CLOSE_CODES = Object.freeze({
  normal: 1000,
  /** Heartbeat missed, or a command could not be sent. */
  connectionLost: 4000,
  handshakeFailed: 4001,
  /** The counterpart broke the protocol or sent more than the limits admit. */
  protocolViolated: 4002,
});

/** The codes of `error` frames. */
export const GATEWAY_ERROR_CODES = Object.freeze({
  forbidden: "forbidden",
  internal: "internal_error",
  invalidCommand: "invalid_command",
  invalidToken: "invalid_token",
  invalidTopic: "invalid_topic",
  tenantRateLimit: "tenant_rate_limit",
  unavailable: "unavailable",
});

export type GatewayErrorCode = (typeof GATEWAY_ERROR_CODES)[keyof typeof GATEWAY_ERROR_CODES];

/** A topic refused with one of these may be granted a moment later; with any other it stays refused. */
export const RETRYABLE_GATEWAY_ERROR_CODES: ReadonlySet<string> = new Set([
  GATEWAY_ERROR_CODES.internal,
  GATEWAY_ERROR_CODES.tenantRateLimit,
  GATEWAY_ERROR_CODES.unavailable,
]);

/** The most topics that one `resume` names. */
export const MAX_RESUME_TOPICS = 512;

/** The gateway lets this many commands through at once, then so many a second. Clients hold back by the same figures. */
export const GATEWAY_COMMAND_BURST = 40;
export const GATEWAY_COMMANDS_PER_SECOND = 20;

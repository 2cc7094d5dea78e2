/**
 * Passes gateway log entries to one replaceable logger and turns unknown failures into fields for
 * a log. The logger is shared by the whole module, so replacing it affects all later entries.
 */
export type GatewayLogLevel = "debug" | "info" | "warn";
export type GatewayLogger = (level: GatewayLogLevel, message: string, fields: Record<string, unknown>) => void;

let logger: GatewayLogger = (level, message, fields) => {
  if (level === "warn") console.warn(message, fields);
};

export function setGatewayLogger(next: GatewayLogger): void {
  logger = next;
}

export function gatewayLog(level: GatewayLogLevel, message: string, fields: Record<string, unknown> = {}): void {
  logger(level, `[gateway] ${message}`, fields);
}

const MAX_TEXT_LENGTH = 200;

/** Without what follows "?" or "#" in addresses, and without tokens. */
function sanitizeText(value: unknown): string | undefined {
  if (typeof value !== "string" || !value) return undefined;
  // The cut comes last, so the 200 characters count what is left after the removals.
  return value
    .replace(/[?#]\S*/g, "")
    .replace(/\beyJ[\w-]+(?:\.[\w-]+)*/g, "[token]")
    .slice(0, MAX_TEXT_LENGTH);
}

/** What a log may say about a failure. */
export function describeGatewayError(error: unknown): Record<string, unknown> {
  if (typeof error !== "object" || error === null) return { message: sanitizeText(error) };
  const { name, type, message, code, reason, url, readyState, currentTarget, target } = error as Record<
    string,
    unknown
  >;
  // The currentTarget of a DOM event is null once its dispatch is over, hence the fallback to
  // target.
  const socket = (currentTarget ?? target) as { readyState?: unknown } | undefined;
  const known = sanitizeText(name) ?? sanitizeText(type);
  // An object with neither name, type nor message is logged as "websocket_error"; one with just a
  // message gets no type.
  return {
    type: known ?? (message ? undefined : "websocket_error"),
    message: sanitizeText(message),
    code,
    reason: sanitizeText(reason),
    url: sanitizeText(url),
    readyState: readyState ?? socket?.readyState,
  };
}

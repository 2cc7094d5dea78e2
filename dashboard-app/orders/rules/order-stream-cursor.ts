/** Where an event stands among those of its order. */
export type OrderStreamPosition = {
  /** The gateway's count of the topic; it begins anew when the gateway does. */
  gatewaySeq?: number;
  /** The order's own count. */
  sequence?: bigint;
  /** When the order changed. */
  tsMs?: number;
};

export type OrderStreamCursor = Readonly<OrderStreamPosition>;

export const INITIAL_ORDER_STREAM_CURSOR: OrderStreamCursor = Object.freeze({});

export function normalizeOrderSequence(value: number | bigint | string | undefined): bigint | undefined {
  try {
    return value === undefined || value === "" ? undefined : BigInt(value);
  } catch {
    return undefined;
  }
}

/** The order's own count decides, then its clock, then the gateway's count. */
export function isNewerOrderStreamEvent(cursor: OrderStreamCursor, event: OrderStreamPosition): boolean {
  for (const key of ["sequence", "tsMs", "gatewaySeq"] as const) {
    const seen = cursor[key];
    const next = event[key];
    if (seen !== undefined && next !== undefined && seen !== next) return next > seen;
  }
  // Nothing speaks against an event that cannot be compared; one that is equal in everything has been seen.
  return event.gatewaySeq === undefined || event.gatewaySeq !== cursor.gatewaySeq;
}

export function advanceOrderStreamCursor(cursor: OrderStreamCursor, event: OrderStreamPosition): OrderStreamCursor {
  return {
    sequence: event.sequence ?? cursor.sequence,
    tsMs: event.tsMs ?? cursor.tsMs,
    gatewaySeq: event.gatewaySeq ?? cursor.gatewaySeq,
  };
}

import { DashboardApiError } from "./dashboard-json";

/** gRPC codes of calls that failed, instead of being refused: cancelled, unknown, deadline, unimplemented, internal, unavailable, data loss. */
const FAILURE_CODES = [1, 2, 4, 12, 13, 14, 15];

/**
 * The platform's own words for a refusal. Nothing for a failure: what "[unavailable]" or "Failed to fetch" says is of no use
 * to anybody, and the screen has a text of its own.
 */
export function refusalText(error: unknown): string | undefined {
  // The browser's own words: no line, or no answer in time.
  if (!(error instanceof Error) || error instanceof TypeError || error instanceof DOMException) return undefined;
  if (error instanceof DashboardApiError) {
    const isWorded = error.status < 500 && error.message !== error.code;
    return isWorded && !error.message.startsWith("Dashboard API request failed") ? error.message : undefined;
  }
  if (error.name === "ConnectError") {
    const { code, rawMessage } = error as Error & { code: number; rawMessage: string };
    return FAILURE_CODES.includes(code) ? undefined : rawMessage || undefined;
  }
  return error.message || undefined;
}

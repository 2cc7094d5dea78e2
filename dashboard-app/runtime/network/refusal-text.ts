import { DashboardApiError } from "./dashboard-json";

/** gRPC codes of calls that failed, instead of being refused: cancelled, unknown, deadline, unimplemented, internal, unavailable, data loss. */
const FAILURE_CODES = [1, 2, 4, 12, 13, 14, 15];

/** A failure that says to people what is the matter: in a text of the screen, or in the words of whoever refused. */
export class WordedError extends Error {
  override readonly name: string = "WordedError";
}

/**
 * The platform's own words for a refusal. Nothing for a failure: what "[unavailable]" or "Failed to fetch" says is of no use
 * to anybody, and the screen has a text of its own.
 */
export function refusalText(error: unknown): string | undefined {
  if (!(error instanceof Error)) return undefined;
  if (error instanceof DashboardApiError) {
    const isWorded = error.status < 500 && error.message !== error.code;
    return isWorded && !error.message.startsWith("Dashboard API request failed") ? error.message : undefined;
  }
  if (error.name === "ConnectError") {
    const { code, rawMessage } = error as Error & { code: number; rawMessage: string };
    return FAILURE_CODES.includes(code) ? undefined : rawMessage || undefined;
  }
  // What others say is meant for developers.
  return error instanceof WordedError ? error.message || undefined : undefined;
}

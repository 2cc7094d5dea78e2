import { classifyClientError } from "./classify-client-error";
import { isNonRetryableQueryError, MAX_RETRIES, MAX_RETRY_DELAY_MS, queryRetryDelay } from "./query-defaults";

type SendChangeOptions = {
  /** When the record is read: after failures that may have cost only the answer, or after every one. */
  readAfter?: "transient" | "every";
};

/**
 * Sends a change, never twice. When it fails though the platform may have done it, the record decides: `readBack` reads it anew
 * and gives the answer that was lost, or nothing if the change is not there.
 */
export async function sendChange<Answer, Found>(
  send: () => Promise<Answer>,
  readBack: () => Promise<Found | undefined>,
  { readAfter = "transient" }: SendChangeOptions = {},
): Promise<Answer | Found> {
  try {
    return await send();
  } catch (failure) {
    if (readAfter === "transient" && classifyClientError(failure) !== "transient") throw failure;
    const answer = await readPersistently(readBack).catch(() => undefined);
    if (answer === undefined) throw failure;
    return answer;
  }
}

/** The line that has lost an answer is often still down for a moment. */
async function readPersistently<Answer>(read: () => Promise<Answer>): Promise<Answer> {
  for (let failures = 0; ; failures++) {
    try {
      return await read();
    } catch (error) {
      if (failures >= MAX_RETRIES || isNonRetryableQueryError(error)) throw error;
      const delayMs = queryRetryDelay(failures, MAX_RETRY_DELAY_MS);
      await new Promise((resolve) => setTimeout(resolve, delayMs));
    }
  }
}

import { isNonRetryableQueryError, MAX_RETRIES, MAX_RETRY_DELAY_MS } from "./query-defaults";
import { queryRetryDelay } from "./retry-delay";

/** Asks again after failures: the line that has lost an answer is often still down for a moment. */
export async function persistently<Answer>(ask: () => Promise<Answer>): Promise<Answer> {
  for (let failures = 0; ; failures++) {
    try {
      return await ask();
    } catch (error) {
      if (failures >= MAX_RETRIES || isNonRetryableQueryError(error)) throw error;
      const delayMs = queryRetryDelay(failures, MAX_RETRY_DELAY_MS);
      await new Promise((resolve) => setTimeout(resolve, delayMs));
    }
  }
}

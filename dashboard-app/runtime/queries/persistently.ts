import { Code, ConnectError } from "@connectrpc/connect";
import { isNonRetryableQueryError, MAX_RETRIES, MAX_RETRY_DELAY_MS } from "./query-defaults";
import { queryRetryDelay } from "./retry-delay";

/** Somebody waits for it at his button: a platform that takes requests and never answers must not keep him there for minutes. */
const LIMIT_MS = 15_000;

const inVain = new WeakSet<object>();

/** Whether somebody has waited for this answer as long as he may: nobody asks for it once more before he hears of it. */
export const wasAskedInVain = (error: unknown): boolean => inVain.has(Object(error));

/** Asks again after failures: the line that has lost an answer is often still down for a moment. */
export async function persistently<Answer>(ask: () => Promise<Answer>): Promise<Answer> {
  // As any call that gets no answer in time.
  const timeUp = new ConnectError("", Code.DeadlineExceeded);
  inVain.add(timeUp);
  let timer: ReturnType<typeof setTimeout> | undefined;
  const silence = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(timeUp), LIMIT_MS);
  });
  try {
    for (let failures = 0; ; failures++) {
      try {
        return await Promise.race([ask(), silence]);
      } catch (error) {
        if (failures >= MAX_RETRIES || error === timeUp || isNonRetryableQueryError(error)) throw error;
        const delayMs = queryRetryDelay(failures, MAX_RETRY_DELAY_MS);
        await new Promise((resolve) => setTimeout(resolve, delayMs));
      }
    }
  } finally {
    clearTimeout(timer);
  }
}

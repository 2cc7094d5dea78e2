import { classifyClientError, isCutWithSession } from "./classify-client-error";
import { persistently } from "./persistently";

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
    // In another workspace stands another record.
    if (isCutWithSession(failure)) throw failure;
    const answer = await persistently(readBack).catch(() => undefined);
    if (answer === undefined) throw failure;
    return answer;
  }
}

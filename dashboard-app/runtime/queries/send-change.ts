import { isCutWithSession, isFinalRefusal } from "./classify-client-error";
import { persistently, wasAskedInVain } from "./persistently";

/**
 * Sends a change, never twice. When it fails though the platform may have done it, the record decides: `readBack` reads it anew
 * and gives the answer that was lost, or nothing if the change is not there. A refusal may be the answer to a repeat that the
 * browser has sent by itself.
 */
export async function sendChange<Answer, Found>(
  send: () => Promise<Answer>,
  readBack: () => Promise<Found | undefined>,
): Promise<Answer | Found> {
  try {
    return await send();
  } catch (failure) {
    // In another workspace stands another record.
    if (isFinalRefusal(failure) || isCutWithSession(failure) || wasAskedInVain(failure)) throw failure;
    const answer = await persistently(readBack).catch(() => undefined);
    if (answer === undefined) throw failure;
    return answer;
  }
}

/*
 * Turns the replay form's text into a request, leaving out whatever is blank; event ids come one
 * to a line.
 */
import type { PodReplay } from "#sdk/forms";

const MAX_EVENTS = 500;

export const isReplayLimit = (text: string): boolean =>
  !text.trim() || (/^\d+$/.test(text.trim()) && Number(text) <= MAX_EVENTS);

/** Only what somebody has chosen is sent. Times are those of the reader's clock. */
export function podReplayRequest(form: { from: string; to: string; limit: string; eventIds: string }): PodReplay {
  const eventIds = form.eventIds
    .split("\n")
    .map((line) => line.trim())
    .filter(Boolean);
  // A limit of "0" passes isReplayLimit but is left out below, as if none were set.
  const limit = Number(form.limit);
  return {
    ...(eventIds.length > 0 && { eventIds }),
    ...(form.from && { from: new Date(form.from).toISOString() }),
    ...(form.to && { to: new Date(form.to).toISOString() }),
    ...(form.limit.trim() && limit > 0 && { limit }),
  };
}

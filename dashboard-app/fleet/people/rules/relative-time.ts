export type RelativeTime = { key: "justNow" | "minutes" | "hours" | "days"; count: number };

/** How long ago something was, in the largest unit that has passed whole. */
export function relativeTimeSince(time: string, nowMs: number): RelativeTime {
  const minutes = Math.floor((nowMs - Date.parse(time)) / 60_000);
  if (!(minutes >= 1)) return { key: "justNow", count: 0 };
  if (minutes < 60) return { key: "minutes", count: minutes };
  const hours = Math.floor(minutes / 60);
  return hours < 24 ? { key: "hours", count: hours } : { key: "days", count: Math.floor(hours / 24) };
}

/** Hours from 00 to 23, a colon, minutes from 00 to 59. */
export const TIME_PATTERN = "([01][0-9]|2[0-3]):[0-5][0-9]";

const completeTime = new RegExp(`^${TIME_PATTERN}$`);

export function isCompleteTime(text: string): boolean {
  return completeTime.test(text);
}

/** "8", "8:30", "0830" and "8.30" as complete times; undefined for what is none. */
export function completedTime(text: string): string | undefined {
  const [, hours = "–", minutes = "00"] = /^(\d{1,2})(?:[:.,h ]?(\d\d))?$/.exec(text.trim()) ?? [];
  const time = `${hours.padStart(2, "0")}:${minutes}`;
  return isCompleteTime(time) ? time : undefined;
}

/** The times of a day at a fixed step, and the current time at its place among them. */
export function timeOptions(stepMinutes: number, current: string): string[] {
  const times: string[] = [];
  for (let minutes = 0; minutes < 24 * 60; minutes += stepMinutes) {
    times.push(`${twoDigits(Math.floor(minutes / 60))}:${twoDigits(minutes % 60)}`);
  }
  if (isCompleteTime(current) && !times.includes(current)) times.push(current);
  return times.sort();
}

function twoDigits(value: number): string {
  return String(value).padStart(2, "0");
}

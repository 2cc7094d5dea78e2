const DAY =
  /(?<!\d)(?:(?<y>\d{4})-(?<m>\d\d)-(?<d>\d\d)|(?<day>[12]\d|3[01]|0?[1-9])\.(?<month>1[0-2]|0?[1-9])\.(?<year>(?:20)?\d\d))(?!\d)/;
const TIME = /(?<!\d)([01]?\d|2[0-3])(?::([0-5]\d)(?!\d)|(?:\.([0-5]\d))? ?Uhr)/;

/** The first day that a text names, as in 2027-01-15; nothing without one. */
export function dayIn(text: string): string | undefined {
  const found = DAY.exec(text)?.groups;
  if (!found) return undefined;
  const { y, m, d, day = "", month = "", year = "" } = found;
  return y ? `${y}-${m}-${d}` : `20${year.slice(-2)}-${month.padStart(2, "0")}-${day.padStart(2, "0")}`;
}

/** The first time of day that a text names, as in 08:30; nothing without one. */
export function timeIn(text: string): string | undefined {
  const [found, hour = "", minute, spoken = "00"] = TIME.exec(text) ?? [];
  return found && `${hour.padStart(2, "0")}:${minute ?? spoken}`;
}

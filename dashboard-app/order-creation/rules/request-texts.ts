/** A text as requests carry it: without outer blanks, and empty where there is none. */
export const requestText = (value: unknown): string =>
  value === undefined || value === null ? "" : String(value).trim();

/** A whole number that is not below the minimum; the minimum where there is no number. */
export function requestCount(value: unknown, minimum = 0): number {
  return typeof value === "number" && Number.isFinite(value) ? Math.max(Math.trunc(value), minimum) : minimum;
}

type ContactTexts = { name?: string | null; phone?: string | null; email?: string | null };

export const requestContact = (contact: ContactTexts | null | undefined) => ({
  name: requestText(contact?.name),
  phone: requestText(contact?.phone),
  email: requestText(contact?.email),
});

/*
 * Turns pasted text into unique recipients. Each entry is tested as a mail address first, and
 * whatever fails that is tried as a mobile number; what fits neither is returned as typed, so that
 * it can be shown again.
 */
import { normalizePhoneNumber } from "./phone-numbers";

export type Recipient = { key: string; type: "email" | "phone"; value: string };

export type ParsedRecipients = { recipients: Recipient[]; invalid: string[]; tooMany: boolean };

const MAX_RECIPIENTS = 25;
const EMAIL = /^[^\s@"<>()]+@[^\s@"<>().]+(?:\.[^\s@"<>().]+)+$/;

/** Splits a pasted list of mail addresses and mobile numbers, each person once. */
export function parseRecipients(
  text: string,
  { allowPhone = true, countryHint }: { allowPhone?: boolean; countryHint?: string } = {},
): ParsedRecipients {
  const recipients = new Map<string, Recipient>();
  const invalid: string[] = [];
  for (const entry of text.split(/[\r\n,;]+/).map((part) => part.trim())) {
    if (!entry) continue;
    const type = EMAIL.test(entry) ? "email" : "phone";
    const phone = () => (allowPhone ? normalizePhoneNumber(entry, { countryHint, mobileOnly: true }) : null);
    const value = type === "email" ? entry.toLowerCase() : phone();
    // Built from the normalized value, so "0171 1234567" and "+49 171 1234567" share a key. For a
    // null value the key is never stored.
    const key = `${type}:${value}`;
    if (value === null) invalid.push(entry);
    else if (!recipients.has(key)) recipients.set(key, { key, type, value });
  }
  // Counted after duplicates are gone. Nothing is cut off: the caller gets all recipients and must
  // heed `tooMany`.
  return { recipients: [...recipients.values()], invalid, tooMany: recipients.size > MAX_RECIPIENTS };
}

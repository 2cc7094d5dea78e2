/** Who somebody is, and what opens doors: none of it leaves in an analytics event. */
const DROPPED = new Set([
  "access_token",
  "address",
  "auth_token",
  "authorization",
  "client_secret",
  "cookie",
  "el_text",
  "email",
  "first_name",
  "full_name",
  "iban",
  "ip",
  "last_name",
  "password",
  "phone",
  "phone_number",
  "refresh_token",
  "secret",
  "token",
]);

/** Addresses of pages: they may carry the ids of orders and people, and links with tokens. */
const MASKED = new Set([
  "current_url",
  "href",
  "initial_current_url",
  "initial_pathname",
  "initial_referrer",
  "pathname",
  "prev_pageview_pathname",
  "referrer",
  "session_entry_pathname",
  "session_entry_referrer",
  "session_entry_url",
  "url",
]);

/** Ids have digits or are long; the names of our pages have and are neither. */
const ID_SEGMENT = /^(?=.*\d|.{25})/;

/** The address of a page without query, fragment and ids. */
function maskAddress(address: string): string {
  const [withoutQuery = ""] = address.split(/[?#]/);
  const [, origin = "", path = ""] = /^([a-z][a-z0-9+.-]*:\/\/[^/]*)?(.*)$/i.exec(withoutQuery) ?? [];
  const segments = path.split("/").map((segment) => (ID_SEGMENT.test(segment) ? ":id" : segment));
  return origin.replace(/\/\/.*@/, "//") + segments.join("/");
}

/** Takes out of an analytics event, before it is sent, what could tell who the user is. */
export function scrubAnalyticsEvent(event: object): void {
  const seen = new Set<object>();
  const open: unknown[] = [event];
  while (open.length > 0) {
    const next = open.pop();
    if (typeof next !== "object" || next === null || seen.has(next)) continue;
    seen.add(next);
    if (Array.isArray(next)) {
      open.push(...next);
      continue;
    }
    const record = next as Record<string, unknown>;
    for (const [key, value] of Object.entries(record)) {
      const name = key.toLowerCase().replace(/^\$/, "");
      if (DROPPED.has(name)) delete record[key];
      else if (typeof value === "string" && MASKED.has(name)) record[key] = maskAddress(value);
      else open.push(value);
    }
  }
}

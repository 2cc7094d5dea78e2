/** Parsing needs an origin; this one never resolves. */
export const PLACEHOLDER_ORIGIN = "https://internal.invalid";

/** The path, query and hash of a value that stays inside the dashboard, or nothing. */
export function isInternalHref(value: unknown): string | null {
  if (typeof value !== "string" || !value.startsWith("/") || value.startsWith("//")) return null;
  if (!URL.canParse(value, PLACEHOLDER_ORIGIN)) return null;
  const url = new URL(value, PLACEHOLDER_ORIGIN);
  // A backslash, a tab or a dot after the slash can lead to another host.
  if (url.origin !== PLACEHOLDER_ORIGIN || url.username || url.password || url.pathname.startsWith("//")) return null;
  return url.pathname + url.search + url.hash;
}

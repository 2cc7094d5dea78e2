const MAX_DEPTH = 8;
const MAX_ENTRIES = 128;
const MAX_KEY_LENGTH = 128;

/** Keys under which a credential could hide in an organization's free data. */
export const FORBIDDEN_AUTH_METADATA_KEYS: ReadonlySet<string> = new Set([
  "accesstoken",
  "authorization",
  "cookie",
  "headers",
  "idtoken",
  "oauthcode",
  "password",
  "refreshtoken",
  "secret",
  "sessiontoken",
  "setcookie",
  "token",
  "codeverifier",
]);

const forbiddenParts = ["authorization", "cookie", "password", "secret", "token"];

export type AuthMetadata = null | string | boolean | number | AuthMetadata[] | { [key: string]: AuthMetadata };

/** Passes plain data of a sane size on unchanged and refuses everything that could carry a credential. */
export function sanitizeDesktopAuthMetadata(value: unknown, depth = 0): AuthMetadata {
  if (depth > MAX_DEPTH) throw new Error("Desktop auth metadata is too deeply nested");
  if (value === null || typeof value === "string" || typeof value === "boolean") return value;
  if (typeof value === "number" && Number.isFinite(value)) return value;
  if (Array.isArray(value)) {
    if (value.length > MAX_ENTRIES) throw new Error("Desktop auth metadata array is too large");
    for (const item of value) sanitizeDesktopAuthMetadata(item, depth + 1);
    return value;
  }
  if (typeof value !== "object") throw new Error("Desktop auth metadata must be an object");
  const entries = Object.entries(value);
  if (entries.length > MAX_ENTRIES) throw new Error("Desktop auth metadata object is too large");
  for (const [key, item] of entries) {
    if (!isAllowedAuthKey(key)) throw new Error("Desktop auth metadata contains a forbidden key");
    sanitizeDesktopAuthMetadata(item, depth + 1);
  }
  return value as AuthMetadata;
}

/** Whether a field may pass between page and host: it has a sane name, and none that credentials go by. */
export function isAllowedAuthKey(key: string): boolean {
  if (key.length === 0 || key.length > MAX_KEY_LENGTH) return false;
  const letters = key.replace(/[^A-Za-z]/g, "").toLowerCase();
  return !FORBIDDEN_AUTH_METADATA_KEYS.has(letters) && !forbiddenParts.some((part) => letters.includes(part));
}

/**
 * Decides what may leave in an event. Each property is judged by its key first and then by its
 * value, and nested objects go back through the same function.
 */
const SENSITIVE_KEY = /address|cookie|email|name|password|phone|secret|token/i;
const EMAIL = /[a-z0-9._%+-]+@[a-z0-9.-]+\.[a-z]{2,}/i;
const MAX_TEXT = 160;
const MAX_LIST = 10;

export type AnalyticsProperties = Readonly<Record<string, unknown>>;

/** What an event may say of its properties: nothing by which somebody could be known. */
export const redactAnalyticsProperties = (properties: AnalyticsProperties): Record<string, unknown> =>
  Object.fromEntries(
    Object.entries(properties)
      .filter(([, value]) => value !== undefined)
      .map(([key, value]) => [key, redactAnalyticsValue(key, value)]),
  );

export function redactAnalyticsValue(key: string, value: unknown): unknown {
  // The key is tested before the type, so even tokenCount with the number 3 is hidden.
  if (SENSITIVE_KEY.test(key)) return "[redacted]";
  if (value === undefined || value === null) return null;
  if (typeof value === "number" || typeof value === "boolean") return value;
  if (typeof value === "string") return redactText(value.trim());
  // Items are judged under the key of their list.
  if (Array.isArray(value)) return value.slice(0, MAX_LIST).map((item) => redactAnalyticsValue(key, item));
  if (typeof value === "object") return redactAnalyticsProperties(value as AnalyticsProperties);
  return String(value);
}

function redactText(text: string): string {
  if (EMAIL.test(text)) return "[redacted]";
  // A UUID has 36 characters and leaves 32 hex digits without its dashes; "1234-5678" is too short
  // and stays.
  if (text.length >= 16 && /^[0-9a-f]{8,}$/i.test(text.replaceAll("-", ""))) return "[id]";
  return text.length > MAX_TEXT ? `${text.slice(0, MAX_TEXT - 3)}...` : text;
}

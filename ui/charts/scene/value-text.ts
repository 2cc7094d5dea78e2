/** A number as it stands in markup: short, and never in scientific or broken form. */
export function numberText(value: number): string {
  if (!Number.isFinite(value)) return "0";
  return String(Math.round(value * 1000) / 1000 || 0);
}

/** How a value reads when nobody formats it. */
export function valueText(value: unknown): string {
  if (value === null || value === undefined) return "";
  if (value instanceof Date) return Number.isNaN(value.getTime()) ? "" : value.toISOString().slice(0, 10);
  // What is left over from adding and dividing is no part of the value.
  if (typeof value === "number") return String(Number(value.toPrecision(12)));
  return String(value);
}

/** Names a value so that equal ones agree and "1" differs from 1. */
export function valueKey(value: unknown): string {
  if (value instanceof Date) return `date:${value.getTime()}`;
  if (typeof value === "string") return `string:${value.length}:${value}`;
  return `${typeof value}:${String(value)}`;
}

/** Whether two values are the same; dates by their time. */
export function sameValue(one: unknown, other: unknown): boolean {
  if (one instanceof Date && other instanceof Date) return Object.is(one.getTime(), other.getTime());
  return Object.is(one, other);
}

/** The values without repeats, in first-seen order. */
export function distinctValues<Value>(values: Iterable<Value>): Value[] {
  const found = new Map<string, Value>();
  for (const value of values) {
    const key = valueKey(value);
    if (!found.has(key)) found.set(key, value);
  }
  return [...found.values()];
}

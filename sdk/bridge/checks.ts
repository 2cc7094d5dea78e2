/** A plain record: neither null nor a list. */
export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === "object" && value !== null && !Array.isArray(value);
}

/** A record whose keys are all among the listed ones. */
export function hasOnlyKeys(record: Record<string, unknown>, keys: readonly string[]): boolean {
  return Object.keys(record).every((key) => keys.includes(key));
}

export function utf8Length(text: string): number {
  return new TextEncoder().encode(text).byteLength;
}

/** A text of one character up to a limit in UTF-8 bytes; the label begins the error. */
export function assertBoundedText(value: unknown, maxBytes: number, label: string): string {
  if (typeof value !== "string" || value === "" || utf8Length(value) > maxBytes) throw new Error(`${label} is invalid`);
  return value;
}

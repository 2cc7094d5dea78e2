/** Whether a record shows all that was sent. What the platform has added to it does not count. */
export function shows(record: unknown, sent: unknown): boolean {
  if (sent instanceof Date) return record instanceof Date && record.getTime() === sent.getTime();
  // An empty text and none at all are stored alike.
  if (typeof sent !== "object" || sent === null) return (record || undefined) === (sent || undefined);
  if (typeof record !== "object" || record === null) return false;
  if (Array.isArray(sent) && (!Array.isArray(record) || record.length !== sent.length)) return false;
  return Object.entries(sent).every(
    ([name, value]) => value === undefined || shows((record as Record<string, unknown>)[name], value),
  );
}

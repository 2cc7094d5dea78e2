const PLACEHOLDERS = ["", "-", "—"];
const UUID = /^[\da-f]{8}(?:-[\da-f]{4}){3}-[\da-f]{12}$/i;

/** The short form by which people name a record; foreign numbers stay whole. */
export function referenceCode(value: unknown): string | undefined {
  const id = typeof value === "string" ? value.trim() : "";
  if (PLACEHOLDERS.includes(id)) return undefined;
  return UUID.test(id) ? id.slice(-6).toUpperCase() : id;
}

const withPrefix = (prefix: string, id: unknown) => {
  const code = referenceCode(id);
  return code ? `${prefix}${code}` : "—";
};

/** "#A1B2C3" */
export const formatOrderReference = (id: unknown): string => withPrefix("#", id);

/** "T-A1B2C3" */
export const formatTourReference = (id: unknown): string => withPrefix("T-", id);

export function formatTourLabel({ id, label }: { id: string; label?: string }): string {
  const name = label?.trim();
  return name ? `${name} · ${formatTourReference(id)}` : formatTourReference(id);
}

/** A tour's name where the word "tour" stands beside it already. */
export function stripTourPrefix(label: string): string {
  return label
    .trim()
    .replace(/^tour(?![\p{L}\p{N}])[\s:·-]*/iu, "")
    .trim();
}

/** Whether somebody who types this means the record. For searches in records that the page holds already. @public */
export function matchesReferenceQuery(id: string | undefined, query: string): boolean {
  const wanted = query.trim().replace(/^#/, "").toLowerCase();
  return !wanted || Boolean(id?.trim().toLowerCase().includes(wanted));
}

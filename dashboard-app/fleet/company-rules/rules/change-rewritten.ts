import { sameJson } from "#app/runtime";
import { laidOver } from "#app/runtime/records";

/**
 * The list with one entry replaced, removed (`next` is null) or added (`before` is null), for entries that have no id. Where
 * somebody else has rewritten the entry meanwhile, the change is laid over what he has written, if only one entry has the same
 * `subject`. Null when it is no longer there.
 */
export function changeRewritten<Entry extends object>(
  entries: readonly Entry[],
  subject: (entry: Entry) => unknown,
  before: Entry | null,
  next: Entry | null,
): Entry[] | null {
  if (!before) return next ? [...entries, next] : [...entries];
  const same = entries.find((entry) => sameJson(entry, before));
  const alike = next ? entries.filter((entry) => sameJson(subject(entry), subject(before))) : [];
  const held = same ?? (alike.length === 1 ? alike[0] : undefined);
  if (!held) return null;
  return entries.toSpliced(entries.indexOf(held), 1, ...(next ? [laidOver(before, next, held)] : []));
}

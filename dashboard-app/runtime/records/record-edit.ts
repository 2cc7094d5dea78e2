import type { createDelivery } from "../changes/deliver";
import { isVersionConflict } from "./save-failure";

/** A record as a form found it, and what stands in the form. */
export type RecordEdit<Found, Values> = { record: Found; values: Values };

/** Fields that count as one, such as the lines of an address: whoever changes one of them sets all of its group. */
export type FieldGroups<Values> = readonly (readonly (keyof Values)[])[];

export type RecordStore<Found, Values> = {
  /** The fields of the form, as they stand for a record. */
  valuesOf: (record: Found) => Values;
  together?: FieldGroups<Values> | undefined;
  /** Asks the platform, not the cache. */
  read: () => Promise<Found>;
  /**
   * Saves under the version of `record`, and answers with the record as it is then. `changes` are the changed `values` alone. The
   * request id stays the same for the same edit until the platform has answered.
   */
  save: (edit: RecordEdit<Found, Values> & { changes: Partial<Values> }, requestId: string) => Promise<Found>;
  /** Whether the platform refuses what was made on an older state. If not, the record is read just before it is saved. */
  hasVersion?: boolean | undefined;
};

/** What somebody has changed of the values that his form began with. */
export function changedFields<Values extends object>(
  found: Values,
  typed: Values,
  together: FieldGroups<Values> = [],
): Partial<Values> {
  const fields = Object.keys({ ...found, ...typed }) as (keyof Values)[];
  const changed = new Set(fields.filter((field) => !isSame(found[field], typed[field])));
  const taken = together.filter((group) => group.some((field) => changed.has(field))).flat();
  return Object.fromEntries([...changed, ...taken].map((field) => [field, typed[field]])) as Partial<Values>;
}

export const hasChanges = <Values extends object>(found: Values, typed: Values): boolean =>
  Object.keys(changedFields(found, typed)).length > 0;

/**
 * What somebody has typed, laid over a newer state than the one that he found. In objects only the fields that he has changed
 * count, in lists what he has added or taken away. What `together` names stays whole, also a field that is a group of its own.
 */
export function laidOver<Values extends object>(
  found: Values,
  typed: Values,
  now: Values,
  together: FieldGroups<Values> = [],
): Values {
  const whole = new Set(together.flat());
  const changed = Object.keys(changedFields(found, typed, together)) as (keyof Values)[];
  const merged = changed.map((field) => [
    field,
    whole.has(field) ? typed[field] : valueOver(found[field], typed[field], now[field]),
  ]);
  return { ...now, ...Object.fromEntries(merged) };
}

/**
 * Saves a form's changes. When somebody else was quicker, it answers with his record, the changes laid over it, and with the
 * refusal. A save whose answer got lost counts as soon as the record shows it.
 */
export async function saveEdit<Found, Values extends object>(
  edit: RecordEdit<Found, Values>,
  { valuesOf, together, read, save, hasVersion = true }: RecordStore<Found, Values>,
  deliver: ReturnType<typeof createDelivery>,
): Promise<RecordEdit<Found, Values> & { refusal?: unknown }> {
  const found = valuesOf(edit.record);
  const changed = Object.keys(changedFields(found, edit.values, together)) as (keyof Values)[];
  const onto = (record: Found) => ({ record, values: laidOver(found, edit.values, valuesOf(record), together) });
  const isStored = ({ record, values }: RecordEdit<Found, Values>) => {
    if (changed.length > 0) return Boolean(record) && !hasChanges(valuesOf(record), values);
    // A new one may be saved as it was offered: then all of that has to stand there.
    return Boolean(record) && !edit.record && !hasChanges(valuesOf(record), task.values);
  };

  const task = hasVersion ? { record: edit.record, values: edit.values } : onto(await read());
  const changes = Object.fromEntries(changed.map((field) => [field, task.values[field]])) as Partial<Values>;
  try {
    const record = await deliver(task, {
      send: (_, requestId) => save({ ...task, changes }, requestId),
      async ifUnanswered() {
        const now = onto(await read());
        return isStored(now) ? now.record : undefined;
      },
    });
    return { record, values: valuesOf(record) };
  } catch (failure) {
    if (!hasVersion || !isVersionConflict(failure)) throw failure;
    const now = await read().then(onto, () => Promise.reject(failure));
    return isStored(now) ? now : { ...now, refusal: failure };
  }
}

function valueOver(found: unknown, typed: unknown, now: unknown): unknown {
  if (isSame(found, typed)) return now;
  if (isSame(found, now)) return typed;
  if (Array.isArray(found) && Array.isArray(typed) && Array.isArray(now)) {
    const kept = typed.filter((entry) => holds(now, entry) || !holds(found, entry));
    return [...kept, ...now.filter((entry) => !holds(found, entry) && !holds(typed, entry))];
  }
  return [found, typed, now].every(isFields) ? laidOver(found as object, typed as object, now as object) : typed;
}

const holds = (list: readonly unknown[], entry: unknown) => list.some((other) => isSame(other, entry));

function isSame(one: unknown, other: unknown): boolean {
  if (Object.is(one, other)) return true;
  if (!isComposed(one) || !isComposed(other) || Array.isArray(one) !== Array.isArray(other)) return false;
  return Object.keys({ ...one, ...other }).every((key) => isSame(one[key], other[key]));
}

const isFields = (value: unknown) => Object.prototype.toString.call(value) === "[object Object]";

/** Lists and plain objects consist of their entries. A file is the same only as itself. */
const isComposed = (value: unknown): value is Record<string, unknown> => Array.isArray(value) || isFields(value);

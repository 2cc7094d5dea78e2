import { sendChange } from "../queries/send-change";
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
  /** Saves under the version of `record`, and answers with the record as it is then. */
  save: (edit: RecordEdit<Found, Values> & { changes: Partial<Values> }) => Promise<Found>;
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
 * Saves a form's changes. When somebody else was quicker, it answers with his record, the changes laid over it, and with the
 * refusal. A save whose answer got lost counts as soon as the record shows it.
 */
export async function saveEdit<Found, Values extends object>(
  edit: RecordEdit<Found, Values>,
  { valuesOf, together, read, save, hasVersion = true }: RecordStore<Found, Values>,
): Promise<RecordEdit<Found, Values> & { refusal?: unknown }> {
  const changes = changedFields(valuesOf(edit.record), edit.values, together);
  const laidOver = (record: Found) => ({ record, values: { ...valuesOf(record), ...changes } });
  const isStored = ({ record, values }: RecordEdit<Found, Values>) =>
    Boolean(record) && Object.keys(changes).length > 0 && !hasChanges(valuesOf(record), values);

  const task = hasVersion ? edit : laidOver(await read());
  try {
    const record = await sendChange(
      () => save({ ...task, changes }),
      async () => {
        const now = laidOver(await read());
        return isStored(now) ? now.record : undefined;
      },
    );
    return { record, values: valuesOf(record) };
  } catch (failure) {
    if (!hasVersion || !isVersionConflict(failure)) throw failure;
    const now = await read().then(laidOver, () => Promise.reject(failure));
    return isStored(now) ? now : { ...now, refusal: failure };
  }
}

function isSame(one: unknown, other: unknown): boolean {
  if (Object.is(one, other)) return true;
  if (!isComposed(one) || !isComposed(other) || Array.isArray(one) !== Array.isArray(other)) return false;
  return Object.keys({ ...one, ...other }).every((key) => isSame(one[key], other[key]));
}

/** Lists and plain objects consist of their entries. A file is the same only as itself. */
function isComposed(value: unknown): value is Record<string, unknown> {
  return Array.isArray(value) || Object.prototype.toString.call(value) === "[object Object]";
}

import { valueKey } from "./value-text";

export type DatumKey<Datum> = keyof Datum | ((datum: Datum, index: number, data: readonly Datum[]) => unknown);

type KeyOptions = {
  /** The series of each datum. */
  groups: readonly unknown[];
  /** Further values that may tell the data apart, such as their places on an axis. */
  candidates?: readonly (readonly unknown[])[];
  markId: string;
  /** The mark's configuration: it is warned about once. */
  warningIdentity?: object;
};

const warned = new WeakSet<object>();

/** What tells each datum apart, so that it keeps its key when the data change. */
export function resolveDatumKeys<Datum>(
  data: readonly Datum[],
  key: DatumKey<Datum> | undefined,
  { groups, candidates = [], markId, warningIdentity }: KeyOptions,
): unknown[] {
  if (typeof key === "function") return data.map((datum, index) => key(datum, index, data));
  if (key !== undefined) return data.map((datum) => datum[key]);

  const ownIds = data.map((datum) => field(datum, "id"));
  const dataIds = data.map((datum) => field(field(datum, "data"), "id"));
  for (const values of [ownIds, dataIds, ...candidates]) {
    const identities = values.map(identityOf);
    const pairs = new Set(identities.map((identity, index) => `${valueKey(groups[index])} ${valueKey(identity)}`));
    const whole = identities.length === data.length && identities.every((identity) => identity !== undefined);
    if (whole && pairs.size === data.length) return identities;
  }
  if (warningIdentity && !warned.has(warningIdentity)) {
    warned.add(warningIdentity);
    console.warn(`Chart mark "${markId}" tells its data apart by their order; give it a key.`);
  }
  return data.map((_, index) => index);
}

function field(value: unknown, name: string): unknown {
  return typeof value === "object" && value !== null ? (value as Record<string, unknown>)[name] : undefined;
}

function identityOf(value: unknown): string | number | undefined {
  if (typeof value === "string" || typeof value === "number") return value;
  if (value instanceof Date && !Number.isNaN(value.getTime())) return `date:${value.getTime()}`;
  return undefined;
}

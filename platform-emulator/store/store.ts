import type { DescMessage, JsonValue } from "@bufbuild/protobuf";
import { Table } from "./table";
import { TABLE_SCHEMAS } from "./table-schemas";

type Tables = { [Name in keyof typeof TABLE_SCHEMAS]: Table<(typeof TABLE_SCHEMAS)[Name]> };

/** What the platform knows: one store behind all of its services. */
export type Store = Tables & {
  /** What the schema has no message for, by a key that begins with its area: `profile/user-jana`. */
  values: Map<string, JsonValue>;
};

export function createStore(): Store {
  const tables = Object.fromEntries(
    Object.entries(TABLE_SCHEMAS).map(([name, schema]) => [name, new Table<DescMessage>(schema)]),
  );
  return { ...(tables as unknown as Tables), values: new Map() };
}

const tableNames = Object.keys(TABLE_SCHEMAS) as (keyof Tables)[];

export function saveStore(store: Store): JsonValue {
  const tables = Object.fromEntries(tableNames.map((name) => [name, store[name].save()]));
  return { tables, values: [...store.values] };
}

export function loadStore(store: Store, saved: JsonValue): void {
  const { tables, values } = saved as { tables: Record<string, JsonValue>; values: [string, JsonValue][] };
  for (const name of tableNames) store[name].load(tables[name] ?? []);
  for (const [key, value] of values) store.values.set(key, value);
}

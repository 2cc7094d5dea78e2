import { existsSync, readFileSync, renameSync, writeFileSync } from "node:fs";
import type { JsonValue } from "@bufbuild/protobuf";
import type { AuthTables, Row } from "../auth/auth-tables";
import { loadStore, type Store, saveStore } from "./store";

type State = { accounts: Record<keyof AuthTables, Row[]>; store: JsonValue };

const DATE = "$date";

/** Dates stay dates: the auth service compares them. */
function withMarkedDates(row: Row): Row {
  return Object.fromEntries(
    Object.entries(row).map(([key, value]) => [key, value instanceof Date ? { [DATE]: value.toISOString() } : value]),
  );
}

const reviveDate = (_: string, value: unknown) =>
  typeof value === "object" && value !== null && DATE in value ? new Date(String(value[DATE])) : value;

/** Fills accounts and store with what the last run has left. False when there is nothing. */
export function readState(path: string | undefined, accounts: AuthTables, store: Store): boolean {
  if (!path || !existsSync(path)) return false;
  const state = JSON.parse(readFileSync(path, "utf8"), reviveDate) as State;
  for (const [name, rows] of Object.entries(state.accounts)) accounts[name as keyof AuthTables].push(...rows);
  loadStore(store, state.store);
  return true;
}

export function writeState(path: string | undefined, accounts: AuthTables, store: Store): void {
  if (!path) return;
  const rows = Object.entries(accounts).map(([name, table]) => [name, table.map(withMarkedDates)]);
  const state = { accounts: Object.fromEntries(rows), store: saveStore(store) };
  // A crash half-way leaves the old file as it was.
  writeFileSync(`${path}.new`, JSON.stringify(state), { mode: 0o600 });
  renameSync(`${path}.new`, path);
}

/*
 * Turns the map of stored values into one JSON text and back, and derives the scope name under
 * which a session's values lie. Reading is strict: the first thing that does not fit throws, so
 * the caller gets a whole state or none. The names from `scopeOf` must match `scopeForm`, or a
 * state that was written could not be read again.
 */
import { createHash } from "node:crypto";
import {
  assertStorageKey,
  assertStorageValue,
  isRecord,
  MAX_SENSITIVE_STORAGE_BYTES,
  type SessionIdentity,
} from "#sdk/bridge";

/** Values by key, by the session that they belong to. */
export type SensitiveState = Map<string, Map<string, string>>;

export const MAX_KEYS_PER_SCOPE = 512;

const VERSION = 1;
const MAX_SCOPES = 16;
/**
 * A SHA-256 digest has 32 bytes, which base64url writes as 43 characters without padding.
 */
const scopeForm = /^[A-Za-z0-9_-]{43}$/;

/** The name of one person's data in one organization. It tells nothing about either. */
export function scopeOf({ subject, organizationId, supportContextOrganizationId }: SessionIdentity): string {
  // The JSON array keeps the borders between the parts: "a" and "bc" hash differently from "ab"
  // and "c", which simply joined would both be "abc".
  const parts = JSON.stringify([subject, organizationId, supportContextOrganizationId ?? null]);
  return createHash("sha256").update(parts).digest("base64url");
}

/**
 * Counts UTF-8 bytes, not characters, so "é" counts as 2. Scope names and JSON syntax are left
 * out.
 */
export function stateBytes(state: SensitiveState): number {
  let total = 0;
  for (const values of state.values()) {
    for (const [key, value] of values) total += Buffer.byteLength(key) + Buffer.byteLength(value);
  }
  return total;
}

export function serializeState(state: SensitiveState): string {
  const scopes = [...state].map(([scope, values]) => ({ scope, values: [...values] }));
  return JSON.stringify({ version: VERSION, scopes });
}

/** Reads what `serializeState` wrote, and nothing else. */
export function parseState(text: string): SensitiveState {
  const envelope: unknown = JSON.parse(text);
  if (!isRecord(envelope) || !hasKeys(envelope, ["scopes", "version"]) || envelope.version !== VERSION) {
    throw new Error("Desktop storage envelope is invalid");
  }
  const { scopes } = envelope;
  if (!Array.isArray(scopes) || scopes.length > MAX_SCOPES) throw new Error("Desktop storage envelope is invalid");
  const state: SensitiveState = new Map();
  for (const entry of scopes as unknown[]) {
    if (!isRecord(entry) || !hasKeys(entry, ["scope", "values"])) throw new Error("Desktop storage scope is invalid");
    const { scope, values } = entry;
    // A repeated scope is refused, since `state.set` would silently replace the values of the
    // first.
    const isNew = typeof scope === "string" && scopeForm.test(scope) && !state.has(scope);
    if (!isNew || !Array.isArray(values) || values.length > MAX_KEYS_PER_SCOPE) {
      throw new Error("Desktop storage scope is invalid");
    }
    state.set(scope, parseValues(values));
  }
  if (stateBytes(state) > MAX_SENSITIVE_STORAGE_BYTES) throw new Error("Desktop storage exceeds its total bound");
  return state;
}

function parseValues(pairs: unknown[]): Map<string, string> {
  const values = new Map<string, string>();
  for (const pair of pairs) {
    if (!Array.isArray(pair) || pair.length !== 2) throw new Error("Desktop storage entry is invalid");
    const key = assertStorageKey(pair[0]);
    if (values.has(key)) throw new Error("Desktop storage entry is duplicated");
    values.set(key, assertStorageValue(pair[1]));
  }
  return values;
}

/**
 * `keys` must be given in sorted order, because only the record's own keys are sorted here.
 */
function hasKeys(record: Record<string, unknown>, keys: string[]): boolean {
  return Object.keys(record).sort().join() === keys.join();
}

import {
  assertStorageKey,
  assertStorageValue,
  isDurableStorageKey,
  MAX_SENSITIVE_STORAGE_BYTES,
  type SessionIdentity,
} from "#sdk/bridge";
import { privateFile } from "./private-file";
import type { SecretStorage } from "./secret-storage";
import {
  MAX_KEYS_PER_SCOPE,
  parseState,
  type SensitiveState,
  scopeOf,
  serializeState,
  stateBytes,
} from "./state-envelope";

export const SENSITIVE_STATE_FILE = "dashboard-sensitive-state.v1.enc";

/** Escapes can make the text several times as long as the values in it. */
const MAX_FILE_BYTES = 8 * MAX_SENSITIVE_STORAGE_BYTES;

/** What pages keep beyond a restart: drafts, and records of orders that are just being created. */
export type SensitiveStateStore = {
  get(identity: SessionIdentity, key: string): string | null;
  set(identity: SessionIdentity, key: string, value: string): void;
  remove(identity: SessionIdentity, key: string): void;
  clearAll(): void;
  /** Empties the store, unless the session stays the same. */
  transition(before: SessionIdentity | null, after: SessionIdentity | null): void;
};

/**
 * - `file`: the encrypted file mirrors the memory.
 * - `late`: there is no file, since it could not be written; each change tries again.
 * - `memory`: there is no file, and there will be none in this run.
 * - `stranded`: secret storage is gone, and the file was left alone because it holds durable records.
 */
type Persistence = "file" | "late" | "memory" | "stranded";

type Options = { path: string; secrets: SecretStorage };

export function createSensitiveStateStore({ path, secrets }: Options): SensitiveStateStore {
  const file = privateFile(path, MAX_FILE_BYTES);
  let persistence: Persistence = "file";
  let state: SensitiveState = new Map();
  let currentScope: string | null = null;

  function removeFile(): void {
    try {
      file.remove();
    } catch (error) {
      throw new Error("Desktop storage persistence could not be cleared", { cause: error });
    }
  }

  function load(): void {
    try {
      if (!secrets.isAvailable()) throw new Error("Secret storage is unavailable");
      const secret = file.read();
      if (!secret) return;
      const text = secrets.decrypt(secret);
      if (Buffer.byteLength(text) > MAX_FILE_BYTES) throw new Error("Desktop storage plaintext exceeds its bound");
      state = parseState(text);
    } catch {
      persistence = "memory";
      file.discard();
    }
  }

  const mayPersist = () => persistence === "file" || persistence === "late";

  /** Whether the file now says what the memory says, or none is needed. */
  function persist(): boolean {
    try {
      if (state.size === 0 && tryRemoveFile()) return true;
      if (persistence === "memory") return true;
      if (persistence === "stranded" || !secrets.isAvailable()) return false;
      const secret = secrets.encrypt(serializeState(state));
      if (secret.length > MAX_FILE_BYTES) return false;
      file.replace(secret);
      persistence = "file";
      return true;
    } catch {
      return persistence === "late" && !holdsDurable(state);
    }
  }

  function tryRemoveFile(): boolean {
    try {
      file.remove();
      if (persistence === "stranded") persistence = "memory";
      return true;
    } catch {
      return false;
    }
  }

  const holdsDurable = (held: SensitiveState) =>
    [...held.values()].some((values) => [...values.keys()].some(isDurableStorageKey));

  /** The keyring can be locked or removed at any time. */
  function watchSecretStorage(): void {
    if (!mayPersist() || secrets.isAvailable()) return;
    if (holdsDurable(state)) {
      persistence = "stranded";
      return;
    }
    removeFile();
    persistence = "memory";
  }

  /** Returns the function that takes everything back. */
  function takeSnapshot(): () => void {
    const held = new Map([...state].map(([scope, values]) => [scope, new Map(values)]));
    const scope = currentScope;
    return () => {
      state = held;
      currentScope = scope;
    };
  }

  /** Drops what belongs to anybody else before anything is read. */
  function select(identity: SessionIdentity): string {
    watchSecretStorage();
    const scope = scopeOf(identity);
    if (scope === currentScope) return scope;
    const restore = takeSnapshot();
    const foreign = [...state.keys()].filter((other) => other !== scope);
    for (const other of foreign) state.delete(other);
    currentScope = scope;
    if (foreign.length > 0 && !persist()) {
      restore();
      throw new Error("Desktop storage persistence could not be updated");
    }
    return scope;
  }

  function empty(nextScope: string | null): void {
    currentScope = nextScope;
    state = new Map();
    if (!persist()) throw new Error("Desktop storage persistence could not be cleared");
  }

  load();

  return {
    get(identity, key) {
      assertStorageKey(key);
      return state.get(select(identity))?.get(key) ?? null;
    },

    set(identity, key, value) {
      assertStorageKey(key);
      assertStorageValue(value);
      const durable = isDurableStorageKey(key);
      const scope = select(identity);
      if (durable && !mayPersist()) throw new Error("Durable desktop storage is unavailable");
      const restore = takeSnapshot();
      const values = state.get(scope) ?? new Map<string, string>();
      if (!values.has(key) && values.size >= MAX_KEYS_PER_SCOPE) {
        throw new Error("Desktop storage contains too many keys");
      }
      state.set(scope, values.set(key, value));
      if (stateBytes(state) > MAX_SENSITIVE_STORAGE_BYTES) {
        restore();
        throw new Error("Desktop storage exceeds its total bound");
      }
      if (persist()) return;
      if (holdsDurable(state)) {
        restore();
        throw new Error("Durable desktop storage is unavailable");
      }
      if (!tryRemoveFile()) {
        restore();
        throw new Error("Desktop storage persistence could not be updated");
      }
      persistence = "late";
    },

    remove(identity, key) {
      assertStorageKey(key);
      const scope = select(identity);
      const restore = takeSnapshot();
      const values = state.get(scope);
      if (!values?.delete(key)) return;
      if (values.size === 0) state.delete(scope);
      if (persist()) return;
      restore();
      throw new Error("Desktop storage persistence could not be updated");
    },

    clearAll: () => empty(null),

    transition(before, after) {
      const oldScope = before ? scopeOf(before) : currentScope;
      const newScope = after ? scopeOf(after) : null;
      if (oldScope === newScope) currentScope = newScope;
      else empty(newScope);
    },
  };
}

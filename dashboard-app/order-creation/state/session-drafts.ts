import { useEffect, useSyncExternalStore } from "react";
import type { PersistOptions, PersistStorage } from "zustand/middleware";
import { registerSessionDraftStore, sensitiveStateStorage, waitForStoreHydration } from "#app/runtime";

type JsonRules = {
  replacer?: (this: unknown, key: string, value: unknown) => unknown;
  reviver?: (this: unknown, key: string, value: unknown) => unknown;
};

/** A store of drafts by whom they belong to, kept until the session ends. */
export type DraftStore = {
  setState(state: object): void;
  persist: {
    getOptions(): { name?: string; version?: number };
    hasHydrated(): boolean;
    rehydrate(): unknown;
    onFinishHydration(listener: () => void): () => void;
  };
};

type DraftOptions<State, Stored> = {
  name: string;
  version: number;
  json?: JsonRules;
  store: () => DraftStore;
  select: (state: State) => Stored;
  /** Reads what any version has stored. */
  read: (stored: unknown, version: number) => Stored;
  merge: (stored: Stored, state: State) => State;
};

/** How a store of drafts is kept: encrypted by the host on the desktop, else in the browser. */
export function sessionDraftOptions<State, Stored>({
  name,
  version,
  json,
  store,
  select,
  read,
  merge,
}: DraftOptions<State, Stored>): PersistOptions<State, Stored> {
  return {
    name,
    version,
    partialize: select,
    migrate: read,
    merge: (stored, state) => merge(read(stored, version), state),
    storage: draftStorage(json, () => store().persist.hasHydrated()),
    // The session loads it, see below.
    skipHydration: true,
  };
}

function parseStored(text: string | null, json?: JsonRules) {
  try {
    return text === null ? null : JSON.parse(text, json?.reviver);
  } catch {
    // A text that is none of ours must not keep the form from opening.
    return null;
  }
}

function draftStorage<Stored>(json: JsonRules | undefined, isLoaded: () => boolean): PersistStorage<Stored> {
  const parse = (text: string | null) => parseStored(text, json);
  return {
    getItem(name) {
      const text = sensitiveStateStorage.getItem(name);
      return text instanceof Promise ? text.then(parse) : parse(text);
    },
    async setItem(name, value) {
      // Until the stored drafts are read, this would overwrite them. What another tab has written need not be written again.
      if (!isLoaded() || isTakingOver) return;
      try {
        await sensitiveStateStorage.setItem(name, JSON.stringify(value, json?.replacer));
      } catch {
        // The session is ending, or there is no room: the draft stays in memory.
      }
    },
    removeItem: (name) => sensitiveStateStorage.removeItem(name),
  };
}

/** Loads a store's drafts and forgets them with the session. `clear` keeps the drafts whose key it is told to keep. */
export function followSession(store: DraftStore, clear: (isKept: (scopeKey: string) => boolean) => void): void {
  // Writes what was migrated, and what began before the stored drafts were there.
  store.persist.onFinishHydration(() => store.setState({}));
  registerSessionDraftStore({
    clear: (isKept: (scopeKey: string) => boolean = () => false) => clear(isKept),
    rehydrate: () => store.persist.rehydrate(),
    hasHydrated: () => store.persist.hasHydrated(),
  });
}

let isTakingOver = false;
let sending = 0;
const heldBack = new Set<() => void>();

/** While an order is being sent, nothing from another tab takes its place. Ends with the function that is given back. */
export function holdDrafts(): () => void {
  sending += 1;
  return () => {
    sending -= 1;
    if (sending > 0) return;
    for (const takeOver of heldBack) takeOver();
    heldBack.clear();
  };
}

/**
 * Goes on with what is typed in another tab of the browser. What is removed there stays here: its order may be placed, and the
 * next press says so.
 */
export function followOtherTabs<Draft>(
  store: DraftStore,
  { field, json }: { field: string; json?: JsonRules },
  takeOver: (changed: Record<string, Draft>) => void,
): void {
  const { name, version } = store.persist.getOptions();
  const read = (text: string | null, rules?: JsonRules): Record<string, Draft> => {
    const stored = parseStored(text, rules);
    return (stored?.version === version && stored?.state?.[field]) || {};
  };
  globalThis.addEventListener?.("storage", ({ key, oldValue, newValue, storageArea }: StorageEvent) => {
    if (!key || key !== name || !store.persist.hasHydrated()) return;
    const [before, after] = [read(oldValue), read(newValue)];
    const isChanged = (scope: string) => JSON.stringify(before[scope]) !== JSON.stringify(after[scope]);
    const takeChanged = () => {
      // A tab that has slept hears of each change late: only the last one counts.
      const latest = read(storageArea?.getItem(key) ?? null, json);
      const changed = Object.entries(latest).filter(([scope]) => isChanged(scope));
      if (changed.length === 0) return;
      isTakingOver = true;
      takeOver(Object.fromEntries(changed));
      isTakingOver = false;
    };
    if (sending > 0) heldBack.add(takeChanged);
    else takeChanged();
  });
}

/** Drafts by scope without one of them; the same object when there is nothing to remove. */
export function withoutDraft<Draft>(drafts: Record<string, Draft>, key: string): Record<string, Draft> {
  if (!Object.hasOwn(drafts, key)) return drafts;
  const { [key]: _, ...others } = drafts;
  return others;
}

export function keptDrafts<Draft>(
  drafts: Record<string, Draft>,
  isKept: (scopeKey: string) => boolean,
): Record<string, Draft> {
  return Object.fromEntries(Object.entries(drafts).filter(([key]) => isKept(key)));
}

/** Whether the stored drafts have been read. A store that gave up while nobody was signed in tries again. */
export function useStoreHydration(store: DraftStore): boolean {
  const isHydrated = useSyncExternalStore(store.persist.onFinishHydration, store.persist.hasHydrated);
  useEffect(() => {
    if (!isHydrated) waitForStoreHydration({ ...store.persist, clear() {} }).catch(() => {});
  }, [store, isHydrated]);
  return isHydrated;
}

/**
 * Wraps the browser's storage in three plain operations, or gives null so that callers need only
 * one check.
 */
export type LocalStorage = {
  getItem(key: string): string | null;
  setItem(key: string, value: string): void;
  removeItem(key: string): void;
};

/** The browser's local storage, or null where there is none or the user has closed it. */
export function safeLocalStorage(): LocalStorage | null {
  // Reading the `localStorage` property can itself throw, for instance where the user blocks site
  // data, so it has to happen inside the `try`.
  try {
    const storage: Storage | undefined = globalThis.localStorage;
    if (typeof storage !== "object" || storage === null) return null;
    const { getItem, setItem, removeItem } = storage;
    if ([getItem, setItem, removeItem].some((operation) => typeof operation !== "function")) return null;
    return {
      getItem(key) {
        // A replaced storage may answer with something other than text; the declared type holds
        // only because of this check.
        const value: unknown = storage.getItem(key);
        return typeof value === "string" ? value : null;
      },
      setItem: (key, value) => storage.setItem(key, value),
      removeItem: (key) => storage.removeItem(key),
    };
  } catch {
    return null;
  }
}

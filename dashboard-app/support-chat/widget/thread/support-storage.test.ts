/*
 * Checks how stored chat data moves to new key names, how a contact is read from damaged entries,
 * and that scopes stay apart. Storage is replaced by objects in memory, made afresh before each
 * test.
 */
import { beforeEach, expect, it, vi } from "vitest";
import { keepSupportChatContact, migrateSupportChatStorageKeys, readSupportChatContact } from "./support-storage";

/**
 * Has the parts of Storage that the migration uses, and shows its map so that a test can compare
 * all entries at once.
 */
function memoryStorage(entries: Record<string, string> = {}) {
  const values = new Map(Object.entries(entries));
  return {
    values,
    get length() {
      return values.size;
    },
    // A real Storage also gives null past the end.
    key: (index: number) => [...values.keys()][index] ?? null,
    getItem: (key: string) => values.get(key) ?? null,
    setItem: (key: string, value: string) => void values.set(key, value),
    removeItem: (key: string) => void values.delete(key),
  };
}

const chat = "trovela.support-chat.";
const contactKey = `${chat}contact.unresolved.v3`;

beforeEach(() => {
  // Reading a contact returns an empty one at once where there is no window, so there has to be
  // one here.
  vi.stubGlobal("window", {});
  // Starts with an entry under an old key, so that a length of 0 later proves that reading has
  // cleared it away.
  vi.stubGlobal("localStorage", memoryStorage({ [`${chat}contact`]: "{}" }));
  vi.stubGlobal("sessionStorage", memoryStorage());
});

it("takes over what an older version has kept, but never over something newer", () => {
  const storage = memoryStorage({
    [`${chat}a.v1`]: "old a",
    [`${chat}b.v1`]: "old b",
    [`${chat}b.v2`]: "new b",
    [`${chat}cv1`]: "no suffix",
    "other.a.v1": "not ours",
  });
  // "cv1" ends in v1 but has no dot before it, so it must stay, as must the key with a foreign
  // prefix.
  migrateSupportChatStorageKeys(storage, "v1", "v2");
  expect(Object.fromEntries(storage.values)).toEqual({
    [`${chat}a.v2`]: "old a",
    [`${chat}b.v2`]: "new b",
    [`${chat}cv1`]: "no suffix",
    "other.a.v1": "not ours",
  });
});

it.each([
  ['{"name":5,"email":"a@b.de"}', { name: "", email: "a@b.de" }],
  ["null", { name: "", email: "" }],
  ["{", { name: "", email: "" }],
])("reads a contact from %s", (stored, contact) => {
  sessionStorage.setItem(contactKey, stored);
  expect(readSupportChatContact()).toEqual(contact);
  expect(localStorage.length).toBe(0);
});

it("keeps the contact of one scope from another", () => {
  keepSupportChatContact({ name: "Jana", email: "a@b.de" }, "one");
  expect(readSupportChatContact("one").name).toBe("Jana");
  expect(readSupportChatContact("other").name).toBe("");
});

/*
 * Checks the encrypted store for values that belong to one signed-in identity. Two kinds of key
 * behave differently: an ordinary draft may live on in memory when it can't be written, while a
 * durable record is refused with an error. Most tests write through one store and then open a
 * second one on the same path, which sees only what reached the disk. The secrets are fakes that a
 * test can switch off or make fail.
 */
import { existsSync, mkdirSync, readFileSync, statSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { expect, it, vi } from "vitest";
import { CREATE_ORDER_RECOVERY_KEY_PREFIX, MAX_SENSITIVE_STORAGE_BYTES } from "#sdk/bridge";
import { createTemporaryFolder, createTestSecrets } from "#shell/testing";
import { createSensitiveStateStore } from "./index";

const anna = { subject: "anna", organizationId: "rhein" };
/**
 * Differs from the other identity only in the subject, so the organization alone must not be
 * enough to share values.
 */
const bert = { subject: "bert", organizationId: "rhein" };
const durableKey = `${CREATE_ORDER_RECOVERY_KEY_PREFIX}1`;

function startStore() {
  const path = join(createTemporaryFolder(), "data", "state.enc");
  const secrets = createTestSecrets();
  // Every call gives a store with nothing in memory, as after a restart, but with the same file
  // and secrets.
  const open = () => createSensitiveStateStore({ path, secrets });
  return { path, secrets, open, store: open() };
}

it("takes exactly 1,048,576 bytes and refuses one more without changing anything", () => {
  const { path, open, store } = startStore();
  // Keys count too, and "ü" takes two bytes in UTF-8: 1000 of them make 2000, the keys "a" and "b"
  // make 2, and the second value fills the remaining 1,046,574.
  const [first, second] = ["ü".repeat(1000), "x".repeat(MAX_SENSITIVE_STORAGE_BYTES - 2000 - 2)];
  store.set(anna, "a", first);
  store.set(anna, "b", second);
  const file = readFileSync(path);
  expect(() => store.set(anna, "b", `${second}x`)).toThrow("Desktop storage exceeds its total bound");
  // Even an empty value is too much, because its key adds one byte.
  expect(() => store.set(anna, "c", "")).toThrow("Desktop storage exceeds its total bound");
  expect(readFileSync(path).equals(file)).toBe(true);
  expect(open().get(anna, "b")).toBe(second);
  store.set(anna, "a", "short");
  expect(open().get(anna, "a")).toBe("short");
  // Only the permission bits are compared: the owner may read and write, nobody else may do
  // anything.
  expect(statSync(path).mode & 0o777).toBe(0o600);
});

// Overwrites the single byte at index 40, drops the last byte, or leaves nothing.
it.each([
  { name: "tampered", change: (file: Buffer) => file.fill(0, 40, 41) },
  { name: "cut", change: (file: Buffer) => file.subarray(0, -1) },
  { name: "empty", change: () => Buffer.alloc(0) },
])("starts empty with a file that is $name, and deletes it", ({ change }) => {
  const { path, open, store } = startStore();
  store.set(anna, "a", "1");
  writeFileSync(path, change(readFileSync(path)));
  expect(open().get(anna, "a")).toBeNull();
  expect(existsSync(path)).toBe(false);
});

it("opens though its file can be neither read nor deleted, and keeps drafts for this run", () => {
  const path = join(createTemporaryFolder(), "state.enc");
  // A folder in place of the file makes reading, deleting and replacing fail alike.
  mkdirSync(path);
  const store = createSensitiveStateStore({ path, secrets: createTestSecrets() });
  store.set(anna, "a", "1");
  expect(store.get(anna, "a")).toBe("1");
  expect(() => store.set(anna, durableKey, "{}")).toThrow("Durable desktop storage is unavailable");
});

it("drops what belongs to somebody else before it reads", () => {
  const { open, store } = startStore();
  store.set(anna, "a", "1");
  // The copy has equal fields but is another object, so this shows that identities are compared by
  // content.
  store.transition(anna, { ...anna });
  expect(store.get(anna, "a")).toBe("1");
  // This read by somebody else also deletes the value on disk: the next line opens a new store for
  // the first identity and finds nothing.
  expect(open().get(bert, "a")).toBeNull();
  expect(open().get(anna, "a")).toBeNull();
});

it("keeps values for this run where there is no secret storage, but no durable ones", () => {
  const { path, secrets, open } = startStore();
  secrets.available = false;
  const store = open();
  store.set(anna, "a", "1");
  expect(() => store.set(anna, durableKey, "{}")).toThrow("Durable desktop storage is unavailable");
  store.set(anna, "b", "2");
  store.set(anna, "b", "1");
  store.remove(anna, "b");
  expect([store.get(anna, "a"), store.get(anna, "b")]).toEqual(["1", null]);
  // Without secret storage nothing may reach the disk, not even unencrypted.
  expect(existsSync(path)).toBe(false);
  store.clearAll();
  expect(store.get(anna, "a")).toBeNull();
});

it("leaves durable records on disk when secret storage goes away", () => {
  const { secrets, open, store } = startStore();
  store.set(anna, durableKey, "{}");
  secrets.available = false;
  // Here an ordinary draft is refused as well, unlike in the test before, because the file holds a
  // durable record that must not be lost. The refused value isn't kept in memory either.
  expect(() => store.set(anna, "a", "1")).toThrow("Durable desktop storage is unavailable");
  expect(store.get(anna, "a")).toBeNull();
  secrets.available = true;
  expect(open().get(anna, durableKey)).toBe("{}");
});

it("goes on in memory while a draft cannot be written, and keeps it with the next change", () => {
  const { path, secrets, open, store } = startStore();
  store.set(anna, "a", "1");
  const locked = vi.spyOn(secrets, "encrypt").mockImplementation(() => {
    throw new Error("The keyring is locked");
  });
  // A refused durable record leaves the file with the earlier draft as it was.
  expect(() => store.set(anna, durableKey, "{}")).toThrow("Durable desktop storage is unavailable");
  expect(existsSync(path)).toBe(true);
  store.set(anna, "a", "2");
  expect(() => store.set(anna, durableKey, "{}")).toThrow("Durable desktop storage is unavailable");
  store.set(anna, "b", "1");
  store.remove(anna, "b");
  expect(store.get(anna, "a")).toBe("2");
  // The file held the outdated "1". It is gone, so that a restart can't bring that value back
  // while "2" exists only in memory.
  expect(existsSync(path)).toBe(false);

  locked.mockRestore();
  // The first write that succeeds takes along everything in memory, so the draft "2" reaches the
  // disk together with the durable record.
  store.set(anna, durableKey, "{}");
  expect(open().get(anna, "a")).toBe("2");
});

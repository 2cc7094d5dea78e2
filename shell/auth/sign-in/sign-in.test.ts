/*
 * Runs callback parsing and the pending sign-in store against real encoded records and files in
 * temporary folders. One generated state and verifier pair serves the whole file, so the encoded
 * callback and the stored sign-in carry the same state.
 */
import { join } from "node:path";
import { expect, it } from "vitest";
import { createTemporaryFolder, createTestSecrets } from "#shell/testing";
import { findAuthCallbackLink, parseAuthCallbackRecord } from "./callback-link";
import { createPendingPkceStore } from "./pending-pkce-store";
import { createDesktopPkceAuthorization } from "./pkce";

const { state, verifier } = createDesktopPkceAuthorization();
const sound = { identifier: "a-one-time-token-of-the-page", state };
const encode = (record: unknown) => Buffer.from(JSON.stringify(record)).toString("base64url");

// Rows without a record expect null. In the respelled row the JSON is 67 bytes, one more than a
// multiple of three, so the last character carries four unused bits: Q and R decode alike, but
// encoding again gives Q. The 760-letter identifier makes 1080 characters, over the limit of 1024.
it.each([
  { name: "a sound record", text: encode(sound), record: sound },
  { name: "padding", text: `${encode(sound)}==`, record: sound },
  { name: "a third member", text: encode({ ...sound, more: 1 }) },
  { name: "a list", text: encode([sound]) },
  {
    name: "another spelling of the same bytes",
    text: `${encode({ identifier: "a".repeat(17), state }).slice(0, -1)}R`,
  },
  { name: "too long a record", text: encode({ ...sound, identifier: "a".repeat(760) }) },
  { name: "a state of the wrong length", text: encode({ ...sound, state: `${state}a` }) },
  { name: "a path", text: `../${encode(sound)}` },
])("reads a callback with $name", ({ text, record = null }) => {
  expect(parseAuthCallbackRecord(text)).toEqual(record);
});

it("finds the callback among the arguments of a second start", () => {
  const link = `com.trovela.dashboard:/auth/callback/${encode(sound)}`;
  expect(findAuthCallbackLink(["app", "--flag", "com.trovela.dashboard:/orders", link])).toBe(link);
  // The address has to open the argument; inside another URL it does not count.
  expect(findAuthCallbackLink(["app", `https://x.example/?${link}`])).toBeNull();
});

// Both bounds are inclusive: saved at 10,000,000, the record is still found at 11,800,000 and at
// 9,970,000, but not one millisecond beyond either.
it.each([
  { name: "in time", laterMs: 30 * 60_000, found: true },
  { name: "too late", laterMs: 30 * 60_000 + 1, found: false },
  { name: "just before it was made", laterMs: -30_000, found: true },
  { name: "long before it was made", laterMs: -30_001, found: false },
])("finds a waiting sign-in after a restart $name: $found", ({ laterMs, found }) => {
  const clock = { now: 10_000_000 };
  const options = {
    path: join(createTemporaryFolder(), "pending"),
    secrets: createTestSecrets(),
    now: () => clock.now,
  };
  createPendingPkceStore(options).save({ state, verifier });
  clock.now += laterMs;
  // A second store starts with empty memory, so whatever it finds came from the file.
  const store = createPendingPkceStore(options);
  expect(store.consumeMatching("another")).toBeNull();
  expect(store.hasPending()).toBe(found);
  expect(store.consumeMatching(state)?.verifier).toBe(found ? verifier : undefined);
  expect(store.hasPending()).toBe(false);
});

it("goes on from memory when the disk is full", () => {
  // No room either: beside a name this long, the new file's own is too long to be written.
  const path = join(createTemporaryFolder(), "p".repeat(240));
  const store = createPendingPkceStore({ path, secrets: createTestSecrets(), now: Date.now });
  store.save({ state, verifier });
  expect(store.consumeMatching(state)?.verifier).toBe(verifier);
});

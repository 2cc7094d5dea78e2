/*
 * Checks how long file operations wait for another program, and that removed content stays
 * removed. The waiting tests use a work function that fails until a given time, each under its own
 * name, because onceFree remembers in vain waits by path for the whole process.
 */
import { existsSync, mkdirSync, readFileSync, renameSync, rmdirSync } from "node:fs";
import { join } from "node:path";
import { expect, it } from "vitest";
import { createTemporaryFolder } from "#shell/testing";
import { onceFree, privateFile } from "./private-file";

/** Another program has the file open until then. */
const heldUntil = (end: number) => () => {
  if (performance.now() < end) throw Object.assign(new Error("operation not permitted"), { code: "EPERM" });
};

it("waits for a file that another program has open for a moment", () => {
  expect(() => onceFree("a", heldUntil(performance.now() + 150))).not.toThrow();
  // 800 ms is more than the default patience of 500 ms, so this passes only because the third
  // argument is used.
  expect(() => onceFree("c", heldUntil(performance.now() + 800), 3_000)).not.toThrow();
});

it("waits in vain only once, until the file was free again", () => {
  const waitFor = (end: number) => {
    const begin = performance.now();
    expect(() => onceFree("b", heldUntil(end))).toThrow("operation not permitted");
    return performance.now() - begin;
  };
  expect(waitFor(Number.POSITIVE_INFINITY)).toBeGreaterThan(400);
  expect(waitFor(Number.POSITIVE_INFINITY)).toBeLessThan(400);
  // The end time 0 has long passed, so this succeeds at once and clears the memory of "b". The
  // next wait is a full one again.
  onceFree("b", heldUntil(0));
  expect(waitFor(Number.POSITIVE_INFINITY)).toBeGreaterThan(400);
});

it("never gives back what was removed, though the file could be neither deleted nor emptied", () => {
  const path = join(createTemporaryFolder(), "state");
  const aside = `${path}-aside`;
  privateFile(path, 100).replace("secret");
  // A folder in its place can't be deleted as a file.
  renameSync(path, aside);
  // Deleting and truncating both fail on a folder, so remove falls back to the mark beside the
  // path.
  mkdirSync(path);
  privateFile(path, 100).remove();
  rmdirSync(path);
  renameSync(aside, path);

  // The old content is back, but the mark is still there: read treats the file as empty and
  // deletes both.
  const restarted = privateFile(path, 100);
  expect(restarted.read()).toBeNull();
  expect(existsSync(path)).toBe(false);
  restarted.replace("new");
  expect(privateFile(path, 100).read()).toEqual(readFileSync(path));
});

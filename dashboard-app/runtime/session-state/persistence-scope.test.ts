/*
 * Pins down which scope keys can be read, and which entry wins when several older keys fall
 * together under one.
 */
import { expect, it } from "vitest";
import { migratePersistedScopeEntries, parsePersistenceScopeKey, persistenceScopeKey } from "./persistence-scope";

it.each([
  ["u:1|o:2", { userId: "1", organizationId: "2" }],
  ["u:1|o:2|t:fleet", { userId: "1", organizationId: "2", organizationType: "fleet" }],
  ["u:|o:2", null],
  ["u:1|o:", null],
  ["u:1|o:2|t:", null],
  ["x:1|o:2", null],
])("reads %s", (key, scope) => {
  expect(parsePersistenceScopeKey(key)).toEqual(scope);
});

it("keeps the most telling of several older entries", () => {
  const entries = {
    anonymous: "a",
    "u:1|o:1|t:fleet": "known",
    "u:1|o:1|t:unknown": "unknown",
    "u:1|o:2": "plain",
    "u:1|o:2|t:fleet": "known",
    broken: "x",
  };
  // For organization 1, `fleet` outranks the `unknown` that follows it; for organization 2, the
  // key without a type holds against the later `fleet`. `broken` is no scope key and goes.
  expect(migratePersistedScopeEntries(entries, "anonymous")).toEqual({
    anonymous: "a",
    "u:1|o:1": "known",
    "u:1|o:2": "plain",
  });
  expect(persistenceScopeKey(undefined, "2", "anonymous")).toBe("anonymous");
});

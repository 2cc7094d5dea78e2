/*
 * Checks reading the token from the hash together with judging its form, since the page runs one
 * after the other.
 */
import { expect, it } from "vitest";
import { isFacilityArrivalToken, readArrivalTokenFromHash } from "./arrival-token";

/**
 * Seven times five characters make 35, cut to 32: the shortest accepted length. Dropping one more
 * gives 31 and must fail.
 */
const token = "Ab3_-".repeat(7).slice(0, 32);

it.each([
  { hash: `#${token}`, read: token, isToken: true },
  { hash: `# ${token.replaceAll("_", "%5F")} `, read: token, isToken: true },
  { hash: `#${"a".repeat(128)}`, read: "a".repeat(128), isToken: true },
  { hash: `#${"a".repeat(129)}`, read: "a".repeat(129), isToken: false },
  { hash: `#${token.slice(1)}`, read: token.slice(1), isToken: false },
  { hash: `#${token}=`, read: `${token}=`, isToken: false },
  { hash: "#%zz", read: "", isToken: false },
  { hash: "", read: "", isToken: false },
])("reads $hash", ({ hash, read, isToken }) => {
  expect(readArrivalTokenFromHash(hash)).toBe(read);
  expect(isFacilityArrivalToken(read)).toBe(isToken);
});

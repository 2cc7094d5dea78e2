/*
 * Checks where a list goes on after its third entry has left, with one letter for each entry.
 */
import { expect, it } from "vitest";
import { nextPlace } from "./next-place";

it.each([
  { change: "nothing else", now: "abde", next: "d" },
  { change: "another one above has left too", now: "bde", next: "d" },
  { change: "a new one has come on top", now: "xabde", next: "d" },
  { change: "the one above has moved to the top", now: "bade", next: "d" },
  { change: "the one below has moved to the top", now: "dabe", next: "e" },
  { change: "its record stands there anew", now: "abxde", next: "x" },
  { change: "all records stand there anew", now: "vwxyz", next: "x" },
  { change: "only its button has gone, and one above", now: "bcde", next: "c" },
  { change: "all below have gone with it", now: "ab", next: undefined },
])("goes on at $next in the list abcde without c: $change", ({ now, next }) => {
  // For "dabe" the running counts are 0, 1, 0, -1, 0; the lowest is at index 3, which is "e". For
  // "ab" the index is 2, past the end, hence undefined.
  expect(now[nextPlace([..."abcde"], 2, [...now])]).toBe(next);
});

/*
 * Checks that the type is compared without case or outer blanks, and that the size limit itself
 * passes.
 */
import { expect, it } from "vitest";
import { logoFileProblem } from "./logo-file";

it.each([
  ["image/jpg", 1, undefined],
  [" IMAGE/PNG ", 5_242_880, undefined],
  ["image/png", 5_242_881, "size"],
  ["image/gif", 1, "type"],
])("a file of type %j and %i bytes has the problem %s", (type, size, problem) => {
  expect(logoFileProblem({ type, size })).toBe(problem);
});

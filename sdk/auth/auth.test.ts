/*
 * Tests the auth checks through the module's index: which operation records and metadata are
 * refused, which pass, and how the password rules and their checklist behave. Most cases sit in
 * tables that pair an input with the expected refusal or code, at or just past a limit where there
 * is one.
 */
import { expect, it } from "vitest";
import { parseDesktopAuthOperation, passwordRuleState, sanitizeDesktopAuthMetadata, validatePassword } from "./index";

/**
 * These three records are sound as they stand, so each case below fails through the one thing it
 * changes. The listing needs no fields because all of its fields are optional.
 */
const invite = { operation: "organization.inviteMember", email: "a@b.example", role: "driver" };
const organization = { operation: "organization.create", name: "Rhein", slug: "rhein", type: "fleet" };
const listing = { operation: "organization.listMembers" };

// The list of 17 roles is one over the limit. The GIF fails twice: its type is not among the
// allowed ones, and a data URL is not https either.
it.each([
  { record: { ...invite, extra: 1 }, refusal: "Unexpected desktop auth field: extra" },
  { record: { ...invite, role: Array(17).fill("driver") }, refusal: "Role list is invalid" },
  { record: { ...invite, role: [] }, refusal: "Role list is invalid" },
  { record: { ...invite, role: "a b" }, refusal: "Role is invalid" },
  { record: { ...invite, email: "a@b" }, refusal: "Email is invalid" },
  { record: { ...listing, sortBy: "name" }, refusal: "Member sort field is invalid" },
  { record: { ...listing, sortDirection: "ASC" }, refusal: "Member sort direction is invalid" },
  { record: { ...organization, type: "club" }, refusal: "Organization type is invalid" },
  { record: { ...organization, logo: "http://a.example/b.png" }, refusal: "Logo is invalid" },
  { record: { ...organization, logo: "data:image/gif;base64,AA" }, refusal: "Logo is invalid" },
  { record: { ...organization, logo: `data:image/png;base64,${"A".repeat(196_609)}` }, refusal: "Logo is invalid" },
  { record: { operation: "session.get", locale: "sr" }, refusal: "Desktop auth locale is invalid" },
  { record: { operation: "toString" }, refusal: "Desktop auth operation is invalid" },
])("refuses with: $refusal", ({ record, refusal }) => {
  // The call is wrapped so that `expect` can catch the error. A string given to toThrow has to
  // occur within the message.
  expect(() => parseDesktopAuthOperation(record)).toThrow(refusal);
});

it("passes a sound record on unchanged", () => {
  const record = { ...organization, logo: "", metadata: { tokens: 0 }, locale: "de" };
  // "tokens" contains "token", so the key is refused although its value is a harmless 0.
  expect(() => parseDesktopAuthOperation(record)).toThrow("forbidden key");
  const sound = { ...record, metadata: { fleetSize: 25 } };
  // Compares by content, since the parser builds a new record.
  expect(parseDesktopAuthOperation(sound)).toEqual(sound);
});

/**
 * Wraps the number 1 in `depth` objects. With 8 the number is visited at depth 8, which still
 * passes; with 9 it exceeds the limit.
 */
const nested = (depth: number): unknown => (depth === 0 ? 1 : { a: nested(depth - 1) });

// "Access_Token" is caught because keys are compared by their letters in lower case. NaN fails the
// finite test and falls through to the object test, hence that message.
it.each([
  { name: "8 levels", value: nested(8) },
  { name: "9 levels", value: nested(9), refusal: "too deeply nested" },
  { name: "a token", value: { Access_Token: 1 }, refusal: "forbidden key" },
  { name: "a word with token in it", value: { tokenizer: 1 }, refusal: "forbidden key" },
  { name: "129 items", value: Array(129).fill(0), refusal: "array is too large" },
  { name: "no number", value: { a: Number.NaN }, refusal: "must be an object" },
])("metadata with $name", ({ value, refusal }) => {
  if (refusal) expect(() => sanitizeDesktopAuthMetadata(value)).toThrow(refusal);
  else expect(sanitizeDesktopAuthMetadata(value)).toBe(value);
});

// The third password becomes "ü!!!!!!1", 8 characters with a single non-ASCII letter. A space does
// not count as a special character, and the Arabic digit does not count as a number. The last one
// has 3 + 126 = 129 characters.
it.each([
  ["abcdefg1", "PASSWORD_REQUIREMENTS_NOT_MET"],
  ["abcdef!1", undefined],
  ["üüüü!!!1".replaceAll("üüüü", "ü!!!"), undefined],
  ["abcdefghi!", "PASSWORD_REQUIREMENTS_NOT_MET"],
  ["abc defg1", "PASSWORD_REQUIREMENTS_NOT_MET"],
  ["abcdef!٣", "PASSWORD_REQUIREMENTS_NOT_MET"],
  ["abcdef", "PASSWORD_TOO_SHORT"],
  [`a1!${"x".repeat(126)}`, "PASSWORD_TOO_LONG"],
])("password %s: %s", (password, code) => {
  // An accepted password gives null, which the optional chaining turns into undefined.
  expect(validatePassword(password)?.code).toBe(code);
});

it("opens the checklist after a visit and marks it after an attempt", () => {
  const visited = { focused: false, visited: true, attempted: false };
  // An empty password opens the list after a visit, but is marked as a failure only once an
  // attempt was made.
  expect(passwordRuleState("", visited)).toMatchObject({ expanded: true, invalid: false });
  expect(passwordRuleState("", { ...visited, attempted: true })).toMatchObject({ expanded: true, invalid: true });
  expect(passwordRuleState("abcdef!1", visited)).toMatchObject({ expanded: false, valid: true });
});

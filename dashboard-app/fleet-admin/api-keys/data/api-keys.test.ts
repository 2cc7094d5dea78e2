/*
 * Tests the request schema for new keys and the small helpers that read expiry choices, scopes and
 * key identifiers.
 */
import { expect, it } from "vitest";
import { API_KEY_CREATE_REQUEST } from "#sdk/forms";
import { isKnownApiKeyScope, parseExpiryChoice, revokeApiKey } from "./api-keys";

/**
 * A valid request with a padded label. Rows change at most one field, so a refusal points to that
 * field.
 */
const request = { label: " ERP ", mode: "live", scopes: ["quotes:create"], expiresInDays: null };

it.each([
  { change: {}, refused: undefined },
  { change: { label: "   " }, refused: "label" },
  { change: { label: "x".repeat(65) }, refused: "label" },
  { change: { scopes: ["quotes:create", "quotes:create"] }, refused: "scopes" },
  { change: { expiresInDays: 31 }, refused: "expiresInDays" },
])("refuses $refused of $change", ({ change, refused }) => {
  const read = API_KEY_CREATE_REQUEST.safeParse({ ...request, ...change });
  // A successful read has no error, so the path is undefined, as the first row expects.
  expect(read.error?.issues[0]?.path[0]).toBe(refused);
  if (read.success) expect(read.data.label).toBe("ERP");
});

it("reads choices and keeps wrong identifiers to itself", async () => {
  expect([parseExpiryChoice("90"), parseExpiryChoice("never")]).toEqual([90, null]);
  expect([isKnownApiKeyScope("webhooks:manage"), isKnownApiKeyScope("orders:*")]).toEqual([true, false]);
  // The line break makes the identifier invalid, so the promise rejects while the path is still
  // being built.
  await expect(revokeApiKey("a\nb")).rejects.toThrow("Invalid dashboard API key identifier");
});

/*
 * Checks how a failed identity lookup is told apart by the session's active organization.
 */
import { expect, it } from "vitest";
import { readStorageIdentity } from "./index";

const ended = new Error("no token");

it.each([
  { says: "somebody without an organization", activeOrganizationId: null, identity: null },
  { says: "a failure of the platform", activeOrganizationId: "org-1", identity: ended },
])("tells $says", async ({ activeOrganizationId, identity }) => {
  const read = readStorageIdentity({
    getSessionIdentity: () => Promise.reject(ended),
    executeOperation: async () => ({ ok: true, data: { session: { activeOrganizationId } } }),
  });
  // Turning the rejection into a value lets one assertion cover both rows, and toBe demands the
  // very same error object.
  expect(await read.catch((error) => error)).toBe(identity);
});

/*
 * Runs `toWorkspaceContextError` over the shapes in which a failure can arrive, and over two that
 * must give null.
 */
import { expect, it } from "vitest";
import { toWorkspaceContextError } from "./workspace-context-error";

/**
 * An error that is its own cause: the search has to end here instead of going round for ever.
 */
const cyclic = new Error("Organization mismatch");
cyclic.cause = cyclic;

it.each([
  [{ value: { code: " Organization_Required " } }, { code: "organization_required", status: 412 }],
  [cyclic, { code: "organization_mismatch", status: 403, message: "Organization mismatch" }],
  [
    { status: 409, error: "organization context is required" },
    { code: "organization_required", status: 409 },
  ],
  [
    { details: [{ type: "google.rpc.ErrorInfo", debug: { reason: "ORGANIZATION_CONTEXT_MISMATCH" } }] },
    { code: "organization_mismatch", message: expect.stringContaining("independent driver workspace") },
  ],
  [new Error("Something else"), null],
  [undefined, null],
])("reads %o", (error, expected) => {
  // `toMatchObject` compares just the fields that a row lists.
  const found = toWorkspaceContextError(error);
  if (expected) expect(found).toMatchObject(expected);
  else expect(found).toBeNull();
});

/*
 * Checks how a refusal is read in two ways: as the key of the toast to show, and as a block by the
 * company rules found in the error's details.
 */
import { create } from "@bufbuild/protobuf";
import { Code, ConnectError } from "@connectrpc/connect";
import { expect, it } from "vitest";
import { companyRulesBlockFromError } from "#app/fleet/company-rules";
import { ErrorInfoSchema } from "#sdk/gen/google/rpc/error_details_pb";
import { assignErrorToastKey } from "./assign-failures";

it.each([
  [new ConnectError("changed", Code.Aborted), "toast.staleOrder"],
  [new ConnectError("NO_DRIVERS_AVAILABLE", Code.FailedPrecondition), "toast.noDriversAvailable"],
  [new Error("network"), "toast.assignError"],
])("%s: %s", (error, key) => expect(assignErrorToastKey(error)).toBe(key));

// The first row puts the block second, so every detail has to be searched, and its blank text has
// to come out as null. The second expects " Damages " to be trimmed.
it.each([
  [["OTHER", "SUBCONTRACTOR_BLOCKED_BY_COMPANY_RULES"], " ", { kind: "subcontractor", reason: null }],
  [["DRIVER_BLOCKED_BY_COMPANY_RULES"], " Damages ", { kind: "driver", reason: "Damages" }],
  [["OTHER"], "Damages", null],
])("reads %j as a block: %s", (reasons, blockReason, block) => {
  const error = new ConnectError("refused", Code.FailedPrecondition);
  error.details = reasons.map((reason) => ({
    desc: ErrorInfoSchema,
    value: create(ErrorInfoSchema, { reason, metadata: { block_reason: blockReason } }),
  }));
  expect(companyRulesBlockFromError(error)).toEqual(block);
});

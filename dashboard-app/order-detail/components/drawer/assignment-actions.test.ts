/*
 * Checks how the allowed actions and the openness of an order decide whether its driver can be
 * replaced or taken off.
 */
import { expect, test } from "vitest";
import { DispatchRowAction } from "#sdk/gen/dispatch/v1/dispatch_pb";
import { assignmentActions } from "./assignment-actions";

/**
 * CHAT makes a list that is present but grants neither change.
 */
const { CHAT, REASSIGN, UNASSIGN } = DispatchRowAction;

// The row with undefined pins the two defaults, true for reassigning and false for unassigning.
// The last row shows that a closed order overrides actions that are still listed.
test.each([
  ["as the platform allows", [REASSIGN, UNASSIGN], true, { canReassign: true, canUnassign: true }],
  ["not with the goods on board", [CHAT], true, { canReassign: false, canUnassign: false }],
  ["another driver for an order of others", undefined, true, { canReassign: true, canUnassign: false }],
  ["nothing after the delivery", [REASSIGN, UNASSIGN], false, { canReassign: false, canUnassign: false }],
])("changes the driver %s", (_, allowedActions, isOpen, expected) => {
  expect(assignmentActions(allowedActions && { allowedActions }, isOpen)).toEqual(expected);
});

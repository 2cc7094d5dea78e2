import { DispatchRowAction, type InternalOrderDispatchView } from "#sdk/gen/dispatch/v1/dispatch_pb";

/** What dispatchers can still do about the driver of an order; of a fleet's own orders the platform says so itself. */
export function assignmentActions(ops: Pick<InternalOrderDispatchView, "allowedActions"> | undefined, isOpen: boolean) {
  return {
    canReassign: isOpen && (ops?.allowedActions.includes(DispatchRowAction.REASSIGN) ?? true),
    canUnassign: isOpen && (ops?.allowedActions.includes(DispatchRowAction.UNASSIGN) ?? false),
  };
}

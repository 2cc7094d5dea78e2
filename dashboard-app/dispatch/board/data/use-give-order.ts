import { useCallback } from "react";
import { memberAssignment, useAssignInternalOrder, useUndoAssignment } from "#app/dispatch/assignment";
import type { FleetDriver } from "#app/fleet/drivers";
import type { Order } from "#sdk/gen/orders/v1/order_pb";

/** Gives one of the fleet's own orders to a driver at once. */
export function useGiveOrder(): (order: Order, driver: FleetDriver, vehicleId: string) => Promise<void> {
  const { mutateAsync: assign } = useAssignInternalOrder();
  const offerUndo = useUndoAssignment();
  return useCallback(
    async (order, driver, vehicleId) => {
      const { id, etag, organizationId } = order;
      const assignment = memberAssignment(order, { driver, organizationId, vehicleId });
      // Why it has not worked has been said.
      const answer = await assign({ id, etag, assignment, forceReassign: true }).catch(() => undefined);
      if (answer) offerUndo(order, answer.order, driver.name);
    },
    [assign, offerUndo],
  );
}

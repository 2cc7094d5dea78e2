/*
 * Opens the lazily loaded driver drawer for one order outside the board, and feeds it job counts
 * worked out from the same board orders.
 */
import type { AssignDriverDrawerProps } from "#app/dispatch/assignment";
import { useFleetDriverStateStream } from "#app/fleet/drivers";
import { createLazyClientComponent } from "#app/runtime";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { useBoardOrders } from "../data/use-board-orders";
import { useJobCounts } from "../data/use-job-counts";

const AssignDriverDrawer = createLazyClientComponent<AssignDriverDrawerProps>(() =>
  import("#app/dispatch/assignment").then((assignment) => assignment.AssignDriverDrawer),
);

type LiveAssignDriverDrawerProps = {
  organizationId: string;
  order: Order;
  /**
   * The drawer is open for as long as this component is mounted, so the parent has to stop
   * rendering it here.
   */
  onClose: () => void;
  onAssigned?: () => void;
};

/** The choice of a driver away from the board, with the same drivers and the work that they have already. */
export function LiveAssignDriverDrawer({ organizationId, order, onClose, onAssigned }: LiveAssignDriverDrawerProps) {
  // Called for its effect alone; nothing is returned to the drawer.
  useFleetDriverStateStream(organizationId);
  const jobCounts = useJobCounts(useBoardOrders(organizationId));
  return (
    <AssignDriverDrawer
      open
      onOpenChange={(isOpen) => !isOpen && onClose()}
      order={order}
      organizationId={organizationId}
      jobCounts={jobCounts}
      onSuccess={() => {
        // The parent hears of the assignment first, before closing can unmount this component.
        onAssigned?.();
        onClose();
      }}
    />
  );
}

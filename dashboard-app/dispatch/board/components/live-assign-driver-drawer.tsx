import { useMemo } from "react";
import type { AssignDriverDrawerProps } from "#app/dispatch/assignment";
import { countAssignmentsByPerson, createLazyClientComponent } from "#app/runtime";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { useBoardOrders } from "../data/use-board-orders";
import { useLiveFleetDrivers } from "../data/use-live-fleet-drivers";

const AssignDriverDrawer = createLazyClientComponent<AssignDriverDrawerProps>(() =>
  import("#app/dispatch/assignment").then((assignment) => assignment.AssignDriverDrawer),
);

type LiveAssignDriverDrawerProps = {
  organizationId: string;
  order: Order;
  onClose: () => void;
  onAssigned?: () => void;
};

/** The choice of a driver away from the board, with the same drivers and the work that they have already. */
export function LiveAssignDriverDrawer({ organizationId, order, onClose, onAssigned }: LiveAssignDriverDrawerProps) {
  const { drivers } = useLiveFleetDrivers(organizationId);
  const { orders, refetch } = useBoardOrders(organizationId);
  const jobCounts = useMemo(() => countAssignmentsByPerson(orders), [orders]);
  return (
    <AssignDriverDrawer
      open
      onOpenChange={(isOpen) => !isOpen && onClose()}
      order={order}
      organizationId={organizationId}
      drivers={drivers}
      jobCounts={jobCounts}
      onSuccess={() => {
        void refetch();
        onAssigned?.();
        onClose();
      }}
    />
  );
}

import { useMemo, useState } from "react";
import type { AssignDriverDrawerProps } from "#app/dispatch/assignment";
import { useBoardOrders, useLiveFleetDrivers } from "#app/dispatch/board/live";
import { OrderDetailSheet, VehicleTypesProvider } from "#app/order-detail/components";
import { countAssignmentsByPerson, createLazyClientComponent } from "#app/runtime";
import type { Order } from "#sdk/gen/orders/v1/order_pb";

const AssignDriverDrawer = createLazyClientComponent<AssignDriverDrawerProps>(() =>
  import("#app/dispatch/assignment").then((assignment) => assignment.AssignDriverDrawer),
);

type AgentOrderOverlaysProps = { organizationId: string; orderId: string | null; onClose: () => void };

/** An order that the agent has opened, and from there the choice of its driver. */
export function AgentOrderOverlays({ organizationId, orderId, onClose }: AgentOrderOverlaysProps) {
  const [assigned, setAssigned] = useState<Order | null>(null);
  const { drivers } = useLiveFleetDrivers(organizationId);
  const { orders, refetch } = useBoardOrders(organizationId);
  const jobCounts = useMemo(() => countAssignmentsByPerson(orders), [orders]);
  const reload = () => void refetch();
  return (
    <>
      <VehicleTypesProvider>
        <OrderDetailSheet
          orderId={orderId}
          open={orderId !== null}
          onOpenChange={(isOpen) => !isOpen && onClose()}
          onAssignClick={setAssigned}
          onMutationSuccess={reload}
        />
      </VehicleTypesProvider>
      {assigned && (
        <AssignDriverDrawer
          open
          onOpenChange={(isOpen) => !isOpen && setAssigned(null)}
          order={assigned}
          organizationId={organizationId}
          drivers={drivers}
          jobCounts={jobCounts}
          onSuccess={() => {
            setAssigned(null);
            reload();
          }}
        />
      )}
    </>
  );
}

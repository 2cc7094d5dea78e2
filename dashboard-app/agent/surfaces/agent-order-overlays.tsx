import { useState } from "react";
import { LiveAssignDriverDrawer, useBoardOrders } from "#app/dispatch/board/live";
import { OrderDetailSheet, VehicleTypesProvider } from "#app/order-detail/components";
import { useOrderDetail } from "#app/orders";
import type { Order } from "#sdk/gen/orders/v1/order_pb";

type AgentOrderOverlaysProps = { organizationId: string; orderId: string | null; onClose: () => void };

/** An order that the agent has opened, and from there the choice of its driver. */
export function AgentOrderOverlays({ organizationId, orderId, onClose }: AgentOrderOverlaysProps) {
  const [chosen, setChosen] = useState<Order | null>(null);
  const { data } = useOrderDetail(chosen?.id ?? "");
  // Under the version that it has now: every save of an older one is refused.
  const assigned = chosen && (data?.order ?? chosen);
  const { refetch } = useBoardOrders(organizationId);
  return (
    <>
      <VehicleTypesProvider>
        <OrderDetailSheet
          orderId={orderId}
          open={orderId !== null}
          onOpenChange={(isOpen) => !isOpen && onClose()}
          onAssignClick={setChosen}
          onMutationSuccess={() => void refetch()}
        />
      </VehicleTypesProvider>
      {assigned && (
        <LiveAssignDriverDrawer organizationId={organizationId} order={assigned} onClose={() => setChosen(null)} />
      )}
    </>
  );
}

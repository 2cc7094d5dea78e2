import { useState } from "react";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { CancelOrderDialog } from "../cancel-order-dialog";
import { OrderTourRow, OrderTourStopDecisions } from "./order-tour-row";

type OrderTourSectionProps = {
  order: Order;
  driverName: string;
  vehiclePlate?: string | undefined;
  onChanged: () => void;
};

/** The tour of a fleet's order, with what a dispatcher has to decide about it there. */
export function OrderTourSection({ order, driverName, vehiclePlate, onChanged }: OrderTourSectionProps) {
  const [isCancelling, setCancelling] = useState(false);
  return (
    <>
      {order.tourId && (
        <>
          <OrderTourStopDecisions
            order={order}
            tourId={order.tourId}
            driverName={driverName}
            vehiclePlate={vehiclePlate}
            renderRow={(card, key) => (
              <div key={key} className="border-t px-6 py-4">
                {card}
              </div>
            )}
            onCancelOrder={() => setCancelling(true)}
          />
          <OrderTourRow orderId={order.id} tourId={order.tourId} />
        </>
      )}
      {/* It stays when the decision has taken the order off its tour. */}
      <CancelOrderDialog
        open={isCancelling}
        onOpenChange={setCancelling}
        orderId={order.id}
        isInternalOrder
        variant="assigned"
        onSuccess={onChanged}
      />
    </>
  );
}

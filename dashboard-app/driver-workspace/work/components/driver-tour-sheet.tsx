import { useRef } from "react";
import { OrderDrawer } from "#app/order-detail/components";
import { DriverTourSheetContent } from "./driver-tour-sheet-content";

type DriverTourSheetProps = {
  /** Nothing while the drawer is closed. */
  tourId: string | undefined;
  onClose: () => void;
  onOpenOrder: (orderId: string) => void;
};

/** A driver's tour, which he works from this drawer. */
export function DriverTourSheet({ tourId, onClose, onOpenOrder }: DriverTourSheetProps) {
  const leaveWork = useRef<() => boolean>(null);
  return (
    // A driver who records a stop first goes back to his tour.
    <OrderDrawer
      open={tourId !== undefined}
      shown={tourId}
      onOpenChange={(isOpen) => !isOpen && !leaveWork.current?.() && onClose()}
    >
      {tourId && (
        <DriverTourSheetContent
          key={tourId}
          tourId={tourId}
          leaveRef={leaveWork}
          onClose={onClose}
          onOpenOrder={onOpenOrder}
        />
      )}
    </OrderDrawer>
  );
}

import type { ComponentProps } from "react";
import type { DriverDetailDrawer } from "#app/dispatch/board";
import type { PersonDetailDrawerProps } from "#app/fleet/people/components";
import { createLazyClientComponent } from "#app/runtime";

const PersonDetailDrawer = createLazyClientComponent<PersonDetailDrawerProps>(() =>
  import("#app/fleet/people/components").then((people) => people.PersonDetailDrawer),
);

/** A driver's details over the dispatch board. */
export function DispatchDriverDetail({
  driverId,
  driver,
  orders,
  onOpenOrder,
  onAssignOrder,
  onClose,
}: ComponentProps<DriverDetailDrawer>) {
  return (
    <PersonDetailDrawer
      open
      onOpenChange={(open) => open || onClose()}
      driver={driver}
      personId={driver?.userId ?? driverId}
      orders={orders}
      onOpenOrderDetail={onOpenOrder}
      onAssignOrder={onAssignOrder}
      canAssignOrder
    />
  );
}

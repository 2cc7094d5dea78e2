/*
 * Fills the shared person drawer with a driver picked on the dispatch board. The parent decides
 * when it exists: while mounted the drawer is open, and closing it only calls back to the parent.
 * Orders and their callbacks pass straight through, while the chat and map actions are worked out
 * here from the driver.
 */
import type { ComponentProps } from "react";
import type { DriverDetailDrawer } from "#app/dispatch/board";
import { driverOnMapHref } from "#app/fleet/driver-presence";
import type { PersonDetailDrawerProps } from "#app/fleet/people/components";
import { createLazyClientComponent, platformNow, useDashboardRouter } from "#app/runtime";
import { useColleagueChat } from "#app/support-chat/colleague-chat";

/**
 * Created once at module level, since a component made during render would be a new type each time
 * and lose its state.
 */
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
  const router = useDashboardRouter();
  // Falsy while the driver is not there yet or has no map address, and the drawer then gets no map
  // action at all.
  const mapHref = driver && driverOnMapHref(driver, platformNow());
  const message = useColleagueChat(
    driver && { userId: driver.userId, name: driver.name, image: driver.profilePhotoUrl, role: "driver" },
  );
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
      onMessage={message}
      onShowOnMap={
        mapHref
          ? () => {
              // Closes the drawer before the route changes, so the parent's state does not keep it
              // open over the map. The page keeps its scroll position.
              onClose();
              router.push(mapHref, { scroll: false });
            }
          : undefined
      }
    />
  );
}

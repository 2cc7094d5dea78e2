import { createLazyClientComponent } from "#app/runtime";
import type { Tour } from "#sdk/gen/orders/v1/tour_pb";
import { useTranslations } from "#ui/environment";
import { Drawer, DrawerBackdrop, DrawerPanel, DrawerPanelHeader, useOpenerFocus } from "#ui/overlays";

const LazyTourPlanner = createLazyClientComponent(() => import("./tour-planner"));

export type TourPlannerDrawerProps = {
  open: boolean;
  organizationId: string;
  /** Orders that the tour begins with. */
  initialOrderIds?: readonly string[];
  /** A day such as "2026-03-31". */
  defaultDate: string;
  timeZone: string;
  onClose: () => void;
  onCreated: (tour: Tour) => void;
  onSeriesCreated: (seriesId: string) => void;
};

const NO_ORDERS: readonly string[] = [];

/** Plans a new tour from the orders of a day. */
export function TourPlannerDrawer({ open, initialOrderIds = NO_ORDERS, ...props }: TourPlannerDrawerProps) {
  const t = useTranslations("fleetScheduler.tourPlanner");
  // The new tour may open in its place.
  const finalFocus = useOpenerFocus(open ? "planner" : null);
  return (
    <Drawer open={open} onOpenChange={(isOpen) => !isOpen && props.onClose()}>
      <DrawerBackdrop />
      <DrawerPanel className="max-w-(--drawer-order)" finalFocus={finalFocus}>
        <DrawerPanelHeader title={t("title")} closeLabel={t("actions.close")} />
        {open && <LazyTourPlanner key={initialOrderIds.join()} {...props} initialOrderIds={initialOrderIds} />}
      </DrawerPanel>
    </Drawer>
  );
}

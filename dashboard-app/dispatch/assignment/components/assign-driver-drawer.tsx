/*
 * Frames the assignment form in a drawer whose header says which order it is about, where it goes
 * and who has it now. It keeps no state itself: the parent decides on `open` and `order`, and the
 * form reports back through one callback. The form is keyed by the order's id, so another order
 * starts with fresh choices instead of the last one's driver and price.
 */
import { currentOrderRouteStops, formatOrderReference, hasOrderAssignee } from "#app/orders";
import type { Reading } from "#app/runtime/reading";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { Drawer, DrawerBackdrop, DrawerPanel, DrawerPanelHeader } from "#ui/overlays";
import { AssignDriverForm } from "./assign-driver-form";

export type AssignDriverDrawerProps = {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /**
   * Null keeps the drawer closed even while `open` is true, and nothing is rendered in its panel.
   */
  order: Order | null;
  organizationId: string;
  /** How many orders each driver has already, by user and by member id. */
  jobCounts: Reading<ReadonlyMap<string, number>>;
  /** Chosen from the start. */
  initialDriverId?: string | undefined;
  onSuccess: () => void;
};

/** Gives an order to somebody who drives it: one of the fleet's drivers, somebody outside, or another company. */
export function AssignDriverDrawer({
  open,
  onOpenChange,
  order,
  organizationId,
  jobCounts,
  initialDriverId,
  onSuccess,
}: AssignDriverDrawerProps) {
  const t = useTranslations("dispatchBoard");
  const tPlanner = useTranslations("fleetScheduler.tourPlanner");
  const tCommon = useTranslations("common");
  const stops = order ? currentOrderRouteStops(order) : [];
  // Only the first and the last stop: a route of A, B and C reads "A → C". A stop without a name
  // shows its address, and one with neither is dropped.
  const ends = [stops[0], stops.at(-1)].map((stop) => stop?.name || stop?.address).filter(Boolean);
  const { snapshotName, externalAssignee } = order?.assignment ?? {};
  // An empty snapshot name falls through to the outside driver. Without either, the header leaves
  // the part about the present driver out.
  const driver = snapshotName || externalAssignee?.name;
  return (
    <Drawer open={open && order !== null} onOpenChange={onOpenChange}>
      <DrawerBackdrop />
      <DrawerPanel>
        {order && (
          <>
            <DrawerPanelHeader
              title={t(hasOrderAssignee(order) ? "changeDriver" : "assignDrawer.title")}
              description={joinFacts([
                formatOrderReference(order.id),
                ends.join(" → "),
                driver && tPlanner("assignedTo", { driver }),
              ])}
              closeLabel={tCommon("close")}
            />
            <AssignDriverForm
              key={order.id}
              order={order}
              organizationId={organizationId}
              jobCounts={jobCounts}
              initialDriverId={initialDriverId}
              onDone={() => {
                // Runs only after a successful assignment. The parent hears of the success first
                // and is then asked to close.
                onSuccess();
                onOpenChange(false);
              }}
            />
          </>
        )}
      </DrawerPanel>
    </Drawer>
  );
}

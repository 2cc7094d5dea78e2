/*
 * Joins the order, its driver snapshot, the dispatch view and the viewer's policy into the props
 * of the assignment card. Handlers for unassigning and for the profiles are passed only to the
 * driver's own fleet, while separate flags say whether an action is possible right now. One local
 * state names the open profile, so the driver drawer and the vehicle drawer cannot show together.
 */
import { type ReactNode, useState } from "react";
import type { PersonDetailDrawerProps } from "#app/fleet/people/components";
import { useFleetVehicleReadinessMap } from "#app/fleet/vehicles";
import { VehicleDetailDrawer } from "#app/fleet/vehicles/overlays";
import type { AssignedVehicle } from "#app/orders";
import { useDispatchUnassignOrder } from "#app/orders/unassigning";
import { createLazyClientComponent } from "#app/runtime";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import type { InternalOrderDispatchView } from "#sdk/gen/dispatch/v1/dispatch_pb";
import { DriverUnassignReason, type Order, type OrderDriverSnapshot } from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import type { OrderViewer, policyFor } from "../use-order-viewer";
import { assignmentActions } from "./assignment-actions";
import { OrderAssignmentCard } from "./order-assignment-card";
import { OrderSheetRow } from "./order-sheet-parts";

/**
 * Loaded through a dynamic import; the static import above brings in only the type of its props.
 */
const PersonDetailDrawer = createLazyClientComponent<PersonDetailDrawerProps>(
  async () => (await import("#app/fleet/people/components")).PersonDetailDrawer,
);

type AssignedDriverSectionProps = {
  order: Order;
  driver: OrderDriverSnapshot;
  vehicle: AssignedVehicle | null;
  /**
   * May be missing. Reassigning then stays possible while the order is open, unassigning does not,
   * and the number of reassignments comes from the order itself.
   */
  ops: InternalOrderDispatchView | undefined;
  isOpen: boolean;
  policy: ReturnType<typeof policyFor>;
  viewer: OrderViewer;
  onReassign: (() => void) | undefined;
  onAssignVehicle: (() => void) | undefined;
  /** The order has lost its driver. */
  onUnassigned: () => void;
  favoriteAction: ReactNode;
};

/** Who drives the order and with which vehicle. His own fleet looks both up here, and can take him off again. */
export function AssignedDriverSection({
  order,
  driver,
  vehicle,
  ops,
  isOpen,
  policy,
  viewer,
  onReassign,
  onAssignVehicle,
  onUnassigned,
  favoriteAction,
}: AssignedDriverSectionProps) {
  const t = useTranslations("ordersList.columns");
  const tCard = useTranslations("orderSheet.internal.assignment.card");
  const { organizationId } = viewer;
  // Undefined means that no drawer is open.
  const [profile, setProfile] = useState<"driver" | "vehicle">();
  // While the request is pending, `canUnassign` is passed as false, so that it is not sent twice.
  // `onUnassigned` runs only after success.
  const unassign = useDispatchUnassignOrder();
  // The goods are named as the reason for a locked unassign only if `ops` is there and refuses it.
  // Without `ops` the refusal is just the default and says nothing about the goods.
  const { canReassign, canUnassign } = assignmentActions(ops, isOpen);
  // Goods stay in the vehicle in which they are, unless somebody else takes them over.
  const hasGoods = order.status === OrderStatus.IN_TRANSIT;
  // An open order in transit whose actions include REASSIGN can get another driver, but not
  // another vehicle: `canReassign` is true and `canAssignVehicle` false.
  const canAssignVehicle = canReassign && !hasGoods;
  // Both halves are needed: the viewer acts as a fleet dispatcher, and the order is assigned to
  // his own organization. Unassigning, both profiles and the readiness lookup depend on this.
  const isOwnDriver = policy.kind === "fleet-dispatcher" && order.assignment?.organizationId === organizationId;
  // Undefined for the vehicle of another fleet or one without an id. The readiness hook below
  // still runs, with an empty list, because hooks must be called in the same order on every
  // render.
  const vehicleId = isOwnDriver ? vehicle?.id : undefined;
  // Whether the vehicle may drive concerns nobody once it has.
  const readiness = useFleetVehicleReadinessMap(organizationId, isOpen && vehicleId ? [vehicleId] : []);
  const compliance = readiness.get(vehicleId ?? "");
  // Only closing clears the state; a drawer that reports itself as open changes nothing.
  const close = (isStillOpen: boolean) => isStillOpen || setProfile(undefined);

  return (
    <OrderSheetRow label={t("driver")}>
      <OrderAssignmentCard
        driver={{
          ...driver,
          // What he does after the delivery concerns others.
          status: isOpen ? driver.status : "",
          lastSeen: driver.lastSeenAt,
          profilePhotoUrl: driver.profilePhotoUrl || order.assignment?.snapshotProfilePhotoUrl,
        }}
        vehicle={vehicle}
        reassignmentCount={ops?.reassignmentCount ?? order.reassignmentCount}
        projectionStale={ops?.projectionStale}
        onReassign={onReassign}
        canReassign={canReassign}
        onUnassign={
          isOwnDriver && policy.canEditDetails && isOpen
            ? () =>
                unassign.mutate(
                  { orderId: order.id, organizationId, reason: DriverUnassignReason.DISPATCHER_REASSIGN },
                  { onSuccess: onUnassigned },
                )
            : undefined
        }
        canUnassign={canUnassign && !unassign.isPending}
        unassignLockedReason={hasGoods && ops && !canUnassign ? tCard("goodsOnBoard") : undefined}
        onAssignVehicle={onAssignVehicle}
        canAssignVehicle={canAssignVehicle}
        onOpenDriver={isOwnDriver ? () => setProfile("driver") : undefined}
        onOpenVehicle={vehicleId ? () => setProfile("vehicle") : undefined}
        vehicleComplianceState={compliance?.state}
        vehicleComplianceLoading={compliance?.isLoading}
        favoriteAction={favoriteAction}
      />
      {profile === "driver" && <PersonDetailDrawer open onOpenChange={close} personId={driver.userId} />}
      {profile === "vehicle" && vehicle && (
        <VehicleDetailDrawer
          open
          onOpenChange={close}
          vehicle={{ id: vehicle.id ?? "" }}
          organizationId={organizationId}
          onAssignVehicle={canAssignVehicle ? onAssignVehicle : undefined}
        />
      )}
    </OrderSheetRow>
  );
}

import { memo } from "react";
import { DriverCell, type DriverDisplay } from "#app/fleet/drivers";
import { AssignmentKind, type Order } from "#sdk/gen/orders/v1/order_pb";

const firstText = (...texts: (string | undefined)[]) => texts.map((text) => text?.trim()).find(Boolean);

/** Who drives an order, as its assignment names him. */
export function orderDriverDisplay({ assignment }: Pick<Order, "assignment">): DriverDisplay {
  if (!assignment) return { driverId: null, hasDisplayData: false };
  const { kind, externalAssignee, snapshotName, snapshotProfilePhotoUrl, driverUserId, memberId } = assignment;
  if (kind === AssignmentKind.EXTERNAL_DRIVER) {
    const name = firstText(snapshotName, externalAssignee?.name, externalAssignee?.company);
    return { driverId: "external", name, hasDisplayData: true };
  }
  const [name, photoUrl] = [firstText(snapshotName), firstText(snapshotProfilePhotoUrl)];
  return {
    driverId: firstText(driverUserId, memberId) ?? null,
    name,
    photoUrl,
    hasDisplayData: Boolean(name ?? photoUrl),
  };
}

export const OrderDriverCell = memo(function OrderDriverCell({ order }: { order: Pick<Order, "assignment"> }) {
  return <DriverCell display={orderDriverDisplay(order)} size="sm" />;
});

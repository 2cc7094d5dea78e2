import { createContext, memo, useContext } from "react";
import { DriverCell, type DriverDisplay } from "#app/fleet/drivers";
import { AssignmentKind, type Order } from "#sdk/gen/orders/v1/order_pb";

/** What a fleet knows of its own driver at the moment. */
export type KnownDriver = Pick<DriverDisplay, "name" | "photoUrl" | "status" | "presenceHealth">;

/** The fleet's drivers by user and by member, once they are known. */
export const KnownDrivers = createContext<ReadonlyMap<string, KnownDriver>>(new Map());

const firstText = (...texts: (string | undefined)[]) => texts.map((text) => text?.trim()).find(Boolean);

/** Who drives an order: one of the fleet's drivers as he is now, else as the assignment names him. */
export function orderDriverDisplay(
  { assignment }: Pick<Order, "assignment">,
  drivers: ReadonlyMap<string, KnownDriver>,
): DriverDisplay {
  if (!assignment) return { driverId: null, hasDisplayData: false };
  const { kind, externalAssignee, snapshotName, snapshotProfilePhotoUrl, driverUserId, memberId } = assignment;
  if (kind === AssignmentKind.EXTERNAL_DRIVER) {
    const name = firstText(snapshotName, externalAssignee?.name, externalAssignee?.company);
    return { driverId: "external", name, hasDisplayData: true };
  }
  const driver = drivers.get(driverUserId) ?? drivers.get(memberId);
  if (driver) return { ...driver, driverId: driverUserId || memberId, hasDisplayData: true };
  const [name, photoUrl] = [firstText(snapshotName), firstText(snapshotProfilePhotoUrl)];
  return {
    driverId: firstText(driverUserId, memberId) ?? null,
    name,
    photoUrl,
    hasDisplayData: Boolean(name ?? photoUrl),
  };
}

export const OrderDriverCell = memo(function OrderDriverCell({ order }: { order: Pick<Order, "assignment"> }) {
  return <DriverCell display={orderDriverDisplay(order, useContext(KnownDrivers))} size="sm" />;
});

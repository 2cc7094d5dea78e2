/*
 * Gives every fourth completed in-house order a loading and an unloading scan for each shipment
 * line. Times come from the first and last stops in the stored route progress and goods from the
 * order itself, so both must be there before this runs. The result replaces whatever packageScans
 * held.
 */
import { create } from "@bufbuild/protobuf";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import {
  OrderOrigin,
  PackageProofExceptionCode,
  PackageScanEventSchema,
  PackageScanKind,
} from "#sdk/gen/orders/v1/order_pb";
import type { SeedWorld } from "./order-builder";

/** The fleet scans the packages of every fourth order; now and then one is damaged. */
export function seedPackageScans({ store }: SeedWorld): void {
  const delivered = store.orders
    .list("org-rheinland")
    .filter(({ status, origin }) => status === OrderStatus.COMPLETED && origin === OrderOrigin.FLEET_INTERNAL);
  for (const [index, order] of delivered.entries()) {
    // The index counts the filtered orders, not all of them, so 0, 4, 8 and so on are scanned.
    if (index % 4) continue;
    const stops = store.routeProgress.get(order.id)?.waypoints ?? [];
    const moments = [
      { kind: PackageScanKind.LOADED, occurredAt: stops[0]?.completedAt },
      { kind: PackageScanKind.UNLOADED, occurredAt: stops.at(-1)?.completedAt },
    ];
    const lines = order.shipmentDetails?.lines ?? [];
    order.packageScans = moments.flatMap(({ kind, occurredAt }) =>
      lines.map((line, position) => {
        // Of the scanned orders 0, 4, 8 and 12, damage falls on 0 and 8, and there on the first
        // line at unloading. The eventId below keeps the plain kind, so an exception still has its
        // own id beside the loading scan.
        const isDamaged = index % 8 === 0 && position === 0 && kind === PackageScanKind.UNLOADED;
        return create(PackageScanEventSchema, {
          eventId: `${line.lineId}-${kind}`,
          orderId: order.id,
          kind: isDamaged ? PackageScanKind.EXCEPTION : kind,
          exceptionCode: isDamaged ? PackageProofExceptionCode.DAMAGED : PackageProofExceptionCode.UNSPECIFIED,
          occurredAt,
          barcodeValue: line.marksOrBarcode,
          shipmentLineBarcode: line.marksOrBarcode,
          shipmentLineDescription: line.description,
          note: isDamaged ? "Ecke eingedrückt" : "",
          driverUserId: order.assignment?.driverUserId,
          actorId: order.assignment?.driverUserId,
        });
      }),
    );
  }
}

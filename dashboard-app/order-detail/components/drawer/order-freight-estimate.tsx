/*
 * Shows a freight estimate for an order that the viewer's organization drives itself, and nothing
 * for others.
 */
import { FreightEstimateSection } from "#app/order-detail/editing";
import type { OrderPricingView } from "#app/orders";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import { OrderSheetRow } from "./order-sheet-parts";

type OrderFreightEstimateProps = { order: Order; pricing: OrderPricingView; organizationId: string };

/** What the trip costs a fleet that drives the order itself. */
export function OrderFreightEstimate({ order, pricing, organizationId }: OrderFreightEstimateProps) {
  const t = useTranslations("fleetManagement.vehicles.freight.estimate");
  const { pickup, stops, dropoff, assignment, scheduledTime } = order;
  // Once this holds, assignment is known to exist, which lets the code below read it without a
  // further check.
  const isOwn = pricing.mode === "internal" && assignment?.organizationId === organizationId;
  if (!isOwn || !assignment.fleetVehicleId || !pickup || !dropoff) return null;
  // A time that can't be parsed yields an invalid date whose getTime is NaN; scheduledTime is then
  // left out instead of being passed on broken. A missing total counts as 0 cents.
  const planned = new Date(scheduledTime);
  return (
    <OrderSheetRow label={t("title")}>
      <FreightEstimateSection
        organizationId={organizationId}
        fleetVehicleId={assignment.fleetVehicleId}
        pickup={pickup}
        dropoff={dropoff}
        waypoints={stops}
        customerRevenueCents={BigInt(pricing.totalCents ?? 0)}
        {...(!Number.isNaN(planned.getTime()) && { scheduledTime: planned })}
      />
    </OrderSheetRow>
  );
}

/*
 * Shows a fleet driver's assignments: the order surface with the driver's pieces, starting at the
 * status "active" and with prices turned off. Details hang under the path that closing returns to.
 */
import { createFileRoute } from "@tanstack/react-router";
import { OrdersDashboardSurface } from "#app/order-detail/pages";
import { driverOrdersPieces } from "../screens/orders-pieces";
import { ordersSearch, useSearchValues } from "../search";

export const Route = createFileRoute("/$locale/_protected/fleet/driver/assignments")({
  component: FleetDriverAssignmentsPage,
});

function FleetDriverAssignmentsPage() {
  const path = "/fleet/driver/assignments";
  return (
    <OrdersDashboardSurface
      view={useSearchValues(ordersSearch)}
      detailBase={path}
      closePath={path}
      driver={driverOrdersPieces}
      defaultStatus="active"
      showPrice={false}
    />
  );
}

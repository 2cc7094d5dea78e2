/*
 * Shows the driver's orders with the pieces made for drivers. Details hang under the path that
 * closing returns to; no address for a new order is passed.
 */
import { createFileRoute } from "@tanstack/react-router";
import { OrdersDashboardSurface } from "#app/order-detail/pages";
import { driverOrdersPieces } from "../screens/orders-pieces";
import { ordersSearch, useSearchValues } from "../search";

export const Route = createFileRoute("/$locale/_protected/driver/orders")({ component: DriverOrdersPage });

function DriverOrdersPage() {
  const path = "/driver/orders";
  return (
    <OrdersDashboardSurface
      view={useSearchValues(ordersSearch)}
      detailBase={path}
      closePath={path}
      driver={driverOrdersPieces}
    />
  );
}

import { createFileRoute } from "@tanstack/react-router";
import { OrdersDashboardSurface } from "#app/order-detail/pages";
import { loadOrders } from "../screens/load-orders";
import { ordersSearch, useSearchValues } from "../search";

export const Route = createFileRoute("/$locale/_protected/fleet/_control/orders")({
  loader: loadOrders(),
  component: FleetOrdersPage,
});

function FleetOrdersPage() {
  const path = "/fleet/orders";
  return <OrdersDashboardSurface view={useSearchValues(ordersSearch)} detailBase={path} closePath={path} />;
}

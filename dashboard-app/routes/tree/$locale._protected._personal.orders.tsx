import { createFileRoute } from "@tanstack/react-router";
import { OrdersDashboardSurface } from "#app/order-detail/pages";
import { loadOrders } from "../screens/load-orders";
import { ordersSearch, useSearchValues } from "../search";

export const Route = createFileRoute("/$locale/_protected/_personal/orders")({
  loader: loadOrders({ includeLinkedGuestBookings: true }),
  component: PersonalOrdersPage,
});

function PersonalOrdersPage() {
  return (
    <OrdersDashboardSurface
      view={useSearchValues(ordersSearch)}
      detailBase="/orders"
      closePath="/orders"
      newOrderHref="/"
    />
  );
}

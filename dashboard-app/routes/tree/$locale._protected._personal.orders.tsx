/*
 * Shows the orders of the personal workspace: details hang under the same path that closing
 * returns to, and a new order starts at the workspace's home.
 */
import { createFileRoute } from "@tanstack/react-router";
import { OrdersDashboardSurface } from "#app/order-detail/pages";
import { ordersSearch, useSearchValues } from "../search";

export const Route = createFileRoute("/$locale/_protected/_personal/orders")({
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

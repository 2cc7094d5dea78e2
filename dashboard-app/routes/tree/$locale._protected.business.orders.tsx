/*
 * Shows the orders of the business behind the same guard as its start page. Details hang under the
 * path that closing returns to, and a new order starts at /business.
 */
import { createFileRoute } from "@tanstack/react-router";
import { OrdersDashboardSurface } from "#app/order-detail/pages";
import { guardedBy, requireBusinessOrders } from "../guards";
import { ordersSearch, useSearchValues } from "../search";

export const Route = createFileRoute("/$locale/_protected/business/orders")({
  beforeLoad: guardedBy(requireBusinessOrders),
  component: BusinessOrdersPage,
});

function BusinessOrdersPage() {
  const path = "/business/orders";
  return (
    <OrdersDashboardSurface
      view={useSearchValues(ordersSearch)}
      detailBase={path}
      closePath={path}
      newOrderHref="/business"
    />
  );
}

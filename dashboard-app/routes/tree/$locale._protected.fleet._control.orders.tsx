/*
 * Shows the fleet's orders with the pieces made for fleets, and offers a new order where the
 * organization's entitlements allow it for this path.
 */
import { createFileRoute } from "@tanstack/react-router";
import { OrdersDashboardSurface } from "#app/order-detail/pages";
import { useOnboardingStatus, useSearchParams } from "#app/runtime";
import { buildCreateOrderPanelHref, canCreateOrderForPath } from "#app/session";
import { fleetOrdersPieces } from "../screens/orders-pieces";
import { ordersSearch, useSearchValues } from "../search";

export const Route = createFileRoute("/$locale/_protected/fleet/_control/orders")({
  component: FleetOrdersPage,
});

function FleetOrdersPage() {
  const path = "/fleet/orders";
  const search = useSearchParams();
  const { data: status } = useOnboardingStatus();
  // Until the status has arrived, the entitlements are undefined and the check decides without
  // them. If it says no, newOrderHref stays undefined.
  const canCreate = canCreateOrderForPath(path, status?.organizationEntitlements);
  return (
    <OrdersDashboardSurface
      view={useSearchValues(ordersSearch)}
      fleet={fleetOrdersPieces}
      detailBase={path}
      closePath={path}
      newOrderHref={canCreate ? buildCreateOrderPanelHref(path, search) : undefined}
    />
  );
}

/*
 * Makes placing an order the start page of the business, for those whom the orders guard lets in.
 */
import { createFileRoute } from "@tanstack/react-router";
import { PlaceOrderPage } from "#app/order-creation/pages";
import { guardedBy, requireBusinessOrders } from "../guards";
import { useSearchValues, workspaceHomeSearch } from "../search";

export const Route = createFileRoute("/$locale/_protected/business/")({
  beforeLoad: guardedBy(requireBusinessOrders),
  component: BusinessHome,
});

function BusinessHome() {
  const search = useSearchValues(workspaceHomeSearch);
  // A site takes both a facility and a capacity pool; with just one of them it stays undefined. A
  // missing direction becomes "pickup".
  const { facilityId, capacityPoolId, facilityDirection: direction = "pickup" } = search;
  return (
    <PlaceOrderPage
      postOrderRedirectPath="/business/orders"
      preferredFleetOrganizationId={search.carrier}
      vehicleTypeId={search.vehicleTypeId}
      site={facilityId && capacityPoolId ? { facilityId, capacityPoolId, direction } : undefined}
    />
  );
}

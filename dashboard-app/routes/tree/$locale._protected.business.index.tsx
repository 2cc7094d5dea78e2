import { createFileRoute } from "@tanstack/react-router";
import { PlaceOrderPage } from "#app/order-creation/pages";
import { guardedBy, requireBusinessOrders } from "../guards";
import { useSearchValues, workspaceHomeSearch } from "../search";

export const Route = createFileRoute("/$locale/_protected/business/")({
  beforeLoad: guardedBy(requireBusinessOrders),
  component: BusinessHome,
});

function BusinessHome() {
  const { carrier, vehicleTypeId } = useSearchValues(workspaceHomeSearch);
  return (
    <PlaceOrderPage
      postOrderRedirectPath="/business/orders"
      preferredFleetOrganizationId={carrier}
      vehicleTypeId={vehicleTypeId}
    />
  );
}

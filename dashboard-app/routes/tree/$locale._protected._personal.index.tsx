/*
 * Makes placing an order the start page of the personal workspace; the vehicle type is the one
 * value passed on from the address.
 */
import { createFileRoute } from "@tanstack/react-router";
import { PlaceOrderPage } from "#app/order-creation/pages";
import { useSearchValues, workspaceHomeSearch } from "../search";

export const Route = createFileRoute("/$locale/_protected/_personal/")({ component: PersonalHome });

function PersonalHome() {
  const { vehicleTypeId } = useSearchValues(workspaceHomeSearch);
  return <PlaceOrderPage vehicleTypeId={vehicleTypeId} />;
}

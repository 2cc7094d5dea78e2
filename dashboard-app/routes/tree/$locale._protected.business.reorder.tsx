/*
 * Hands the values that orderLinkSearch reads from the address to the rebooking page, which gets
 * nothing else from here.
 */
import { createFileRoute } from "@tanstack/react-router";
import { BusinessRebookingPage } from "#app/order-creation/rebooking";
import { orderLinkSearch, useSearchValues } from "../search";

export const Route = createFileRoute("/$locale/_protected/business/reorder")({ component: BusinessReorder });

function BusinessReorder() {
  return <BusinessRebookingPage search={useSearchValues(orderLinkSearch)} />;
}

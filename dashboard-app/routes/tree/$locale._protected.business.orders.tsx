import { createFileRoute } from "@tanstack/react-router";
import { guardedBy, requireBusinessOrders } from "../guards";
import { UnbuiltPage } from "../screens/unbuilt-page";

export const Route = createFileRoute("/$locale/_protected/business/orders")({
  beforeLoad: guardedBy(requireBusinessOrders),
  component: UnbuiltPage,
});

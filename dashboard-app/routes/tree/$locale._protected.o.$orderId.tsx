import { createFileRoute } from "@tanstack/react-router";
import { guardedBy, leadToOrderOfWorkspace } from "../guards";

/** Papers name an order without knowing in whose workspace it is opened. */
export const Route = createFileRoute("/$locale/_protected/o/$orderId")({
  beforeLoad: guardedBy(leadToOrderOfWorkspace),
});

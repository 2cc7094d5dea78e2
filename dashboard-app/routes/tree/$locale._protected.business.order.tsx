/*
 * Leads on to ordering under /business from beforeLoad, so Redirecting is all there is to draw.
 */
import { createFileRoute } from "@tanstack/react-router";
import { Redirecting } from "#app/runtime";
import { guardedBy, leadToOrder } from "../guards";

export const Route = createFileRoute("/$locale/_protected/business/order")({
  beforeLoad: guardedBy(leadToOrder("/business")),
  component: Redirecting,
});

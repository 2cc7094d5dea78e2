/*
 * Leads on to ordering from beforeLoad, so Redirecting is all there is to draw.
 */
import { createFileRoute } from "@tanstack/react-router";
import { Redirecting } from "#app/runtime";
import { guardedBy, leadToOrder } from "../guards";

export const Route = createFileRoute("/$locale/_protected/_personal/order")({
  beforeLoad: guardedBy(leadToOrder("")),
  component: Redirecting,
});

/*
 * Shows the order analytics for the business audience, inside the surface class that the tables of
 * the administration supply.
 */
import { createFileRoute } from "@tanstack/react-router";
import { OrderAnalytics } from "#app/analytics/order-analytics";
import { ADMINISTRATION_SURFACE_CLASS } from "#ui/tables";

export const Route = createFileRoute("/$locale/_protected/business/_administration/analytics")({
  component: () => (
    <div className={ADMINISTRATION_SURFACE_CLASS}>
      <OrderAnalytics audience="business" />
    </div>
  ),
});

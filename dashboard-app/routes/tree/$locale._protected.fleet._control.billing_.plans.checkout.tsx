/*
 * Shows the checkout for a plan and hands it the company editor, so the checkout need not import
 * that itself.
 */
import { createFileRoute } from "@tanstack/react-router";
import { TmsCheckoutPage } from "#app/plans-payments/checkout";
import { CompanyEditor } from "../screens/issuer-editors";

export const Route = createFileRoute("/$locale/_protected/fleet/_control/billing_/plans/checkout")({
  component: () => <TmsCheckoutPage CompanyEditor={CompanyEditor} />,
});

import { createFileRoute } from "@tanstack/react-router";
import { BusinessBillingPage } from "#app/session";
import { guardedBy, requireBusinessBilling } from "../guards";
import { UnbuiltPage } from "../screens/unbuilt-page";

export const Route = createFileRoute("/$locale/_protected/business/billing")({
  beforeLoad: guardedBy(requireBusinessBilling),
  component: () => <BusinessBillingPage>{() => <UnbuiltPage />}</BusinessBillingPage>,
});

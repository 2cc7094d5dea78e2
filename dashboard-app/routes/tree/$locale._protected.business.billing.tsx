import { createFileRoute } from "@tanstack/react-router";
import { lazy, Suspense } from "react";
import { BusinessBillingPage } from "#app/session";
import { Skeleton } from "#ui/foundation";
import { guardedBy, requireBusinessBilling } from "../guards";
import { UnbuiltPage } from "../screens/unbuilt-page";

const Settings = lazy(async () => ({ default: (await import("#app/billing/preferences")).OrganizationBilling }));
const Statements = lazy(async () => ({
  default: (await import("#app/billing/statements")).BillingStatementsSection,
}));

export const Route = createFileRoute("/$locale/_protected/business/billing")({
  beforeLoad: guardedBy(requireBusinessBilling),
  component: () => (
    <BusinessBillingPage>
      {(tab) => {
        if (tab !== "settings" && tab !== "statements") return <UnbuiltPage />;
        const Screen = tab === "settings" ? Settings : Statements;
        return (
          <Suspense fallback={<Skeleton className="h-80 w-full" />}>
            <Screen />
          </Suspense>
        );
      }}
    </BusinessBillingPage>
  ),
});

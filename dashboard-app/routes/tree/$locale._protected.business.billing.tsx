import { createFileRoute } from "@tanstack/react-router";
import { lazy, Suspense } from "react";
import { BusinessBillingPage } from "#app/session";
import { Skeleton } from "#ui/foundation";
import { guardedBy, requireBusinessBilling } from "../guards";
import { UnbuiltPage } from "../screens/unbuilt-page";

const Statements = lazy(async () => ({
  default: (await import("#app/billing/statements")).BillingStatementsSection,
}));

export const Route = createFileRoute("/$locale/_protected/business/billing")({
  beforeLoad: guardedBy(requireBusinessBilling),
  component: () => (
    <BusinessBillingPage>
      {(tab) =>
        tab === "statements" ? (
          <Suspense fallback={<Skeleton className="h-80 w-full" />}>
            <Statements />
          </Suspense>
        ) : (
          <UnbuiltPage />
        )
      }
    </BusinessBillingPage>
  ),
});

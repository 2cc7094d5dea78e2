/*
 * Shows the billing tab that BusinessBillingPage hands to its child function, once the billing
 * guard has let the visitor pass.
 */
import { createFileRoute } from "@tanstack/react-router";
import { lazy, Suspense } from "react";
import { BusinessBillingPage } from "#app/session";
import { Skeleton } from "#ui/foundation";
import { guardedBy, requireBusinessBilling } from "../guards";

/**
 * Each tab fetches its own code when first shown. The components are made once, outside of
 * rendering, because a new lazy component on each render would be mounted afresh. A tab without an
 * entry here would have nothing to draw.
 */
const SCREENS = {
  settings: lazy(async () => ({ default: (await import("#app/billing/preferences")).OrganizationBilling })),
  wallet: lazy(async () => ({ default: (await import("#app/billing/wallet")).WalletSection })),
  invoices: lazy(async () => ({
    default: (await import("#app/billing/tax-documents")).CustomerTaxDocumentArchiveSection,
  })),
  statements: lazy(async () => ({ default: (await import("#app/billing/statements")).BillingStatementsSection })),
};

export const Route = createFileRoute("/$locale/_protected/business/billing")({
  beforeLoad: guardedBy(requireBusinessBilling),
  component: () => (
    <BusinessBillingPage>
      {(tab) => {
        const Screen = SCREENS[tab];
        return (
          <Suspense fallback={<Skeleton className="h-80 w-full" />}>
            <Screen />
          </Suspense>
        );
      }}
    </BusinessBillingPage>
  ),
});

/*
 * Keeps the invoice list mounted beneath whatever page is open over it, listens for changes to the
 * active fleet's invoices on behalf of both, and goes back to the list's own address when the open
 * page is closed.
 */
import type { ReactNode } from "react";
import { useDashboardRouter } from "#app/runtime";
import { FleetInvoicesLayout } from "#app/session";
import { useActiveOrganizationId } from "../data/use-fleet-invoices";
import { useInvoiceRealtimeInvalidation } from "../data/use-invoice-realtime-invalidation";
import { FleetInvoicesPage } from "./fleet-invoices-page";

/** The list of invoices with what is open over it. */
export function FleetInvoicesFrame({ children }: { children: ReactNode }) {
  const router = useDashboardRouter();
  useInvoiceRealtimeInvalidation(useActiveOrganizationId());
  return (
    <FleetInvoicesLayout list={<FleetInvoicesPage />} onClose={() => router.push("/fleet/invoices")}>
      {children}
    </FleetInvoicesLayout>
  );
}

import type { ReactNode } from "react";
import { useDashboardRouter } from "#app/runtime";
import { UnsavedChangesContext, useFrameGuard } from "#app/runtime/records";
import { FleetInvoicesLayout } from "#app/session";
import { useActiveOrganizationId } from "../data/use-fleet-invoices";
import { useInvoiceRealtimeInvalidation } from "../data/use-invoice-realtime-invalidation";
import { FleetInvoicesPage } from "./fleet-invoices-page";

/** The list of invoices with what is open over it. Nothing that has been typed there goes without a question. */
export function FleetInvoicesFrame({ children }: { children: ReactNode }) {
  const router = useDashboardRouter();
  const guard = useFrameGuard(true, () => router.push("/fleet/invoices"));
  useInvoiceRealtimeInvalidation(useActiveOrganizationId());
  return (
    <FleetInvoicesLayout list={<FleetInvoicesPage />} onClose={guard.requestClose}>
      <UnsavedChangesContext value={guard.onChange}>{children}</UnsavedChangesContext>
      {guard.question}
    </FleetInvoicesLayout>
  );
}

import { useResolvedFleetBillingOrganization } from "#app/plans-payments/organization";
import { InvoiceDeliveryCard } from "./invoice-delivery-card";

/** How a fleet gets the invoices that the platform writes to it. */
export function FleetInvoiceDelivery() {
  const { organizationId } = useResolvedFleetBillingOrganization();
  if (!organizationId) return null;
  return (
    <InvoiceDeliveryCard
      organizationId={organizationId}
      organizationSettingsHref="/fleet/settings?section=organization-overview"
    />
  );
}

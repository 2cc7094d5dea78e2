import { useQuery } from "@connectrpc/connect-query";
import { paymentsTransport } from "#app/runtime";
import { InvoicingService } from "#sdk/gen/payments/v1/invoicing_pb";

/** Whether the platform can invoice an organization for its orders. */
export function useBuyerBillingReadiness(organizationId: string | null | undefined) {
  return useQuery(
    InvoicingService.method.getBuyerBillingReadiness,
    { organizationId: organizationId ?? "" },
    { transport: paymentsTransport, enabled: Boolean(organizationId), meta: { silent: true } },
  );
}

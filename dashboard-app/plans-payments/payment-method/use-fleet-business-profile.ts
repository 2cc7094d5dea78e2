/*
 * Reads an organization's invoicing profile through a cached query, shared by components that ask
 * for the same organization.
 */
import { createClient } from "@connectrpc/connect";
import { useQuery } from "@tanstack/react-query";
import { paymentsTransport, QUERY_STALE_TIMES } from "#app/runtime";
import { InvoicingService } from "#sdk/gen/payments/v1/invoicing_pb";

const invoicing = createClient(InvoicingService, paymentsTransport);

export const FLEET_BUSINESS_PROFILE_KEY = ["tms-business-profile"] as const;

/** Who the invoices are written to. */
export const useFleetBusinessProfile = ({ organizationId, enabled }: { organizationId: string; enabled: boolean }) =>
  useQuery({
    queryKey: [...FLEET_BUSINESS_PROFILE_KEY, organizationId],
    // A missing profile becomes null because TanStack Query does not accept undefined as data;
    // callers can thus tell "none" from "not read yet".
    queryFn: async ({ signal }) =>
      (await invoicing.getOrganizationDocumentIssuerProfile({ organizationId }, { signal })).profile ?? null,
    enabled: enabled && organizationId !== "",
    staleTime: QUERY_STALE_TIMES.REALTIME,
    meta: { silent: true },
  });

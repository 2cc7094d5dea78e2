/*
 * Reads and saves an organization's e-invoice preferences over the invoicing service. The read
 * hook and the save function share one query definition, so a save writes its answer into the same
 * cache entry that the read hook watches. A save needs the version that came with the values read
 * before.
 */
import { create } from "@bufbuild/protobuf";
import { createClient } from "@connectrpc/connect";
import { queryOptions, useQuery, useQueryClient } from "@tanstack/react-query";
import { paymentsTransport } from "#app/runtime";
import {
  InvoicingService,
  type OrganizationEInvoicePreferences,
  OrganizationEInvoicePreferencesSchema,
} from "#sdk/gen/payments/v1/invoicing_pb";

/**
 * The version travels with the editable fields because a save has to name the state it was based
 * on.
 */
export type EInvoiceValues = Pick<
  OrganizationEInvoicePreferences,
  "formatPreference" | "leitwegId" | "buyerReference" | "version"
>;

const invoicing = createClient(InvoicingService, paymentsTransport);
const meta = { silent: true };

/**
 * Holds key and fetcher in one place, so reading and writing the cache cannot drift apart. An
 * empty organization id keeps the query from running.
 */
const preferencesQuery = (organizationId: string) =>
  queryOptions({
    queryKey: ["payments", "organization-einvoice-preferences", organizationId],
    queryFn: async ({ signal }) => {
      const { preferences } = await invoicing.getOrganizationEInvoicePreferences({ organizationId }, { signal });
      // The message field is optional in the response, and a query must not resolve to undefined,
      // so a missing value becomes a failed load.
      if (!preferences) throw new Error("E-invoice preferences response is missing.");
      return preferences;
    },
    enabled: organizationId !== "",
    meta,
  });

/** How an organization wants the invoices that the platform sends it. */
export const useEInvoicePreferences = (organizationId: string) => useQuery(preferencesQuery(organizationId));

/** Saves them under the version that they stand on. */
export function useSaveEInvoicePreferences(organizationId: string) {
  const queryClient = useQueryClient();
  return async (values: EInvoiceValues) => {
    // The version goes out twice: inside the message and as the expected version of the call.
    const { preferences } = await invoicing.updateOrganizationEInvoicePreferences({
      preferences: create(OrganizationEInvoicePreferencesSchema, values),
      expectedVersion: values.version,
    });
    if (!preferences) throw new Error("Updated E-invoice preferences are missing.");
    // Puts the returned preferences in the cache without another fetch. The next save can then
    // start from the version in this answer instead of the one just used.
    queryClient.setQueryData(preferencesQuery(organizationId).queryKey, preferences);
    return preferences;
  };
}

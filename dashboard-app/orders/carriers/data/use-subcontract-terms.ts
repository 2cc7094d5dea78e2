/*
 * Reads a fleet's subcontract terms and wraps them in an edit form that saves them back. The query
 * supplies the form's record, and a save writes the server's answer into the same cache entry, so
 * the two stay in step without another read.
 */
import { createClient } from "@connectrpc/connect";
import { queryOptions, useQuery, useQueryClient } from "@tanstack/react-query";
import { hasFailedToLoad, orderTransport, QUERY_GC_TIMES, QUERY_STALE_TIMES } from "#app/runtime";
import { readAnew, useRecordForm } from "#app/runtime/records";
import { canManageFleetSubcontractTermsFromRoles, useActiveMemberRoles } from "#app/session";
import { OrderService } from "#sdk/gen/orders/v1/order_pb";
import { normalizeSubcontractTerms } from "../rules/subcontract-price";

const orders = createClient(OrderService, orderTransport);

/** The text that stands on every transport order which a fleet sends to a subcontractor. */
const subcontractTermsQueryOptions = (organizationId: string | null | undefined) =>
  queryOptions({
    queryKey: ["subcontract-terms", organizationId || "none"],
    // The request itself is empty; the organization id serves to separate the cache entries and to
    // hold the query back while there is none.
    queryFn: async ({ signal }) => (await orders.getSubcontractTerms({}, { signal })).terms,
    enabled: Boolean(organizationId),
    staleTime: QUERY_STALE_TIMES.DYNAMIC,
    gcTime: QUERY_GC_TIMES.DYNAMIC,
    meta: { silent: true },
  });

/** Reads and edits a fleet's terms. */
export function useSubcontractTerms(organizationId: string) {
  const queryClient = useQueryClient();
  const options = subcontractTermsQueryOptions(organizationId);
  const query = useQuery(options);
  const { roles } = useActiveMemberRoles(organizationId !== "");
  const form = useRecordForm({
    record: query.data ?? "",
    valuesOf: (terms) => ({ terms }),
    hasVersion: false,
    read: () => readAnew(query),
    async save({ values }) {
      const { terms } = await orders.updateSubcontractTerms({ terms: normalizeSubcontractTerms(values.terms) });
      // Stores the text that the server returned, not the one that was typed, since the two may
      // differ.
      queryClient.setQueryData(options.queryKey, terms);
      return terms;
    },
  });
  const canEdit = canManageFleetSubcontractTermsFromRoles(roles);
  // Both sides are normalized, so an edit that normalization undoes does not count as a change.
  const isChanged = normalizeSubcontractTerms(form.values.terms) !== normalizeSubcontractTerms(form.record);
  return {
    value: form.values.terms,
    setValue: (terms: string) => form.change({ terms }),
    canEdit,
    ready: query.data !== undefined,
    hasFailed: hasFailedToLoad(query),
    refetch: query.refetch,
    hasChanges: canEdit && isChanged,
    isSaving: form.save.isPending,
    save: () => form.save.mutateAsync(),
    reset: form.reset,
  };
}

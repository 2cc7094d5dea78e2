import { createClient } from "@connectrpc/connect";
import { queryOptions, useMutation, useQuery, useQueryClient } from "@tanstack/react-query";
import { useState } from "react";
import { orderTransport, QUERY_GC_TIMES, QUERY_STALE_TIMES } from "#app/runtime";
import { canManageFleetSubcontractTermsFromRoles, useActiveMemberRoles } from "#app/session";
import { OrderService } from "#sdk/gen/orders/v1/order_pb";
import { normalizeSubcontractTerms } from "../rules/subcontract-price";

const orders = createClient(OrderService, orderTransport);

/** The text that stands on every transport order which a fleet sends to a subcontractor. */
export const subcontractTermsQueryOptions = (organizationId: string | null | undefined) =>
  queryOptions({
    queryKey: ["subcontract-terms", organizationId || "none"],
    queryFn: async ({ signal }) => (await orders.getSubcontractTerms({}, { signal })).terms,
    enabled: Boolean(organizationId),
    staleTime: QUERY_STALE_TIMES.DYNAMIC,
    gcTime: QUERY_GC_TIMES.DYNAMIC,
    meta: { silent: true },
  });

/** Reads and edits a fleet's terms. What is typed belongs to the organization it was typed for. */
export function useSubcontractTerms(organizationId: string | null | undefined) {
  const queryClient = useQueryClient();
  const query = subcontractTermsQueryOptions(organizationId);
  const { data: stored = "", isSuccess: ready } = useQuery(query);
  const { roles } = useActiveMemberRoles(Boolean(organizationId));
  const [typed, setTyped] = useState<{ organizationId: string; terms: string } | null>(null);
  const { mutateAsync, isPending: isSaving } = useMutation({
    mutationFn: (terms: string) => orders.updateSubcontractTerms({ terms }),
    onSuccess: ({ terms }) => {
      queryClient.setQueryData(query.queryKey, terms);
      setTyped(null);
    },
    meta: { silent: true },
  });

  const value = typed && typed.organizationId === organizationId ? typed.terms : stored;
  const terms = normalizeSubcontractTerms(value);
  const canEdit = canManageFleetSubcontractTermsFromRoles(roles);
  return {
    value,
    setValue(text: string) {
      if (organizationId) setTyped({ organizationId, terms: text });
    },
    canEdit,
    ready,
    hasChanges: canEdit && ready && terms !== normalizeSubcontractTerms(stored),
    isSaving,
    save: () => mutateAsync(terms),
    reset: () => setTyped(null),
  };
}

/*
 * Searches the CRM accounts of an organization while somebody types. The text is trimmed and
 * debounced before it becomes part of the query key, and the previous hits stay in place until new
 * ones arrive.
 */
import { createClient } from "@connectrpc/connect";
import { keepPreviousData, useQuery } from "@tanstack/react-query";
import { crmTransport, QUERY_STALE_TIMES, useDebouncedValue } from "#app/runtime";
import { type CrmAccount, CrmRelationshipType, CrmService } from "#sdk/gen/crm/v1/crm_pb";

const crm = createClient(CrmService, crmTransport);
/**
 * One shared array, so that renders without data hand out the same reference and do not set off
 * effects.
 */
const NOBODY: CrmAccount[] = [];
const TYPING_MS = 200;

const ROLES = { subcontractor: [CrmRelationshipType.SUBCONTRACTOR, CrmRelationshipType.CARRIER_PARTNER] };

/** Finds business partners of the organization by name. */
export function useCrmAccountSearch(
  organizationId: string | null | undefined,
  text: string,
  filter?: keyof typeof ROLES,
) {
  const query = useDebouncedValue(text.trim(), TYPING_MS);
  const roles = filter ? ROLES[filter] : [];
  const { data = NOBODY, isFetching } = useQuery({
    queryKey: ["crm-account-search", organizationId || null, query, filter ?? null],
    queryFn: async ({ signal }) => {
      const request = { organizationId: organizationId ?? "", query, roles, pageSize: 100 };
      return (await crm.listAccounts(request, { signal })).accounts;
    },
    enabled: Boolean(organizationId),
    staleTime: QUERY_STALE_TIMES.DYNAMIC,
    placeholderData: keepPreviousData,
    meta: { silent: true },
  });
  // The second half covers the pause before a request: for up to 200 ms after the last key the
  // hits still belong to the earlier text.
  return { accounts: data, isLoading: isFetching || query !== text.trim() };
}

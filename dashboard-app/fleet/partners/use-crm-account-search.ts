/*
 * Turns typed text into a debounced directory search and tells whether the result at hand still
 * lags behind the text.
 */
import { useDebouncedValue } from "#app/runtime";
import { CrmRelationshipType } from "#sdk/gen/crm/v1/crm_pb";
import { useFleetCrmAccountSearch } from "./use-fleet-crm";

const TYPING_MS = 200;

const ROLES = { subcontractor: [CrmRelationshipType.SUBCONTRACTOR, CrmRelationshipType.CARRIER_PARTNER] };

/** Finds business partners of the organization while somebody types a name. */
export function useCrmAccountSearch(
  organizationId: string | null | undefined,
  text: string,
  filter?: keyof typeof ROLES,
) {
  const query = useDebouncedValue(text.trim(), TYPING_MS);
  const found = useFleetCrmAccountSearch(organizationId, query, filter && ROLES[filter]);
  // Placeholder rows belong to the previous query, so they count as searching although `found`
  // already holds data.
  const isSearching = query !== text.trim() || found.isPending || found.isPlaceholderData;
  return { found, isSearching };
}

import { useQuery } from "@tanstack/react-query";
import { type FleetCustomerLinkView, myLinkedFleetsQueryOptions } from "#app/order-creation/fleet-links";
import {
  buildDispatchChoices,
  choiceFromPreference,
  type DispatchChoice,
  type DispatchChoiceOptions,
  sanitizeDispatchChoice,
  transportCompanyFavoritesQueryOptions,
} from "#app/orders/favorites";
import { QUERY_STALE_TIMES } from "#app/runtime";
import { isLeftUnread } from "#app/runtime/queries";
import type { OrderDraft } from "../rules/order-draft";

const NO_OPTIONS: DispatchChoiceOptions = { allFavorites: null, favorites: [], partners: [] };

type DispatchChoiceInput = {
  draft: Pick<OrderDraft, "dispatchChoice" | "dispatchChoiceFor" | "vehicleTypeId">;
  organizationId: string;
  /** The carrier from whose page the customer comes. */
  preferredFleetOrganizationId?: string | undefined;
  enabled: boolean;
  /** Businesses may be customers of single fleets. */
  withPartners: boolean;
};

/** Who is asked first for an order: as its customer says, else whom he came for, else his default. */
export function useDispatchChoice({
  draft,
  organizationId,
  preferredFleetOrganizationId: preferredId,
  enabled,
  withPartners,
}: DispatchChoiceInput): {
  options: DispatchChoiceOptions;
  value: DispatchChoice;
  /** The fleet with which the order is booked directly. */
  partner: FleetCustomerLinkView | undefined;
  isLoading: boolean;
  /** Somebody may be meant to be asked first, and nobody could read whom: the order would go to everybody. */
  hasFailed: boolean;
  retry: () => Promise<unknown>;
} {
  const favorites = useQuery({ ...transportCompanyFavoritesQueryOptions(organizationId), enabled });
  const { data } = favorites;
  const links = useQuery({
    ...myLinkedFleetsQueryOptions(organizationId),
    enabled: enabled && withPartners,
    staleTime: QUERY_STALE_TIMES.DYNAMIC,
    meta: { silent: true },
  });
  const linkedFleets = links.data?.filter(({ status }) => status === "active") ?? [];
  const options = data
    ? buildDispatchChoices({ ...data, linkedFleets, vehicleTypeId: draft.vehicleTypeId ?? "" })
    : NO_OPTIONS;
  const isPartner = linkedFleets.some(({ fleetOrganizationId }) => fleetOrganizationId === preferredId);
  const preferred: DispatchChoice | undefined = preferredId
    ? isPartner
      ? { kind: "partner", fleetOrganizationId: preferredId }
      : { kind: "favorite", organizationId: preferredId }
    : undefined;
  // A choice that was left in the draft before does not count for whoever comes from a carrier's page.
  const isLeftOver = preferred !== undefined && draft.dispatchChoiceFor !== preferredId;
  const chosen = isLeftOver ? preferred : (draft.dispatchChoice ?? preferred);
  const value = chosen
    ? sanitizeDispatchChoice(chosen, options)
    : choiceFromPreference(data?.defaultDispatchPreference, options);
  const partnerId = value.kind === "partner" ? value.fleetOrganizationId : undefined;
  const partner = linkedFleets.find(({ fleetOrganizationId }) => fleetOrganizationId === partnerId);
  const unread = [favorites, links].filter(isLeftUnread);
  return {
    options,
    value,
    partner,
    isLoading: favorites.isLoading || links.isLoading,
    hasFailed: unread.length > 0,
    retry: () => Promise.all(unread.map(({ refetch }) => refetch())),
  };
}

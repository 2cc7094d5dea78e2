import { useQuery } from "@tanstack/react-query";
import {
  buildDispatchChoices,
  choiceFromPreference,
  type DispatchChoice,
  type DispatchChoiceOptions,
  sanitizeDispatchChoice,
  transportCompanyFavoritesQueryOptions,
} from "#app/marketplace/favorites";
import type { OrderDraft } from "../rules/order-draft";

const NO_OPTIONS: DispatchChoiceOptions = { allFavorites: null, favorites: [], partners: [] };

type DispatchChoiceInput = {
  draft: Pick<OrderDraft, "dispatchChoice" | "vehicleTypeId">;
  organizationId: string;
  /** The carrier from whose page the customer comes. */
  preferredFleetOrganizationId?: string | undefined;
  enabled: boolean;
};

/** Who is asked first for an order: as its customer says, else whom he came for, else his default. */
export function useDispatchChoice({
  draft,
  organizationId,
  preferredFleetOrganizationId: preferredId,
  enabled,
}: DispatchChoiceInput): { options: DispatchChoiceOptions; value: DispatchChoice; isLoading: boolean } {
  const { data, isLoading } = useQuery({ ...transportCompanyFavoritesQueryOptions(organizationId), enabled });
  const options = data
    ? buildDispatchChoices({ ...data, linkedFleets: [], vehicleTypeId: draft.vehicleTypeId ?? "" })
    : NO_OPTIONS;
  const preferred: DispatchChoice | undefined = preferredId
    ? { kind: "favorite", organizationId: preferredId }
    : undefined;
  const chosen = draft.dispatchChoice ?? preferred;
  const value = chosen
    ? sanitizeDispatchChoice(chosen, options)
    : choiceFromPreference(data?.defaultDispatchPreference, options);
  return { options, value, isLoading };
}

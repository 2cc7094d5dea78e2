/*
 * Offers the changes to favourites and to the dispatch default as hooks for components. Each one
 * sends its change, can look up in the favourites list whether it took effect, and invalidates
 * that list after success. The second hook builds on the first and adds messages for failures.
 */
import { useQueryClient } from "@tanstack/react-query";
import { useChange } from "#app/runtime/changes";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import { preferenceFromChoice } from "../rules/dispatch-choice";
import {
  type FavoriteChange,
  listFavoriteTransportCompanies,
  setDefaultDispatchPreference,
  setFavoriteTransportCompany,
  TRANSPORT_COMPANY_FAVORITES_KEY,
} from "./transport-companies";

/** Makes a carrier a customer's favourite, or no longer. The list is read again before it counts as done. */
export function useSetFavorite(onFailure: (wanted: FavoriteChange) => void) {
  const queryClient = useQueryClient();
  return useChange({
    send: setFavoriteTransportCompany,
    ifUnanswered: async ({ id, isFavorite }) => {
      const { favorites } = await listFavoriteTransportCompanies();
      const found = favorites.find((favorite) => favorite.id === id);
      // Compares presence with what was wanted: a removed carrier that is missing from the list is
      // a success and yields the fallback object, while an added one that is missing yields
      // undefined.
      return Boolean(found) === isFavorite ? (found ?? { directRequestsEnabled: false }) : undefined;
    },
    onSuccess: () => queryClient.invalidateQueries({ queryKey: TRANSPORT_COMPANY_FAVORITES_KEY }),
    // Hands back the wanted change, so the caller can tell a failed addition from a failed
    // removal.
    onError: (_, wanted) => onFailure(wanted),
  });
}

/** Changes a customer's favourites, and who of them is asked first. */
export function useFavoriteChanges() {
  const t = useTranslations("favoriteProviders");
  const queryClient = useQueryClient();
  const set = useSetFavorite(({ isFavorite }) => toast.error(t(isFavorite ? "addFailed" : "removeFailed")));
  const setDefault = useChange({
    send: setDefaultDispatchPreference,
    ifUnanswered: async (choice) => {
      const now = (await listFavoriteTransportCompanies()).defaultDispatchPreference?.target;
      const wanted = preferenceFromChoice(choice).target;
      // Case and value are compared separately, so a cleared default matches too: both are
      // undefined on either side. A mismatch gives undefined, not false.
      return (now?.case === wanted?.case && now?.value === wanted?.value) || undefined;
    },
    onSuccess: () => queryClient.invalidateQueries({ queryKey: TRANSPORT_COMPANY_FAVORITES_KEY }),
    onError: () => toast.error(t("defaultFailed")),
  });
  return { set, setDefault, isChanging: set.isPending || setDefault.isPending };
}

import { useMutation, useQueryClient } from "@tanstack/react-query";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import {
  addFavoriteTransportCompany,
  removeFavoriteTransportCompany,
  setDefaultDispatchPreference,
  TRANSPORT_COMPANY_FAVORITES_KEY,
} from "./transport-companies";

/** Changes a customer's favourites. The list is read again before a change counts as done. */
export function useFavoriteChanges() {
  const t = useTranslations("favoriteProviders");
  const queryClient = useQueryClient();
  const options = (failure: "addFailed" | "removeFailed" | "defaultFailed") => ({
    meta: { silent: true },
    onSuccess: () => queryClient.invalidateQueries({ queryKey: TRANSPORT_COMPANY_FAVORITES_KEY }),
    onError: () => toast.error(t(failure)),
  });
  const add = useMutation({ mutationFn: addFavoriteTransportCompany, ...options("addFailed") });
  const remove = useMutation({ mutationFn: removeFavoriteTransportCompany, ...options("removeFailed") });
  const setDefault = useMutation({ mutationFn: setDefaultDispatchPreference, ...options("defaultFailed") });
  return { add, remove, setDefault, isChanging: add.isPending || remove.isPending || setDefault.isPending };
}

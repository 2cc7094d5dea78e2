import { useMutation, useQueryClient } from "@tanstack/react-query";
import { Star } from "lucide-react";
import {
  addFavoriteTransportCompany,
  removeFavoriteTransportCompany,
  TRANSPORT_COMPANY_FAVORITES_KEY,
} from "#app/orders/favorites";
import { useTranslations } from "#ui/environment";
import { Button, cn } from "#ui/foundation";
import { toast } from "#ui/toast";
import { type FavoriteTarget, ratingFavoriteTarget } from "./rating-rules";
import { ratingStateKey, useOrderRatingState } from "./use-order-rating";

export type DriverFavorite = { target: FavoriteTarget; saved: boolean; pending: boolean; toggle: () => void };

/** Whether the carrier of an order is a favourite, and the way to change that. Nothing while the rating form asks. */
export function useDriverFavoriteToggle(orderId: string, enabled: boolean): DriverFavorite | undefined {
  const t = useTranslations("orderSheet.driverFavorite");
  const queryClient = useQueryClient();
  const { data: state } = useOrderRatingState(orderId, enabled);
  const reload = () =>
    Promise.all([
      queryClient.invalidateQueries({ queryKey: ratingStateKey(orderId) }),
      queryClient.invalidateQueries({ queryKey: TRANSPORT_COMPANY_FAVORITES_KEY }),
    ]);
  const options = { meta: { silent: true }, onSuccess: reload };
  const add = useMutation({
    ...options,
    mutationFn: addFavoriteTransportCompany,
    onError: () => toast.error(t("saveFailed")),
  });
  const remove = useMutation({
    ...options,
    mutationFn: removeFavoriteTransportCompany,
    onError: () => toast.error(t("removeFailed")),
  });

  const target = ratingFavoriteTarget(state);
  if (!enabled || !state || !target || (state.eligible && !state.alreadyRated)) return undefined;
  const company = target.organizationId;
  const saved = target.alreadyFavorite;
  return {
    target,
    saved,
    pending: add.isPending || remove.isPending,
    toggle() {
      if (!saved) return add.mutate(company);
      remove.mutate(company, {
        onSuccess: () =>
          toast.success(t("removed", { name: target.name }), {
            actionProps: { children: t("undo"), onClick: () => add.mutate(company) },
          }),
      });
    },
  };
}

/** Keeps the carrier of an order at hand for the next ones. */
export function DriverFavoriteButton({ favorite: { saved, pending, toggle } }: { favorite: DriverFavorite }) {
  const t = useTranslations("orderSheet.driverFavorite");
  return (
    <Button
      variant="outline"
      size="chat"
      aria-pressed={saved}
      disabled={pending}
      data-testid="order-driver-favorite"
      className={cn(saved && "bg-trovela-creme text-trovela-navy")}
      onClick={toggle}
    >
      <Star aria-hidden="true" className={cn(saved && "fill-amber-progress text-amber-progress")} />
      {t(saved ? "saved" : "save")}
    </Button>
  );
}

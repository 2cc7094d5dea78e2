/*
 * Lets a customer add the carrier of an order to his favourites or take it out again. The hook
 * derives both the target and the saved flag from the rating state, and the button merely draws
 * what the hook returns. After a change the rating state query is invalidated, and the refetched
 * state is what flips the button.
 */
import { useQueryClient } from "@tanstack/react-query";
import { Star } from "lucide-react";
import { useSetFavorite } from "#app/orders/favorites";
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
  const { mutateAsync, isPending } = useSetFavorite(({ isFavorite }) =>
    toast.error(t(isFavorite ? "saveFailed" : "removeFailed")),
  );

  const target = ratingFavoriteTarget(state);
  // Left out as long as the order can be rated and has no rating yet; an order that is rated, or
  // can no longer be rated, gets the toggle.
  if (!enabled || !state || !target || (state.eligible && !state.alreadyRated)) return undefined;
  const saved = target.alreadyFavorite;
  // A failed change ends in the empty handler, so `onDone` runs after a success only and callers
  // can drop the promise.
  const set = (isFavorite: boolean, onDone?: () => void) =>
    mutateAsync({ id: target.organizationId, isFavorite }).then(
      () => {
        onDone?.();
        return queryClient.invalidateQueries({ queryKey: ratingStateKey(orderId) });
      },
      // The hook has said it.
      () => {},
    );
  return {
    target,
    saved,
    pending: isPending,
    toggle() {
      // Adding shows no toast on success. Removing shows one with an undo, which adds the carrier
      // again without an `onDone`, so no second toast follows.
      if (!saved) return void set(true);
      void set(false, () =>
        toast.success(t("removed", { name: target.name }), {
          actionProps: { children: t("undo"), onClick: () => set(true) },
        }),
      );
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

/*
 * Shows either the rating form or the saved rating of an order, and runs the two calls behind
 * them. A submit stores the rating first and pays the tip only after that has worked, so a failed
 * tip never costs the customer his rating. What was just sent is kept in local state and wins over
 * the server's answer, so the view changes without waiting for a refetch. The row is absent until
 * the rating state is loaded, and also when the order can't be rated and has no stars.
 */
import { useState } from "react";
import { formatMoney } from "#app/runtime";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { RatingDirection } from "#sdk/gen/orders/v1/order_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { OrderSheetRow } from "../drawer-parts";
import { OrderRatingForm, type RatingInput } from "./order-rating-form";
import { favoriteForStars, ratingFavoriteTarget, STARS } from "./rating-rules";
import { StarIcon } from "./stars";
import { type TipOffer, useOrderRatingState, usePayTip, useSubmitRating, useTipOffer } from "./use-order-rating";

type OrderRatingSectionProps = { order: Order; driverName: string };

/**
 * The rating as it was last sent from here.
 */
type Given = { stars: number; comment: string };

/** Lets a customer rate the driver of a delivered order and thank him; shows the rating afterwards. */
export function OrderRatingSection({ order, driverName }: OrderRatingSectionProps) {
  const t = useTranslations("orderSheet.section");
  const { data: state } = useOrderRatingState(order.id, true);
  const offer = useTipOffer(order);
  // After the tip the platform offers none; its method is still named.
  const [tipMethod, setTipMethod] = useState<TipOffer | null>(null);
  const tip = tipMethod ?? offer;
  const submitRating = useSubmitRating(order.id);
  // Uses the kept tip's currency, so a retry pays in the same one even if the offer is gone by
  // then. The fallback only fills the argument while there is no tip.
  const payTip = usePayTip(order, tip?.currency ?? "EUR");
  // "tip" implies that the rating itself is stored. It therefore keeps the saved view on screen,
  // with the retry button and without the link to change the rating.
  const [failure, setFailure] = useState<"none" | "tip" | "rating">("none");
  const [chosenTip, setChosenTip] = useState(0);
  const [isEditing, setEditing] = useState(false);
  const [given, setGiven] = useState<Given>();
  const [savedFavorite, setSavedFavorite] = useState("");

  if (!state) return null;
  const saved = given ?? (state.alreadyRated ? state.rating : undefined);
  // No stars count as no rating, so an order that can't be rated then shows nothing.
  if (!state.eligible && !saved?.stars) return null;
  const favorite = ratingFavoriteTarget(state);
  const isBusy = submitRating.isPending || payTip.isPending;

  // Catches its own failure, so both `submit` and the retry button can call it without a handler.
  const pay = async (amountCents: number) => {
    try {
      await payTip.mutateAsync(amountCents);
      setFailure("none");
    } catch {
      setFailure("tip");
    }
  };

  const submit = async ({ stars, comment, tipCents, wantsFavorite }: RatingInput) => {
    setFailure("none");
    // Kept for its name, which the saved view shows once the service confirms the favourite.
    const wanted = wantsFavorite ? favoriteForStars(favorite, stars) : null;
    try {
      const { favoriteSaved } = await submitRating.mutateAsync({
        orderId: order.id,
        direction: RatingDirection.CUSTOMER_TO_DRIVER,
        stars,
        comment,
        saveFavorite: wanted !== null,
      });
      if (favoriteSaved && wanted) setSavedFavorite(wanted.name);
    } catch {
      // Leaves before the tip, so nothing is charged for a rating that was not stored. The form
      // stays open with its entries.
      return setFailure("rating");
    }
    // Set before the payment starts: the saved view appears while the tip is still on its way.
    setGiven({ stars, comment });
    setEditing(false);
    if (tipCents === 0) return;
    // The retry button pays this amount again.
    setChosenTip(tipCents);
    // Has to be taken now, as the offer can turn null once the tip is paid.
    setTipMethod(offer);
    await pay(tipCents);
  };

  return (
    <OrderSheetRow label={t("rating")}>
      {saved?.stars && (!isEditing || failure === "tip") ? (
        <SavedRatingView
          stars={saved.stars}
          favoriteName={savedFavorite}
          tip={chosenTip > 0 && tip && !payTip.isPending ? { ...tip, amountCents: chosenTip } : undefined}
          hasTipFailed={failure === "tip"}
          isBusy={isBusy}
          onRetryTip={() => pay(chosenTip)}
          onChange={state.canEdit && failure !== "tip" ? () => setEditing(true) : undefined}
        />
      ) : (
        <OrderRatingForm
          driverName={driverName}
          saved={saved}
          favorite={favorite}
          tip={offer}
          disabled={isBusy}
          hasFailed={failure === "rating"}
          onSubmit={submit}
          onCancel={() => {
            // Clears the failure too, or the error would show again when the form is next opened.
            setEditing(false);
            setFailure("none");
          }}
        />
      )}
    </OrderSheetRow>
  );
}

type SavedRatingViewProps = {
  stars: number;
  /** The carrier that has just become a favourite. */
  favoriteName: string;
  /**
   * Undefined without a chosen tip and while a payment runs, so neither the thanks nor the failure
   * shows too early.
   */
  tip: (TipOffer & { amountCents: number }) | undefined;
  hasTipFailed: boolean;
  isBusy: boolean;
  onRetryTip: () => void;
  /**
   * Undefined hides the link to change the rating.
   */
  onChange: (() => void) | undefined;
};

function SavedRatingView({
  stars,
  favoriteName,
  tip,
  hasTipFailed,
  isBusy,
  onRetryTip,
  onChange,
}: SavedRatingViewProps) {
  const t = useTranslations("orderSheet.rating");
  const locale = useLocale();
  const tipText = tip && {
    amount: formatMoney(tip.amountCents, tip.currency, locale, { digits: "auto" }),
    method: tip.methodLabel,
  };
  return (
    <div className="flex flex-col items-start gap-2">
      <div className="flex items-center gap-3">
        <span role="img" aria-label={t("starsLabel", { count: stars })} className="flex gap-1">
          {STARS.map((value) => (
            <StarIcon key={value} isFilled={value <= stars} />
          ))}
        </span>
        <span>{t(`scale.${stars as (typeof STARS)[number]}`)}</span>
      </div>
      {favoriteName && <p>{t("favorite.saved", { name: favoriteName })}</p>}
      {tipText && !hasTipFailed && <p>{t("tipPaid", tipText)}</p>}
      {tipText && hasTipFailed && (
        <div role="alert" className="flex flex-wrap items-center gap-3 text-destructive">
          {t("tipFailed", tipText)}
          <Button variant="outline" size="chat" disabled={isBusy} onClick={onRetryTip}>
            {t("retryTip")}
          </Button>
        </div>
      )}
      {onChange && (
        <Button variant="link" size="auto" className="text-sm" onClick={onChange}>
          {t("change")}
        </Button>
      )}
    </div>
  );
}

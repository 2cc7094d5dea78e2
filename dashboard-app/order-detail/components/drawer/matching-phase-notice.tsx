/*
 * Tells a customer how the search for a driver stands and how long favourite carriers have the
 * order for themselves. The notice renders nothing, a single status line or a card with decisions,
 * depending on the search and on `showDecisionCard`. The hook counts down a hold once a second and
 * returns a text of the kind that the notice takes as `holdLabel`.
 */
import { useQuery } from "@tanstack/react-query";
import { useEffect, useState } from "react";
import { directedDispatchHold, formatClock } from "#app/orders";
import type { MatchingSearch } from "#app/orders/carriers";
import { transportCompanyFavoritesQueryOptions } from "#app/orders/favorites";
import { dateFormats, platformNow } from "#app/runtime";
import { type DirectedRequest, DirectedRequestPhase } from "#sdk/gen/orders/v1/order_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, cn } from "#ui/foundation";

type MatchingPhaseNoticeProps = {
  /**
   * If undefined, the search is taken to be running in the phase "searching".
   */
  presentation: MatchingSearch | undefined;
  /** When the platform stops searching. */
  dispatchExpiresAtMs?: number | undefined;
  showDecisionCard: boolean;
  /**
   * Replaces the phase in the status line only; the card with decisions does not use it.
   */
  holdLabel?: string | undefined;
  /**
   * Takes away the boost button and its explanation, even when `canBoost` is true.
   */
  priorityFeeAtMaximum?: boolean;
  canBoost?: boolean;
  /**
   * Not enough by itself: the cancel button also needs `shouldPromoteBoost`.
   */
  canCancel?: boolean;
  onBoost?: () => void;
  onKeepSearching?: () => void;
  onCancel?: () => void;
  className?: string;
};

/** How the search for a driver stands, and what its customer can do about it. */
export function MatchingPhaseNotice({
  presentation,
  dispatchExpiresAtMs = Number.NaN,
  showDecisionCard,
  holdLabel,
  priorityFeeAtMaximum = false,
  canBoost = false,
  canCancel = false,
  onBoost,
  onKeepSearching,
  onCancel,
  className,
}: MatchingPhaseNoticeProps) {
  const t = useTranslations("orderLifecycle.search.customer");
  const locale = useLocale();
  // Only a known search that has ended hides the notice; a missing one does not.
  if (presentation && !presentation.isMatching) return null;

  const phase = presentation?.phase ?? "searching";
  const isLastChance = presentation?.shouldPromoteBoost ?? false;
  if (!showDecisionCard) {
    return (
      <p
        role="status"
        aria-atomic="true"
        data-matching-phase={phase}
        className={cn("text-sm text-trovela-grey", className)}
      >
        {holdLabel ?? t(phase)}
      </p>
    );
  }

  const expiresAt = new Date(dispatchExpiresAtMs);
  // The default of NaN makes an invalid date, which is caught here before it is formatted. Without
  // a time the button to keep searching names no end.
  const time = isLastChance && !Number.isNaN(expiresAt.getTime()) ? dateFormats(locale).clock(expiresAt) : undefined;
  return (
    <div
      data-matching-phase={phase}
      className={cn("flex flex-col gap-3 rounded-lg border border-amber-border bg-amber-surface p-4", className)}
    >
      <div aria-live="polite" aria-atomic="true" className="flex flex-col gap-1 text-sm">
        <p className="font-semibold text-amber-strong text-caps uppercase">{t(phase)}</p>
        <p className="font-semibold">{t(priorityFeeAtMaximum ? "max_priority" : "boost_title")}</p>
        {!priorityFeeAtMaximum && <p>{t("boost_body")}</p>}
      </div>
      <div className="flex flex-wrap gap-2">
        {canBoost && !priorityFeeAtMaximum && (
          <Button size="chat" onClick={onBoost}>
            {t("boost_action")}
          </Button>
        )}
        <Button size="chat" variant="outline" onClick={onKeepSearching}>
          {time ? t("keep_searching_until").replace("%time%", time) : t("keep_searching")}
        </Button>
        {canCancel && isLastChance && (
          <Button size="chat" variant="ghost" className="text-destructive" onClick={onCancel}>
            {t("cancel_free")}
          </Button>
        )}
      </div>
    </div>
  );
}

const FAVORITES_STALE_MS = 60_000;

/** How long a customer's favourite carriers still have an order for themselves. */
export function useDispatchHoldLabel(request: DirectedRequest | undefined, organizationId: string): string | undefined {
  const t = useTranslations("dispatchChoice.hold");
  // Passed as a function, so React calls it for the first render only; later values come from the
  // timer.
  const [nowMs, setNowMs] = useState(platformNow);
  const expiresAt = request?.holdExpiresAt;
  // A hold needs all three: a request that was made, the holding phase and an end.
  const isHolding = Boolean(request?.requested && request.phase === DirectedRequestPhase.HOLDING && expiresAt);
  const hold = isHolding ? directedDispatchHold(request, nowMs) : undefined;
  // A boolean serves as the dependency because `hold` is worked out on each render; depending on
  // that could restart the timer with every tick. When no hold is left it turns false, and the
  // timer stops.
  const isCounting = hold !== undefined;

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new end begins a new count.
  useEffect(() => {
    if (!isCounting) return;
    const timer = setInterval(() => setNowMs(platformNow()), 1_000);
    return () => clearInterval(timer);
  }, [isCounting, expiresAt?.seconds]);

  // Set when the hold belongs to one favourite. Only then is the list of favourites fetched, to
  // find its name.
  const favoriteId = hold?.singleFavoriteId;
  const { data } = useQuery({
    ...transportCompanyFavoritesQueryOptions(organizationId),
    enabled: favoriteId !== undefined && organizationId !== "",
    staleTime: FAVORITES_STALE_MS,
  });
  // Stands after the query so that the hooks run in the same order with and without a hold.
  if (!hold) return undefined;
  const time = formatClock(hold.remainingSeconds);
  if (!favoriteId) return t("all", { time });
  // While the list is loading, or if the id is not in it, a general wording takes the place of the
  // name, so the countdown does not wait for it.
  const favorite = data?.favorites.find(({ id }) => id === favoriteId);
  return t("single", { name: favorite?.name ?? t("yourFavorite"), time });
}

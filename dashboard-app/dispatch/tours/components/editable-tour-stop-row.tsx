/*
 * Draws one stop of the tour editor as a sortable row with its number, what happens there, its
 * address and an action at the end. The parent works out the draft's state and passes it in as
 * flags, so the row itself changes nothing. Whether the stop may move decides both the dragging
 * and the lock, and a refusal takes the place of the address.
 */
import { Lock, X } from "lucide-react";
import { SortableStopRow, StopIconButton, StopNumberBadge } from "#app/order-creation/components/stops";
import type { TourStopView } from "#app/tours";
import { isMovableTourStop } from "#app/tours";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { Badge, cn } from "#ui/foundation";

type EditableTourStopRowProps = {
  view: TourStopView;
  /**
   * A new stop shows a badge, and the note on its former position is then left out even if
   * previousNumber is given.
   */
  isNew: boolean;
  /** Where the stop stood before, when that was elsewhere. */
  previousNumber?: number | undefined;
  /** Why the stop may not stand where it was put. */
  refusal?: string | undefined;
  /**
   * Left undefined when the order may not be taken off; the row then keeps an empty space as wide
   * as the button column, so that rows stay aligned.
   */
  onRemove?: (() => void) | undefined;
};

/** A stop that can be dragged to another place, or taken off with its order. */
export function EditableTourStopRow({ view, isNew, previousNumber, refusal, onRemove }: EditableTourStopRowProps) {
  const t = useTranslations("tourSheet");
  const tRoute = useTranslations("routeOrder");
  // The number can be missing from the view, and 0 then stands in for it in the badge, in the
  // handle's label and in the comparison with previousNumber.
  const { stop, details, number = 0, name, activity, reference } = view;
  // A locked stop cannot be dragged and shows the lock even when onRemove is given, because the
  // lock is tested first.
  const isLocked = !isMovableTourStop(stop);
  // A return has its text under "edit"; other activities are looked up by their own name under
  // "route", so a new activity needs a translation there.
  const activityLabel = activity === "return" ? t("edit.returnStop") : t(`route.${activity}`);
  // The former position appears only when it differs: with previousNumber 3 and number 5 the row
  // says it was 3, with 3 and 3 it says nothing. The handle exists only when the sortable row
  // hands over its props.
  return (
    <SortableStopRow id={stop.stopId} disabled={isLocked}>
      {(handleProps) => (
        <>
          <StopNumberBadge
            number={number}
            handle={handleProps ? { label: t("edit.moveStop", { number }), props: handleProps } : undefined}
          />
          <div
            className={cn(
              "flex min-w-0 flex-1 items-center gap-3 rounded-field border-2 border-trovela-creme bg-white px-3 py-1.5 text-sm",
              refusal && "border-destructive",
            )}
          >
            <div className="min-w-0 flex-1">
              <p className="flex items-center gap-2">
                <span className="truncate font-medium">
                  {joinFacts([activityLabel, name, details?.externalShipments?.numbers])}
                </span>
                {isNew && <Badge variant="info">{t("edit.newStop")}</Badge>}
                {!isNew && previousNumber !== undefined && previousNumber !== number && (
                  <span className="shrink-0 text-trovela-grey text-xs">
                    {tRoute("was", { position: previousNumber })}
                  </span>
                )}
              </p>
              {refusal ? (
                <p role="alert" className="text-destructive text-xs">
                  {refusal}
                </p>
              ) : (
                <p className="truncate text-trovela-grey text-xs">
                  {details?.address ?? stop.resolvedLocation?.address}
                </p>
              )}
            </div>
            {details?.timeWindowLabel && (
              <span className="shrink-0 text-trovela-grey text-xs tabular-nums">{details.timeWindowLabel}</span>
            )}
          </div>
          {isLocked ? (
            <span className="flex w-8 shrink-0 justify-center" title={t("edit.reached")}>
              <Lock role="img" aria-label={t("edit.reached")} className="size-4 text-trovela-grey" />
            </span>
          ) : onRemove ? (
            <StopIconButton label={t("edit.removeOrder", { reference })} onClick={onRemove}>
              <X aria-hidden="true" />
            </StopIconButton>
          ) : (
            <span className="w-8 shrink-0" />
          )}
        </>
      )}
    </SortableStopRow>
  );
}

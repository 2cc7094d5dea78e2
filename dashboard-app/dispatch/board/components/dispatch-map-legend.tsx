/*
 * Explains the map's signs and lists the tours in their colours. The signs come from a fixed
 * table, the tours from the caller. Long lists start folded, and unfolding them is the sole state
 * kept here. Tours can be opened just when the caller passes a handler; otherwise the same entries
 * are plain text.
 */
import { TriangleAlert } from "lucide-react";
import { useState } from "react";
import { TourColorDot, TourStatusChip } from "#app/tours";
import type { Tour } from "#sdk/gen/orders/v1/tour_pb";
import { useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";

/**
 * The label and colour are handed in ready-made, so the caller must use the same colour for the
 * tour's line on the map. The tour itself is needed for its status chip.
 */
export type LegendTour = { id: string; label: string; color: string; tour: Tour; unresolvedStopCount: number };

type DispatchMapLegendProps = {
  tours?: readonly LegendTour[];
  onOpenTour?: ((tourId: string) => void) | undefined;
  className?: string;
};

/**
 * Shared base of the signs: a small circle that centres its sample text. Each sign adds its own
 * border, fill or size.
 */
const dot = "flex size-3.5 items-center justify-center rounded-full font-semibold text-[9px] text-white";
/**
 * Each entry holds a translation key, the classes and, for signs that carry a number, a sample.
 * The digits 3 and 1 are mere examples and not counted from anything; the whole sign is hidden
 * from screen readers, which get the text beside it.
 */
const glyphs = [
  ["driverLive", cn(dot, "border-2 border-trovela-navy bg-white")],
  ["driverStale", cn(dot, "size-2.5 border-2 border-trovela-grey-muted bg-white")],
  [
    "vehicleBadge",
    cn(dot, "border-2 border-trovela-navy bg-white after:size-1.5 after:rounded-full after:bg-trovela-blue"),
  ],
  ["order", cn(dot, "size-2.5 bg-trovela-navy")],
  ["cluster", cn(dot, "bg-trovela-blue"), "3"],
  ["stop", cn(dot, "bg-trovela-navy"), "1"],
] as const;

/** More rows would hide the map. */
const SHOWN_TOURS = 4;

/** What the signs on the map mean, and the tours with their colours. */
export function DispatchMapLegend({ tours = [], onOpenTour, className }: DispatchMapLegendProps) {
  const t = useTranslations("fleetDispatch.mapLegend");
  const tBoard = useTranslations("dispatchBoard");
  const tTour = useTranslations("tourExecution.legend");
  // Outlives a change of the tours. If an unfolded list of 6 shrinks to 3, the button goes away,
  // but the list is still unfolded when it grows again.
  const [showsAll, setShowsAll] = useState(false);
  // With 6 tours, the first 4 are shown and the button offers all 6; with 4 or fewer, the slice is
  // already the whole list and no button is drawn. The order is the caller's.
  const shown = showsAll ? tours : tours.slice(0, SHOWN_TOURS);
  // The map overlays place the legend in a box without pointer events, so that the map beneath
  // stays usable. Buttons in here therefore need pointer-events-auto; without it, a click would go
  // through to the map.
  return (
    <div
      className={cn(
        "flex max-h-full w-88 flex-col rounded-xl bg-white text-xs shadow-float @max-[43rem]:me-12 @max-[43rem]:w-56",
        // Beside the buttons in the middle of the map's edge, where it reaches down to them.
        showsAll ? "me-12" : "[@media(max-height:850px)]:me-12",
        className,
      )}
    >
      <ul aria-label={t("label")} className="grid grid-cols-2 gap-x-3 gap-y-2 p-3 @max-[43rem]:grid-cols-1">
        {glyphs.map(([name, look, sample]) => (
          <li key={name} className="flex min-w-0 items-center gap-2 text-trovela-grey">
            <span aria-hidden="true" className="flex size-4 shrink-0 items-center justify-center">
              <span className={look}>{sample}</span>
            </span>
            <span className="min-w-0 leading-4">{t(name)}</span>
          </li>
        ))}
      </ul>
      {tours.length > 0 && (
        <div className="thin-scrollbar min-h-0 overflow-y-auto border-trovela-creme border-t px-1.5 py-2">
          <h3 className="px-1.5 pb-1 font-semibold text-caps text-trovela-grey uppercase">{t("tours")}</h3>
          <ul aria-label={t("tours")}>
            {shown.map((entry) => (
              <li key={entry.id}>
                {onOpenTour ? (
                  <button
                    type="button"
                    aria-label={tTour("openTour", { tour: entry.label })}
                    onClick={() => onOpenTour(entry.id)}
                    className="pointer-events-auto flex h-8 w-full items-center gap-2 rounded-md px-1.5 text-start outline-none hover:bg-trovela-surface focus-visible:ring-2 focus-visible:ring-trovela-blue"
                  >
                    <TourEntry {...entry} />
                  </button>
                ) : (
                  <span className="flex h-8 items-center gap-2 px-1.5">
                    <TourEntry {...entry} />
                  </span>
                )}
              </li>
            ))}
          </ul>
          {tours.length > SHOWN_TOURS && (
            <button
              type="button"
              aria-expanded={showsAll}
              onClick={() => setShowsAll(!showsAll)}
              className="pointer-events-auto h-8 w-full rounded-md px-1.5 text-start font-medium text-trovela-blue outline-none hover:underline focus-visible:ring-2 focus-visible:ring-trovela-blue"
            >
              {showsAll ? tBoard("fewerTours") : tBoard("showTours", { count: tours.length })}
            </button>
          )}
        </div>
      )}
    </div>
  );
}

/**
 * The inside of a row, the same for both the button and the plain text. It returns a fragment
 * because the surrounding element lays out its parts in a flex row. The label takes the free space
 * and is cut off first, so the warning and the status stay in sight.
 */
function TourEntry({ label, color, tour, unresolvedStopCount }: LegendTour) {
  const t = useTranslations("fleetDispatch.mapLegend");
  return (
    <>
      <TourColorDot color={color} />
      <span className="min-w-0 flex-1 truncate text-sm">{label}</span>
      {unresolvedStopCount > 0 && (
        <span
          title={t("unresolvedStops", { count: unresolvedStopCount })}
          className="flex items-center gap-1 font-medium text-amber-text tabular-nums"
        >
          <TriangleAlert aria-hidden="true" className="size-3.5" />
          {unresolvedStopCount}
        </span>
      )}
      <TourStatusChip tour={tour} />
    </>
  );
}

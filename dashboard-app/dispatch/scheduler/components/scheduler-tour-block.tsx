/*
 * Draws a tour as a button with its colour, name and state, and below that a numbered marker for
 * each stop. The width in pixels decides how much is shown: the state needs a fixed least width,
 * the markers a width that grows with the number of stops. Where the markers do not fit, the
 * number of stops is written instead. A marker's place comes from the stop's planned time within
 * the span that the block covers.
 */
import { Repeat } from "lucide-react";
import type { CSSProperties } from "react";
import {
  TourColorDot,
  TourStatusChip,
  tourLegendEntry,
  tourPresentation,
  tourStopNumbers,
  useTourStatusLabel,
} from "#app/tours";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import type { Tour } from "#sdk/gen/orders/v1/tour_pb";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";
import { plannedStopTime, stopMarkerShare } from "../rules/scheduled-tour";
import type { TimeSpan } from "../rules/scheduler-time";

type SchedulerTourBlockProps = {
  tour: Tour;
  ordersById: ReadonlyMap<string, Order>;
  /**
   * The markers are placed in relation to this span, so it has to be the one that the style and
   * width draw.
   */
  span: TimeSpan;
  /** Pixels. */
  width: number;
  hasConflict: boolean;
  style: CSSProperties;
  onOpen: (anchor: HTMLElement) => void;
};

/**
 * A marker is 16 pixels wide (size-4), which leaves 2 between neighbours.
 */
const MARKER_WIDTH = 18;
/** In less room the state would push the tour's name out. It stands in the tooltip, too. */
const LEAST_WIDTH_WITH_STATE = 160;

/** A tour on the time line of its driver, with its stops where they are planned. */
export function SchedulerTourBlock({
  tour,
  ordersById,
  span,
  width,
  hasConflict,
  style,
  onOpen,
}: SchedulerTourBlockProps) {
  const t = useTranslations("fleetScheduler.tourPlanner");
  const { label, color } = tourLegendEntry(tour);
  const { toneClass, progressClass } = tourPresentation(tour);
  // Copied first, because sort would reorder the tour's own list in place.
  const stops = [...tour.stops].sort((a, b) => a.sequence - b.sequence);
  const stopCount = t("stopCount", { count: stops.length });
  // Looked up by stopId; a stop without a number gets a dash.
  const numbers = tourStopNumbers(tour);
  // Five stops need 5 * 18 + 16 = 106 pixels; at 105 only their count is shown. A tour without
  // stops shows its count at any width.
  const hasRoom = stops.length > 0 && width >= stops.length * MARKER_WIDTH + 16;
  // Nothing may return before this, since the title calls a hook. The name sticks at start-58, 232
  // pixels, just past the 224 of the lane's header. That needs overflow-clip: overflow-hidden
  // would make the button itself the scroll container, and the name would no longer follow the
  // time line.
  return (
    <button
      type="button"
      data-block={tour.id}
      title={joinFacts([label, useTourStatusLabel(tour), stopCount])}
      style={style}
      onClick={({ currentTarget }) => onOpen(currentTarget)}
      className={cn(
        "absolute flex flex-col justify-center overflow-clip rounded-md border ps-2.5 pe-1.5 text-start text-xs leading-4",
        "outline-none hover:border-trovela-navy focus-visible:ring-2 focus-visible:ring-trovela-blue",
        toneClass,
        hasConflict && "border-amber-progress",
      )}
    >
      <span aria-hidden="true" className={cn("absolute inset-y-0 start-0 w-1", progressClass)} />
      <span className="flex min-w-0 items-center gap-1.5">
        {/* The name has this room to itself, so that it never runs under the state. */}
        <span className="min-w-0 flex-1">
          {/* Stays in sight when the tour has begun before the hours in view. */}
          <span className="sticky start-58 flex w-fit max-w-full items-center gap-1.5">
            <TourColorDot color={color} className="size-2" />
            {tour.seriesId && <Repeat role="img" aria-label={t("seriesBadge")} className="size-3 shrink-0" />}
            <span className="min-w-0 truncate font-medium text-trovela-navy">{label}</span>
          </span>
        </span>
        {width >= LEAST_WIDTH_WITH_STATE && <TourStatusChip tour={tour} className="py-0" />}
      </span>
      {hasRoom ? (
        <span className="relative mt-0.5 block h-4">
          {stops.map((stop, index) => (
            <span
              key={stop.stopId}
              className="absolute flex size-4 -translate-x-1/2 items-center justify-center rounded-full bg-white font-semibold text-[10px] text-trovela-navy tabular-nums shadow-xs"
              style={{
                left: `${stopMarkerShare(plannedStopTime(stop, ordersById.get(stop.orderId)), span, index, stops.length)}%`,
              }}
            >
              {numbers.get(stop.stopId) ?? "–"}
            </span>
          ))}
        </span>
      ) : (
        <span className="truncate text-trovela-grey">{stopCount}</span>
      )}
    </button>
  );
}

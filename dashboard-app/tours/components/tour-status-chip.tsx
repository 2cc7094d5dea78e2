/*
 * Shows a tour's status as a label or chip and its colour as a dot; wording and badge style both
 * come from tourPresentation, so they cannot disagree.
 */
import type { Tour } from "#sdk/gen/orders/v1/tour_pb";
import { useSomeTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";
import { tourPresentation } from "../rules/tour-state";

/**
 * A hook, because it reads translations: call it unconditionally while rendering.
 */
export function useTourStatusLabel(tour: Tour): string {
  const t = useSomeTranslations("orderSheet", "internal.status");
  return t(tourPresentation(tour).statusLabelKey);
}

/** Where a tour stands, in a word. */
export function TourStatusChip({ tour, className }: { tour: Tour; className?: string }) {
  return (
    <span
      className={cn(
        "shrink-0 whitespace-nowrap rounded-md border px-1.5 py-0.5 font-medium text-[11px] leading-4",
        tourPresentation(tour).badgeClass,
        className,
      )}
    >
      {useTourStatusLabel(tour)}
    </span>
  );
}

/** The colour by which people find a tour on the map. */
export function TourColorDot({ color, className }: { color: string; className?: string }) {
  // Hidden from screen readers, since a bare colour tells them nothing. The colour is data, hence
  // the inline style instead of a class.
  return (
    <span
      aria-hidden="true"
      className={cn("size-2.5 shrink-0 rounded-full", className)}
      style={{ backgroundColor: color }}
    />
  );
}

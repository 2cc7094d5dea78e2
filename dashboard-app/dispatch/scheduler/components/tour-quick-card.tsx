/*
 * Sums up one tour in a popover: driver, shift, stops, progress and what its plan still lacks.
 * Nothing can be edited here; the card works out its texts from the tour it is given on each
 * render, and offers closing or going on to the details. The caller decides how long it exists,
 * while useCardAnchor keeps it in place.
 */
import { timestampDate } from "@bufbuild/protobuf/wkt";
import { TourStageBar } from "#app/dispatch/tours/components";
import type { FleetDriver } from "#app/fleet/drivers";
import { formatZonedTime } from "#app/runtime";
import {
  TourColorDot,
  TourStatusChip,
  tourLegendEntry,
  tourOrderIds,
  tourPlanGaps,
  tourProgressCounts,
  tourStopTotal,
} from "#app/tours";
import type { Tour } from "#sdk/gen/orders/v1/tour_pb";
import { joinFacts, joinWords } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { Popover, PopoverContent } from "#ui/overlays";
import { findLaneDriver } from "../rules/scheduler-lanes";
import { useCardAnchor } from "./use-card-anchor";

type TourQuickCardProps = {
  tour: Tour;
  anchor: HTMLElement;
  drivers: readonly FleetDriver[];
  timeZone: string;
  onClose: () => void;
  onDetails: () => void;
};

/** A tour beside its place on the schedule, in short. */
export function TourQuickCard({ tour, anchor: opened, drivers, timeZone, onClose, onDetails }: TourQuickCardProps) {
  // The clicked element may be gone by the time the card closes. In that case findBlock looks for
  // the tour's current block by its id, so that the focus returns to the schedule.
  const { anchor, findBlock } = useCardAnchor(tour.id, opened);
  const t = useTranslations("tourSheet");
  const tScheduler = useTranslations("fleetScheduler.quickCard");
  const { label, color } = tourLegendEntry(tour);
  const person = { memberId: tour.assignedMemberId, driverUserId: tour.assignedDriverUserId };
  // A tour without a shift window, or with one end of it missing, shows a dash and not half a
  // range.
  const { start, end } = tour.shiftWindow ?? {};
  // The tour's own zone goes before that of the schedule. A start at 06:00 UTC reads 07:00 for a
  // tour in a zone one hour ahead, whatever zone the grid uses.
  const timeOf = (instant: NonNullable<typeof start>) =>
    formatZonedTime(timestampDate(instant), tour.timeZone || timeZone);
  const { done } = tourProgressCounts(tour);
  // The gap itself is part of the text key, so a new kind of gap needs its own text under gaps.
  const gaps = tourPlanGaps(tour).map((gap) => t(`gaps.${gap}`));
  // The first item of each row is its label and also its React key, so no two labels may be equal.
  // A driver who is not found and one with an empty name both read as no driver.
  const rows = [
    [tScheduler("driver"), findLaneDriver(drivers, person)?.name || t("noDriver")],
    [t("quickCard.shift"), start && end ? `${timeOf(start)}–${timeOf(end)}` : "—"],
    [
      t("quickCard.stops"),
      joinFacts([
        t("stopCount", { count: tourStopTotal(tour) }),
        t("orderCount", { count: tourOrderIds(tour).length }),
        done > 0 && t("progress.done", { count: done }),
      ]),
    ],
  ];
  // The popover has no open state of its own: a wish to close goes to onClose, and the card
  // vanishes when the caller stops rendering it.
  return (
    <Popover open onOpenChange={(isOpen) => !isOpen && onClose()}>
      <PopoverContent anchor={anchor} align="start" aria-label={label} className="w-80" finalFocus={findBlock}>
        <div className="flex flex-col gap-3 text-sm">
          <h3 className="flex min-w-0 items-center gap-2 font-semibold text-base">
            <TourColorDot color={color} />
            <span className="min-w-0 flex-1 truncate">{label}</span>
            <TourStatusChip tour={tour} />
          </h3>
          <TourStageBar tour={tour} />
          <dl className="grid grid-cols-[auto_1fr] gap-x-4 gap-y-1.5">
            {rows.map(([name, value]) => (
              <div key={name} className="contents">
                <dt className="text-trovela-grey">{name}</dt>
                <dd>{value}</dd>
              </div>
            ))}
          </dl>
          {gaps.length > 0 && <p className="text-amber-text">{t("subtitle.missing", { gaps: joinWords(gaps) })}</p>}
          <Button variant="outline" size="chat" className="self-start" onClick={onDetails}>
            {tScheduler("details")}
          </Button>
        </div>
      </PopoverContent>
    </Popover>
  );
}

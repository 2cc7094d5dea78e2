/*
 * Offers the free times at a site's dock for the pickup day as buttons, and hands the chosen one
 * to the parent as a booking draft. The pickup date becomes a calendar day in the facility's time
 * zone; that day bounds the slot search, and a second search further ahead runs only when the day
 * has none. The parent owns the chosen value. On a change of day, dock, stop position or address
 * the component checks whether the value still fits, and takes it back through onChange if not.
 * When the route leaves the site, nothing is rendered, but this check still runs.
 */
import { type Timestamp, timestampDate } from "@bufbuild/protobuf/wkt";
import { Check } from "lucide-react";
import { type ReactNode, useEffect, useEffectEvent, useState } from "react";
import { useFacilities, useRecommendedStopSlots } from "#app/orders/facilities";
import { addDaysToDateKey, formatZonedDateKey, hasFailedToLoad, zonedDayRange } from "#app/runtime";
import type { Facility } from "#sdk/gen/facilities/v1/facilities_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { Badge, Button, Skeleton } from "#ui/foundation";
import { LoadFailure } from "#ui/tables";
import { ReviewCard } from "../components/frame/review-card";
import type { FacilityBookingDraft } from "../rules/order-draft";
import type { OrderStop } from "../rules/order-stop";
import { isAwayFromSite, type SiteOrder, siteWaypointIndex } from "./site-order";

type FacilitySlotSectionProps = {
  organizationId: string;
  site: SiteOrder;
  stops: readonly OrderStop[];
  /** When the order is picked up. */
  scheduledDate: Date;
  value: FacilityBookingDraft | undefined;
  onChange: (value: FacilityBookingDraft | undefined) => void;
  disabled?: boolean;
};

/** A pool that names no length. */
const USUAL_SLOT_MINUTES = 30;
/** How far ahead a free day is looked for. */
const SEARCH_DAYS = 14;

/** Books a time at the dock for an order that is placed for one of the organization's sites, as long as it goes there. */
export function FacilitySlotSection({
  organizationId,
  site,
  stops,
  scheduledDate,
  value,
  onChange,
  disabled = false,
}: FacilitySlotSectionProps) {
  const t = useTranslations("facilityOperations");
  const { facilityId, capacityPoolId } = site;
  // A pickup is stop 0, a delivery the last stop: index 2 of three stops, and never below 1.
  const waypointIndex = siteWaypointIndex(site, stops.length);
  const locale = useLocale();
  const facilities = useFacilities(organizationId !== "" && facilityId !== "");
  const facility = facilities.data?.facilities.find(({ id }) => id === facilityId);
  // An inactive pool counts as missing, which ends in the "siteUnavailable" text below.
  const pool = facility?.capacityPools.find(({ id, active }) => active && id === capacityPoolId);
  const timeZone = facility?.timeZone || "UTC";
  // The day is the facility's, not the browser's: a pickup at 2026-05-04T22:30Z falls on
  // 2026-05-05 for a site in Berlin.
  const day = formatZonedDateKey(scheduledDate, timeZone);
  // Both slot searches share these, so the next free day is looked for with the same length. A
  // length of 0 falls back to the usual minutes too.
  const search = {
    facilityId: facility?.id,
    capacityPoolId: pool?.id,
    durationMinutes: pool?.slotDurationMinutes || USUAL_SLOT_MINUTES,
  };
  const range = zonedDayRange(day, timeZone);
  const slots = useRecommendedStopSlots({ ...search, rangeStart: range?.start, rangeEnd: range?.end });
  const free = slots.data?.slots.filter((slot): slot is typeof slot & BookableSlot => !!slot.start && !!slot.end) ?? [];
  // Starts where the searched day ends, so that day is not asked for twice. For 2026-05-04 it
  // reaches to the end of 2026-05-18, and one slot is enough to name the date.
  const next = useRecommendedStopSlots({
    ...search,
    rangeStart: range?.end,
    rangeEnd: zonedDayRange(addDaysToDateKey(day, SEARCH_DAYS), timeZone)?.end,
    limit: 1,
    enabled: slots.isSuccess && slots.data.slots.length === 0,
  });
  const nextStart = next.data?.slots[0]?.start;

  // A stop without valid coordinates is not away, so the section stays while the address is still
  // empty.
  const isAway = isAwayFromSite(stops[waypointIndex], facility?.location);
  const [isCleared, setCleared] = useState(false);
  // Until the facility has loaded, any value fits; otherwise a slot chosen earlier would be
  // dropped at each mount. The stop index counts as well: a delivery booked for index 2 no longer
  // fits once a fourth stop moves the end of the route to index 3.
  const fits =
    !value ||
    !facility ||
    (!isAway && value.waypointIndex === waypointIndex && isSlotAt(value, { facility, poolId: capacityPoolId, day }));
  // An effect event sees the latest onChange without making it a dependency of the effect below.
  const clear = useEffectEvent(() => {
    setCleared(true);
    onChange(undefined);
  });
  // Runs when fits changes, not at each render. Clearing empties the value, which makes fits true
  // again, so the effect settles after one round.
  useEffect(() => {
    if (!fits) clear();
  }, [fits]);

  const choose = ({ start, end }: BookableSlot) => {
    setCleared(false);
    // Stores the index and the ids along with the times, because fits compares exactly these later
    // on.
    onChange({
      waypointIndex,
      facilityId,
      capacityPoolId,
      requestedStart: timestampDate(start).toISOString(),
      requestedEnd: timestampDate(end).toISOString(),
      timeZone,
    });
  };
  // Times are shown on the dock's clock with the zone's name, since the user may sit in another
  // zone. With h23 midnight reads 00:00, not 24:00.
  const clock = new Intl.DateTimeFormat(locale, {
    hour: "2-digit",
    minute: "2-digit",
    timeZone,
    hourCycle: "h23",
    timeZoneName: "short",
  });
  const calendar = new Intl.DateTimeFormat(locale, { weekday: "short", day: "2-digit", month: "short", timeZone });

  function content(): ReactNode {
    // The order of the cases matters: failure and loading come before the missing pool, as the
    // pool is also undefined while the facilities are on their way or could not be loaded.
    const failed = [facilities, slots].find(hasFailedToLoad);
    if (failed) {
      return <LoadFailure inline message={t("slotsLoadFailed")} onRetry={failed.refetch} />;
    }
    if (facilities.isLoading || slots.isLoading) {
      return (
        <div className="flex gap-2" aria-busy="true">
          {["first", "second", "third"].map((place) => (
            <Skeleton key={place} className="h-11 w-28" />
          ))}
        </div>
      );
    }
    if (!pool) return <p>{t("siteUnavailable")}</p>;
    if (free.length === 0) {
      return (
        <div>
          <p>{t("noSlots")}</p>
          {nextStart && (
            <p className="text-trovela-grey">{t("nextFreeDay", { date: calendar.format(timestampDate(nextStart)) })}</p>
          )}
        </div>
      );
    }
    return (
      <>
        {isCleared && !value && (
          <p role="status" className="text-amber-text">
            {t("selectionCleared")}
          </p>
        )}
        <div className="thin-scrollbar -mx-1 flex gap-2 overflow-x-auto p-1">
          {free.map((slot) => {
            const start = timestampDate(slot.start);
            // Compares instants instead of texts, so another ISO spelling of the same moment still
            // marks the button as pressed.
            const isChosen = value !== undefined && Date.parse(value.requestedStart) === start.getTime();
            return (
              <Button
                key={start.getTime()}
                variant="outline"
                size="sm"
                className="shrink-0"
                aria-pressed={isChosen}
                disabled={disabled}
                onClick={() => choose(slot)}
              >
                {isChosen && <Check aria-hidden="true" />}
                {clock.format(start)}
                {slot.remainingCapacity < pool.concurrentCapacity && (
                  <Badge variant="secondary">{t("remainingCapacity", { count: slot.remainingCapacity })}</Badge>
                )}
              </Button>
            );
          })}
        </div>
      </>
    );
  }

  // Stands after all hooks, which React needs in the same order at each render. The effect above
  // thus still clears a booking when the order goes elsewhere.
  if (isAway) return null;
  return (
    <ReviewCard>
      <section id="order-facility-slot-section" aria-label={t("facilitySlot")} className="flex flex-col gap-3 text-sm">
        <div>
          <h3 className="font-semibold text-lg">{t("facilitySlot")}</h3>
          {facility && (
            <p className="text-trovela-grey">
              {facility.label} · {calendar.format(range?.start ?? scheduledDate)}
            </p>
          )}
        </div>
        {content()}
      </section>
    </ReviewCard>
  );
}

/**
 * Message fields of a protobuf Timestamp type are optional; the type guard on the answer drops
 * slots that lack either end, so the code after it needs no checks.
 */
type BookableSlot = { start: Timestamp; end: Timestamp };

/** Whether a chosen slot still belongs to this dock and day. */
function isSlotAt(
  value: FacilityBookingDraft,
  { facility, poolId, day }: { facility: Facility; poolId: string; day: string },
): boolean {
  // A text that is no date gives NaN here and counts as not matching, before a day is made of it.
  const start = new Date(value.requestedStart);
  return (
    value.facilityId === facility.id &&
    value.capacityPoolId === poolId &&
    !Number.isNaN(start.getTime()) &&
    formatZonedDateKey(start, facility.timeZone) === day
  );
}

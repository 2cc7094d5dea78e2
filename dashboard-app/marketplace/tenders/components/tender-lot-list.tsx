/*
 * Lists the lots of a tender, each with a short description and a price control supplied by the
 * caller. The common values are worked out once from all lots and handed down, so that a lot's
 * line can name the points in which it departs from them. A route that its summary covers
 * completely is written out in that line; any other gets a summary and a button that unfolds its
 * stops.
 */
import { ChevronDown } from "lucide-react";
import { type ReactNode, useId, useState } from "react";
import { type TenderInvitation, type TenderLot, TenderLotKind } from "#sdk/gen/orders/v1/tender_pb";
import { joinFacts, joinWords } from "#sdk/locale";
import { useLocale, useTranslations } from "#ui/environment";
import { Badge, Button, cn } from "#ui/foundation";
import { useTenderConditions } from "../data/use-tender-conditions";
import { formatCalendarDate, isValidDate } from "../rules/calendar-date";
import { isLotDecided, ownStandingBid, type TenderStatusView } from "../rules/invitation-status";
import { commonLotValues, lotDifferences, type TenderLotField } from "../rules/lot-fields";
import { lotRouteSummary, tenderStopRows } from "../rules/lot-route";

type TenderLotListProps = {
  invitation: TenderInvitation;
  status: TenderStatusView;
  /**
   * Called for each lot while rendering; the text and checks of a price stay with the caller.
   */
  priceField: (lot: TenderLot) => ReactNode;
};

/** The pieces of a tender, each with its price. What they have in common stands in the conditions. */
export function TenderLotList({ invitation, status, priceField }: TenderLotListProps) {
  const common = commonLotValues(invitation.lots);
  return (
    <ul className="flex flex-col divide-y divide-trovela-creme">
      {invitation.lots.map((lot) => (
        <li key={lot.id} className="flex flex-wrap items-start gap-x-4 gap-y-2 py-3 first:pt-0">
          <div className="min-w-56 flex-1">
            <LotDescription invitation={invitation} lot={lot} common={common} status={status} />
          </div>
          <div className="w-36 shrink-0">{priceField(lot)}</div>
        </li>
      ))}
    </ul>
  );
}

type LotDescriptionProps = Omit<TenderLotListProps, "priceField"> & { lot: TenderLot; common: TenderLot };

function LotDescription({ invitation, lot, common, status }: LotDescriptionProps) {
  const t = useTranslations("tenders.invitation.lots");
  const { write } = useTenderConditions();
  const differences = useLotDifferences(invitation.lots, common);
  // Held per lot, as each has its own description component: unfolding one leaves the others as
  // they are.
  const [showsStops, setShowsStops] = useState(false);
  // Ties the button to the list it controls. The folded list is hidden rather than removed, so the
  // id still points to an element.
  const stopsId = useId();
  const route = lotRouteSummary(lot);
  const stops = tenderStopRows(lot, { nextDay: t("nextDay") });
  // A stop in `Hamburg` with the window `08:00-10:00` becomes `Hamburg (08:00-10:00)`; without a
  // window the address stands alone.
  const whole = stops.map(({ address, timeWindowLabel: time }) => (time ? `${address} (${time})` : address));
  // A distance of 0 gives `false` instead of a text with 0 km, and 412.6 is written as 413.
  const summary = [
    // A short way is told in full, as its stops are not listed below.
    route.complete ? whole.join(" → ") : route.route,
    write(route.stops),
    lot.distanceKm > 0 && t("distance", { km: Math.round(lot.distanceKm) }),
    ...differences(lot),
  ];
  // Needs both a decision on the lot and a standing bid of this carrier, so a decided lot without
  // an own bid gets no badge. A won lot can pass this test too, which is why the won badge is
  // tried first below.
  const isLost = isLotDecided(lot) && ownStandingBid(invitation, lot.id) !== undefined;
  return (
    <>
      <p className="flex flex-wrap items-center gap-2 font-medium">
        {lot.position} · {lot.title}
        {status.openCounterOffers.some(({ lotId }) => lotId === lot.id) && (
          <Badge variant="warning">{t("counterOfferBadge")}</Badge>
        )}
        {status.wonLotIds.includes(lot.id) ? (
          <Badge variant="success">{t("wonBadge")}</Badge>
        ) : (
          isLost && <Badge variant="outline">{t("notConsideredBadge")}</Badge>
        )}
      </p>
      <p className="mt-0.5 text-trovela-grey text-xs">{joinFacts(summary)}</p>
      {!route.complete && (
        <>
          <Button
            type="button"
            variant="ghost"
            size="chat"
            className="-ms-2 mt-1 h-7 px-2 text-xs"
            aria-expanded={showsStops}
            aria-controls={stopsId}
            onClick={() => setShowsStops(!showsStops)}
          >
            <ChevronDown aria-hidden="true" className={cn("size-3.5", showsStops && "rotate-180")} />
            {t(showsStops ? "hideStops" : "showStops")}
          </Button>
          <ol id={stopsId} hidden={!showsStops} className="mt-1 flex flex-col gap-2 text-xs">
            {stops.map((stop, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: the stops of a lot keep their places.
              <li key={index} className="flex gap-2">
                <span className="flex size-5 shrink-0 items-center justify-center rounded-full bg-trovela-navy font-semibold text-[11px] text-white tabular-nums">
                  {index + 1}
                </span>
                <span className="leading-5">{joinFacts([stop.address, stop.timeWindowLabel, stop.activityLabel])}</span>
              </li>
            ))}
          </ol>
        </>
      )}
    </>
  );
}

/** Says in which points a lot is not like the others. */
function useLotDifferences(lots: readonly TenderLot[], common: TenderLot): (lot: TenderLot) => string[] {
  const conditions = useTenderConditions();
  const locale = useLocale();
  // Price terms are told for all lots or for none. If one of three lots differs in its toll, all
  // three lines state unit and costs, not just the odd one.
  const hasOnePrice = lots.every(
    ({ priceUnit, toll, fuel }) => priceUnit === common.priceUnit && toll === common.toll && fuel === common.fuel,
  );
  return (lot) => {
    const fields = lotDifferences(lot, common);
    // True if at least one of the named fields differs, so a phrase that covers several fields is
    // written once.
    const differs = (...names: TenderLotField[]) => names.some((name) => fields.has(name));
    const { serviceDate, schedule } = lot;
    // A different end date brings the period phrase in any case, a different start date only if
    // the lot has a valid end.
    const hasEnd = isValidDate(schedule?.endsOn);
    // Points that agree give an empty string and are filtered out at the end. Two entries do not
    // follow the field differences: a one-off lot among several states its valid service date even
    // if the others share it, and the price terms follow `hasOnePrice`. The hours phrase is handed
    // only the parts that differ, pickup window or schedule.
    return [
      lot.kind === TenderLotKind.ONE_OFF && lots.length > 1 && isValidDate(serviceDate)
        ? formatCalendarDate(serviceDate, locale)
        : "",
      differs("scheduleShape", "startsOn") ? conditions.rhythm(lot) : "",
      differs("endsOn") || (differs("startsOn") && hasEnd) ? conditions.period(lot) : "",
      differs("vehicleTypeId", "vehiclesPerOccurrence", "requiredEquipmentIds")
        ? conditions.vehicles(lot, 1, [lot])
        : "",
      differs("hoursPerOccurrence", "pickupWindow")
        ? conditions.hours({
            stops: differs("pickupWindow") ? lot.stops : [],
            ...(differs("hoursPerOccurrence") && schedule && { schedule }),
          })
        : "",
      differs("goods") ? conditions.goods(lot.goods) : "",
      differs("kmPerDay") ? conditions.kilometers(lot) : "",
      differs("requirements") ? lot.requirements.trim() : "",
      hasOnePrice ? "" : joinWords([conditions.priceUnit(lot.priceUnit), conditions.costs(lot)]),
    ].filter(Boolean);
  };
}

/*
 * Prepares the stops of a lot for display, as a one-line route, as rows of a stop list and as a
 * map pin. The route uses short place names, the rows full addresses, and both draw on the
 * address, the area or the region label of a stop. Counts of stops are returned as text keys with
 * values, not as finished sentences.
 */
import { splitDisplayAddress } from "#app/runtime";
import { type TenderLot, type TenderStop, TenderStopRole } from "#sdk/gen/orders/v1/tender_pb";
import { joinFacts } from "#sdk/locale";
import { formatMinuteOfDay } from "./calendar-date";
import type { TenderText } from "./tender-text";

/**
 * The region label is only the last resort here, for a stop with neither address nor area.
 */
const addressOf = ({ place, regionLabel }: TenderStop): string => {
  if (place.case === "address") return place.value.address;
  return place.case === "area" ? place.value.label : regionLabel;
};

/**
 * Here the region label comes first. An address is cut down to its locality, or shown whole if
 * none is found in it.
 */
const stopLabel = (stop: TenderStop): string =>
  stop.regionLabel ||
  (stop.place.case === "area"
    ? stop.place.value.label
    : (splitDisplayAddress(addressOf(stop)).locality ?? addressOf(stop)));

/** Where a lot leads, in one line. `complete` says that no stop is left out. */
export function lotRouteSummary({ stops, schedule }: TenderLot): {
  route: string;
  stops: TenderText | null;
  complete: boolean;
} {
  const labels = stops.map(stopLabel);
  // Only the ends are named: stops in Köln, Bonn and Mainz give "Köln → Mainz", and `complete` is
  // then false.
  const route = labels.length > 1 ? `${labels[0]} → ${labels.at(-1)}` : (labels[0] ?? "");
  const complete = stops.length <= 2;
  const { stopsMin: min = 0, stopsMax: max = 0 } = schedule?.occurrenceEstimate ?? {};
  // For an area the estimated range replaces the count of listed stops, even when there are no
  // more than two.
  if (max > 0 && stops.some(({ place }) => place.case === "area")) {
    return { route, stops: { key: "stops.range", values: { min, max } }, complete };
  }
  return { route, stops: complete ? null : { key: "stops.count", values: { count: stops.length } }, complete };
}

export type TenderStopRow = {
  address: string;
  type: "pickup" | "dropoff" | "stop";
  timeWindowLabel?: string;
  activityLabel?: string;
};

export function tenderStopRows({ stops }: Pick<TenderLot, "stops">, texts: { nextDay: string }): TenderStopRow[] {
  return stops.map((stop, index) => {
    const { role, dayOffset, activity } = stop;
    // The index is tested first below, so the first stop is a pickup whatever its role, even when
    // it is also the last. A delivery in the middle is a dropoff.
    const isLast = index === stops.length - 1 || role === TenderStopRole.DELIVERY;
    // The next-day text is the same for any offset above 0, however many days it spans.
    const time = joinFacts([windowText(stop), dayOffset > 0 && texts.nextDay]);
    return {
      address: addressOf(stop),
      type: index === 0 ? "pickup" : isLast ? "dropoff" : "stop",
      ...(time && { timeWindowLabel: time }),
      ...(activity && { activityLabel: activity }),
    };
  });
}

function windowText({ fromMinute, toMinute }: TenderStop): string {
  // Two zeros mean that no time was given, whereas 0 to 360 is a real window that begins at
  // midnight.
  if (fromMinute === 0 && toMinute === 0) return "";
  const from = formatMinuteOfDay(fromMinute);
  // An end that is not after the start is left out, so 480 and 480 show a single time.
  return toMinute > fromMinute ? `${from}–${formatMinuteOfDay(toMinute)}` : from;
}

export type TenderPin = { id: string; latitude: number; longitude: number; label: string; title: string };

/** Where the lots of a tender begin. */
export const tenderLotPins = (tender: { tenderId: string; lots: readonly TenderLot[] } | undefined): TenderPin[] =>
  (tender?.lots ?? []).flatMap(({ id, position, title, stops }) => {
    // Takes the first stop that has a map point, which may be a later one; a lot without such a
    // stop gets no pin.
    const point = stops.find(({ mapPoint }) => mapPoint)?.mapPoint;
    if (!point) return [];
    const { latitude, longitude } = point;
    // The tender id in front keeps equal lot ids of different tenders apart.
    return [{ id: `${tender?.tenderId}:${id}`, latitude, longitude, label: String(position), title }];
  });

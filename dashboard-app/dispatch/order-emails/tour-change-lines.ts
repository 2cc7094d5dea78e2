/*
 * Turns the items of a tour change into rows of plain text, in the order of the items. Windows are
 * formatted for a locale and time zone, while the other kinds are taken nearly as they are. An
 * empty text means that this side has no value, and the caller words that itself.
 */
import { timestampDate } from "@bufbuild/protobuf/wkt";
import { formatTimeWindowRange, type TimeWindowLabels } from "#app/runtime";
import type { TimeWindow } from "#sdk/gen/common/v1/types_pb";
import { type IntakeTourChange, IntakeTourChangeItemKind as Kind } from "#sdk/gen/orders/v1/order_pb";

export type TourChangeLine = {
  key: string;
  kind: "window" | "shipments" | "address" | "stops";
  stopNumber?: number;
  before: string;
  after: string;
};

type LineOptions = { locale: string; timeZone: string; labels: TimeWindowLabels };

/** What a new version of a tour changes, each thing as before and after. */
export function tourChangeLines(
  { items }: IntakeTourChange,
  { locale, timeZone, labels }: LineOptions,
): TourChangeLine[] {
  // One end is enough for a text, and a missing end is left out of the object altogether.
  const windowText = (window: TimeWindow | undefined) => {
    const start = window?.start && timestampDate(window.start);
    const end = window?.end && timestampDate(window.end);
    return start || end
      ? formatTimeWindowRange({ ...(start && { start }), ...(end && { end }) }, locale, timeZone, { labels })
      : "";
  };
  return items.flatMap((item, position): TourChangeLine[] => {
    // The position keeps keys apart when two items share a kind and a waypoint.
    const key = [position, item.kind, item.waypointIndex].join(":");
    const stop = { key, stopNumber: item.waypointIndex + 1 };
    switch (item.kind) {
      case Kind.TIME_WINDOW:
        return [
          { ...stop, kind: "window", before: windowText(item.beforeWindow), after: windowText(item.afterWindow) },
        ];
      case Kind.SHIPMENTS: {
        const [before, after] = [item.beforeShipments.join(", "), item.afterShipments.join(", ")];
        return [{ ...stop, kind: "shipments", before, after }];
      }
      case Kind.ADDRESS:
        return [{ ...stop, kind: "address", before: item.beforeAddress, after: item.afterAddress }];
      // Has no stopNumber, which makes the card label the row as the route.
      case Kind.STOPS:
        return [{ key, kind: "stops", before: String(item.beforeStopCount), after: String(item.afterStopCount) }];
      // An unknown kind adds no row instead of failing.
      default:
        return [];
    }
  });
}

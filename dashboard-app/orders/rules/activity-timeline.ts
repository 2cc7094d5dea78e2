/*
 * Builds the activity history of an order from its dispatch events. Each event gets a sortable
 * time, the list is sorted, and each entry then takes its headline and tone from
 * activityEventPresentation and its details from actorOf, amountsOf and placeOf. These helpers may
 * return empty or undefined values freely, because withoutGaps removes them from meta at the end.
 * Anything that must survive as zero or null therefore has to sit inside a nested object or be
 * turned into text first.
 */
import type { Timestamp } from "@bufbuild/protobuf/wkt";
import { formatDistance } from "#app/runtime";
import type { Money } from "#sdk/gen/common/v1/types_pb";
import { DispatchEventType, type OrderActivityEvent } from "#sdk/gen/dispatch/v1/dispatch_pb";
import type { ProofOfDeliveryArtifactKind } from "#sdk/gen/orders/v1/order_pb";
import {
  type ActivityEventText,
  type ActivityTone,
  activityEventPresentation,
  arrivalExceptionKey,
  internalOrderExceptionKey,
  stopFailureReasonKey,
} from "./activity-events";
import { exactCents } from "./price-breakdown";

export type ActivityDriver = { id: string; name: string; profilePhotoUrl?: string };

/** What an entry tells besides its headline; only what applies. */
export type ActivityMeta = {
  /**
   * The actor's label, else the assigned driver's name, else the carrier's.
   */
  actorName?: string;
  actorPhotoUrl?: string;
  /**
   * Counted from one, while the waypoint's index counts from zero.
   */
  stopNumber?: number;
  recipientName?: string;
  /**
   * Null stands for a price that is missing or zero.
   */
  priceChange?: { previousCents: number | null; newCents: number | null; currency: string };
  amountCents?: number;
  amountCurrency?: string;
  /**
   * The reason given when a carrier declines; other kinds of event leave it out.
   */
  note?: string;
  exceptionTitleKey?: ReturnType<typeof internalOrderExceptionKey>;
  geo?: { status: "atStop" | "away"; distanceLabel: string };
  arrivalExceptionKey?: ReturnType<typeof arrivalExceptionKey>;
  mapUrl?: string;
  tourLabel?: string;
  /**
   * A sequence of 0 is dropped like a missing one.
   */
  tourStopSequence?: number;
  stopFailureReasonKey?: ReturnType<typeof stopFailureReasonKey>;
  orderId?: string;
};

export type OrderActivityTimelineEntry = ActivityEventText & {
  /**
   * Unique within one timeline through the position at its end, so it changes when an earlier
   * event joins the list.
   */
  key: string;
  tone: ActivityTone;
  occurredAtIso?: string;
  isLatest: boolean;
  /**
   * Set for submitted proofs that name a waypoint. It stands outside meta, so waypoint index 0 is
   * kept.
   */
  proof?: { waypointIndex: number; artifactKinds: readonly ProofOfDeliveryArtifactKind[] };
  meta: ActivityMeta;
};

/** The history of an order, oldest first. */
export function buildOrderActivityTimeline(
  events: readonly OrderActivityEvent[],
  toIso: (timestamp: Timestamp | undefined) => string | null | undefined,
  assignedDriver?: ActivityDriver,
): OrderActivityTimelineEntry[] {
  // The first map makes a new array, so sorting in place leaves the caller's events as they were.
  // The sort is stable: events of the same time keep the order in which they came.
  return events
    .map((event) => {
      // Without a readable time Date.parse gives NaN, which would upset the sort; it becomes 0, so
      // such events come before those dated after 1970.
      const occurredAtIso = toIso(event.occurredAt) ?? undefined;
      return { event, occurredAtIso, time: Date.parse(occurredAtIso ?? "") || 0 };
    })
    .sort((one, other) => one.time - other.time)
    .map(({ event, occurredAtIso }, position) => ({
      key: `${event.kind}-${occurredAtIso ?? position}-${position}`,
      ...activityEventPresentation(event),
      occurredAtIso,
      isLatest: position === events.length - 1,
      proof:
        event.kind === DispatchEventType.POD_SUBMITTED && event.waypoint
          ? { waypointIndex: event.waypoint.index, artifactKinds: event.artifactKinds }
          : undefined,
      meta: withoutGaps({
        ...actorOf(event, assignedDriver),
        ...amountsOf(event),
        ...placeOf(event),
        recipientName: event.recipientName.trim(),
        note: event.kind === DispatchEventType.CARRIER_DECLINED ? event.reason.trim() : undefined,
        exceptionTitleKey:
          event.kind === DispatchEventType.EXCEPTION_RAISED
            ? internalOrderExceptionKey(event.exceptionCode)
            : undefined,
        arrivalExceptionKey: arrivalExceptionKey(event.arrivalException),
        tourLabel: event.tourLabel.trim(),
        tourStopSequence: event.tourStopSequence,
        stopFailureReasonKey: stopFailureReasonKey(event.stopFailureReason),
        orderId: event.orderId.trim(),
      }),
    }));
}

/** Empty texts, zeros and missing values say nothing. */
const withoutGaps = (meta: ActivityMeta): ActivityMeta =>
  Object.fromEntries(Object.entries(meta).filter(([, value]) => value));

/**
 * Finds a name in the order label, driver, carrier; the driver counts here when the event's detail
 * is his id.
 */
function actorOf({ actor, detail, carrierName }: OrderActivityEvent, driver?: ActivityDriver): ActivityMeta {
  // An empty driver id must not match, or every event with an empty detail would seem to concern
  // him.
  const concernsDriver = driver !== undefined && driver.id !== "" && detail === driver.id;
  const name = actor?.label.trim() || (concernsDriver ? driver.name.trim() : "");
  // A carrier's name never comes with a photo.
  if (!name) return { actorName: carrierName.trim() };
  const isDriver = concernsDriver || (driver !== undefined && actor?.id === driver.id);
  return { actorName: name, actorPhotoUrl: isDriver ? driver?.profilePhotoUrl?.trim() : undefined };
}

/**
 * `||` turns zero into null as well, so a zero amount reads as no amount.
 */
const centsOf = (money: Money | undefined) => exactCents(money?.amountCents) || null;

function amountsOf({ kind, amount, previousAmount }: OrderActivityEvent): ActivityMeta {
  // The currency of the new amount comes first, then that of the previous one, then the euro.
  const currency = amount?.currency || previousAmount?.currency || "EUR";
  // Nulls inside priceChange outlast withoutGaps, which looks at the top level only. A first price
  // of 1250 cents thus keeps previousCents null beside newCents 1250.
  if (kind === DispatchEventType.SELL_PRICE_CHANGED || kind === DispatchEventType.BUY_PRICE_CHANGED) {
    return { priceChange: { previousCents: centsOf(previousAmount), newCents: centsOf(amount), currency } };
  }
  const amountCents = centsOf(amount);
  // The currency goes along only with an amount, since alone it would survive withoutGaps and say
  // nothing.
  return amountCents ? { amountCents, amountCurrency: currency } : {};
}

/**
 * Compared with the distance less the accuracy, so doubt counts in favor of being there: 210
 * meters with an accuracy of 20 leaves 190 and means at the stop.
 */
const AT_STOP_METERS = 200;
/** Beyond that, a position says nothing about a stop. */
const USEFUL_ACCURACY_METERS = 1000;

function placeOf(event: OrderActivityEvent): ActivityMeta {
  // A position without an accuracy is taken as exact.
  const { kind, waypoint, distanceToStopM: distance, locationAccuracyM: accuracy = 0 } = event;
  const { locationLat: latitude, locationLng: longitude } = event;
  const isStop = kind === DispatchEventType.ARRIVED_STOP || kind === DispatchEventType.COMPLETED_STOP;
  // Compares with undefined because a distance of 0 is a valid result.
  const isKnown = distance !== undefined && accuracy <= USEFUL_ACCURACY_METERS;
  // Latitude or longitude 0 is a real place, so a plain truth test would lose it.
  const hasPosition = latitude !== undefined && longitude !== undefined;
  return {
    stopNumber: isStop && waypoint ? waypoint.index + 1 : undefined,
    geo: isKnown
      ? {
          status: distance - accuracy <= AT_STOP_METERS ? "atStop" : "away",
          distanceLabel: formatDistance(distance / 1000),
        }
      : undefined,
    mapUrl: hasPosition ? `https://www.google.com/maps/search/?api=1&query=${latitude},${longitude}` : undefined,
  };
}

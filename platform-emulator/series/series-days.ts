/*
 * Makes the orders and tours of a series for the days within its horizon, and takes them back when
 * the series changes. What was made of a day is kept as a record in the store's values, under the
 * id of the series and the key of the day. The record stops a day from being made twice, and it
 * holds what is needed to tell later whether people have touched the result. Taking a day back
 * deletes its record, which lets the next call of makeComingDays make it anew. The list of days
 * joins the calendar with these records.
 */
import { randomUUID } from "node:crypto";
import { clone, create, type JsonValue } from "@bufbuild/protobuf";
import { type Timestamp, timestampDate, timestampFromDate } from "@bufbuild/protobuf/wkt";
import { TZDate } from "@date-fns/tz";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { CreateInternalOrderRequestSchema, type Order } from "#sdk/gen/orders/v1/order_pb";
import {
  type Series,
  type SeriesDay,
  SeriesDayIssue,
  SeriesDaySchema,
  SeriesDayState,
  type SeriesOrderTemplate,
  type SeriesTourTemplate,
} from "#sdk/gen/orders/v1/series_pb";
import { type Tour, TourSchema, TourStatus } from "#sdk/gen/orders/v1/tour_pb";
import { type Caller, describeCaller } from "../auth/caller";
import type { Backend } from "../backend";
import { createInternalOrder } from "../orders/internal-order";
import { changeOrder, removeOrder } from "../orders/order-changes";
import { ownersOf } from "../orders/orderers";
import { removeTour, saveTour } from "../tours/tour-progress";
import { addDays, dayInGermany, dayKey, daysBetween, toCalendarDate } from "./days";
import { plannedDays } from "./series-calendar";

/** What a series has made of one of its days: how its order looked then, and with which etag. */
type MadeDay = { orderId?: string; tourId?: string; issue?: SeriesDayIssue; made?: string; etag?: string };

/**
 * With an empty day this gives the prefix that the records of one series share, and takeBackDays
 * and seriesDays use it that way.
 */
const dayRecordKey = (series: Series, key: string) => `series-day/${series.id}/${key}`;
const madeDay = ({ store }: Backend, series: Series, key: string) =>
  store.values.get(dayRecordKey(series, key)) as MadeDay | undefined;

const ZONE = "Europe/Berlin";
/** The same time of the clock, so many days later. */
function moveByDays(instant: Date, days: number): Date {
  // Days are added on the Berlin clock, not as 24 hours each. From 2027-03-23T07:00Z, which is
  // 08:00 there, seven days lead to 2027-03-30T06:00Z, again 08:00, since summer time has begun in
  // between.
  const moved = new TZDate(instant, ZONE);
  moved.setDate(moved.getDate() + days);
  return new Date(moved.getTime());
}

const moveTimestamp = (time: Timestamp | undefined, days: number) =>
  time && timestampFromDate(moveByDays(timestampDate(time), days));

/** Tells whether people have changed an order; what its driver does is no change. */
const fingerprintOf = (order: Order) => {
  const { scheduledTime, notes, assignment, carrierEngagement, fareTotal, pickup, dropoff, stops } = order;
  // The status is left out, so an acceptance alone does not alter the text. Of the stops only
  // their number counts. Missing values join as empty text, which keeps two fingerprints
  // comparable.
  return [
    scheduledTime,
    notes,
    assignment?.assignedAt?.seconds,
    carrierEngagement?.carrierOrganizationId,
    fareTotal?.amountCents,
    pickup?.address,
    dropoff?.address,
    stops.length,
  ].join("|");
};

/** Lets every series go on by a day. Nobody is signed in for that, so it is done in the name of the fleet's owner. */
export function continueAllSeries(backend: Backend): void {
  const { store, accounts } = backend;
  for (const series of store.series.list()) {
    const [ownerId] = ownersOf(backend, series.organizationId);
    const owner = describeCaller(accounts, ownerId, series.organizationId);
    // Without a describable owner there is no caller to make orders for, so the series is passed
    // over and the others go on.
    if (owner) makeComingDays(backend, owner, series);
  }
}

/** Makes the orders or tours of the coming days that are not there yet; today is the first of them. */
export function makeComingDays(backend: Backend, caller: Caller, series: Series): void {
  const today = dayInGermany(backend.clock.now());
  // Today counts as a day of the horizon, hence the minus one: nine days from 22 March end on 30
  // March.
  for (const { key, kind } of plannedDays(series, today, addDays(today, series.horizonDays - 1))) {
    // A record counts even if it holds nothing but an issue. A day that failed is therefore not
    // tried again until takeBackDays has removed its record.
    if (kind !== "planned" || madeDay(backend, series, key)) continue;
    backend.store.values.set(dayRecordKey(series, key), makeDay(backend, caller, series, key) as JsonValue);
  }
}

function makeDay(backend: Backend, caller: Caller, series: Series, key: string): MadeDay {
  const { kind } = series.template ?? {};
  if (kind?.case === "tour") return makeTour(backend, series, kind.value, key);
  // The empty record still marks the day as dealt with.
  if (kind?.case !== "order") return {};
  // A failure is turned into an issue on this one day, so that the remaining days of the series
  // are still made.
  try {
    return makeOrder(backend, caller, series, kind.value, key);
  } catch {
    // A blocked driver, for example: the day asks for somebody to look at it.
    return { issue: SeriesDayIssue.ORDER_NOT_CREATED };
  }
}

function makeOrder(
  backend: Backend,
  caller: Caller,
  series: Series,
  { order: template, anchorDate }: SeriesOrderTemplate,
  key: string,
): MadeDay {
  if (!template) return {};
  // The times in the template belong to the anchor day. Each of them is moved by the same
  // distance: an anchor of 23 March and a key of 30 March give 7.
  const days = daysBetween(dayKey(anchorDate), key);
  // The template serves for every day. Without the copy, the shifted times would end up in the
  // series and the next day would be moved from there.
  const request = clone(CreateInternalOrderRequestSchema, template);
  request.scheduledTime = moveByDays(new Date(template.scheduledTime), days).toISOString();
  for (const { timeWindow } of request.waypointTimeWindows) {
    if (!timeWindow) continue;
    timeWindow.start = moveTimestamp(timeWindow.start, days);
    timeWindow.end = moveTimestamp(timeWindow.end, days);
  }
  const { order } = createInternalOrder(backend, caller, request);
  // The order is tied to its series in a second step. Fingerprint and etag are taken from the
  // result of that step, so filing the order does not look like somebody's later work.
  const filed = changeOrder(backend, order, "", (draft) => {
    draft.seriesId = series.id;
    draft.seriesLabel = series.label;
    return undefined;
  });
  return { orderId: filed.id, made: fingerprintOf(filed), etag: filed.etag };
}

function makeTour(backend: Backend, series: Series, template: SeriesTourTemplate, key: string): MadeDay {
  const { shiftStartMinute: start, shiftEndMinute: end } = template;
  const { year, month, day } = toCalendarDate(key);
  // Minutes count from midnight on the Berlin clock, and values beyond a day roll over into the
  // next. Months start at zero here, hence the minus one.
  const at = (minutes: number) =>
    timestampFromDate(new Date(new TZDate(year, month - 1, day, 0, minutes, ZONE).getTime()));
  // A tour is planned once both driver and vehicle are known. Otherwise it starts as a draft, and
  // the record names what is missing.
  const isPlanned = template.memberId !== "" && template.fleetVehicleId !== "";
  const tour = create(TourSchema, {
    id: randomUUID(),
    organizationId: series.organizationId,
    status: isPlanned ? TourStatus.PLANNED : TourStatus.DRAFT,
    label: series.label,
    planningDate: toCalendarDate(key),
    timeZone: series.timeZone,
    shiftWindow: { start: at(start), end: at(end > start ? end : end + 1440) },
    assignedMemberId: template.memberId,
    assignedDriverUserId: template.driverUserId,
    assignedFleetVehicleId: template.fleetVehicleId,
    revision: 1n,
    seriesId: series.id,
    seriesDate: toCalendarDate(key),
    createdAt: timestampFromDate(backend.clock.now()),
  });
  saveTour(backend, tour);
  const { DRIVER_MISSING, VEHICLE_MISSING } = SeriesDayIssue;
  // One issue fits in a record, so a missing driver hides a missing vehicle.
  const issue = !template.memberId ? DRIVER_MISSING : !template.fleetVehicleId ? VEHICLE_MISSING : undefined;
  return { tourId: tour.id, ...(issue && { issue }) };
}

/**
 * Revision 1 is what makeTour writes, so any higher one means that the tour was saved again.
 */
const isUntouchedTour = (tour: Tour) => tour.stops.length === 0 && tour.revision === 1n;

/**
 * Judges a day for the list by its content: an order may have been accepted and still count as
 * untouched. If neither order nor tour exists, as after a failed attempt, there is nothing to
 * protect and the answer is yes.
 */
function isUntouched({ store }: Backend, { orderId, tourId, made }: MadeDay): boolean {
  const order = store.orders.get(orderId ?? "");
  const tour = store.tours.get(tourId ?? "");
  if (tour) return isUntouchedTour(tour);
  if (!order) return true;
  const isWaiting = order.status === OrderStatus.PENDING || order.status === OrderStatus.ACCEPTED;
  return isWaiting && !order.tourId && fingerprintOf(order) === made;
}

/** Whether anybody has done something with an order since it was made, or with one of its consignment notes. */
const isWorkedOn = ({ store }: Backend, { id, etag }: Order, made: MadeDay): boolean =>
  etag !== made.etag || store.consignments.list(id).some(({ version }) => version > 1n);

/**
 * Takes back what is still as it was made, from a day on or on one day. What people have worked on, accepted or
 * confirmed stays.
 */
export function takeBackDays(backend: Backend, series: Series, from: string, to = "9999"): void {
  const { store } = backend;
  // Walks over the records and not over the calendar, so that days which the rule has since
  // dropped are reached too.
  const prefix = dayRecordKey(series, "");
  for (const [name, value] of store.values) {
    const key = name.startsWith(prefix) ? name.slice(prefix.length) : "";
    // Days are compared as text. The default end of "9999" sorts after the days of this century,
    // which leaves the range open.
    if (!key || key < from || key > to) continue;
    const made = value as MadeDay;
    const order = store.orders.get(made.orderId ?? "");
    const tour = store.tours.get(made.tourId ?? "");
    // Orders are held to a stricter test than in the list: any new etag keeps them, even where the
    // fingerprint is the same. A day without an order falls back to isUntouched.
    if (order ? isWorkedOn(backend, order, made) : !isUntouched(backend, made)) continue;
    if (order) removeOrder(backend, order);
    if (tour) removeTour(backend, tour);
    // A day that stays keeps its record as well, and that is why makeComingDays does not put a
    // second order beside the kept one.
    store.values.delete(name);
  }
}

/** What became of each day of a range, those among them that the rule no longer knows. */
export function seriesDays(backend: Backend, series: Series, from: string, to: string): SeriesDay[] {
  const planned = plannedDays(series, from, to);
  const prefix = dayRecordKey(series, "");
  const madeKeys = [...backend.store.values.keys()].flatMap((name) =>
    name.startsWith(prefix) ? name.slice(prefix.length) : [],
  );
  const isPlanned = new Set(planned.map(({ key }) => key));
  // Days that have a record but are no longer in the calendar, for example after a change of
  // weekdays or beyond the start of a pause.
  const kept = madeKeys.filter((key) => key >= from && key <= to && !isPlanned.has(key));
  const { PLANNED, CHANGED, HOLIDAY, SKIPPED, KEPT } = SeriesDayState;
  const stateOf = (kind: "planned" | "holiday" | "skipped", made: MadeDay | undefined) => {
    // A day whose order could not be made counts as planned here; its issue is reported beside the
    // state.
    if (kind === "planned") return made && !isUntouched(backend, made) ? CHANGED : PLANNED;
    // Something was made for a day on which nothing should be driven now, and it is still
    // recorded.
    if (made) return KEPT;
    return kind === "holiday" ? HOLIDAY : SKIPPED;
  };
  return [
    ...planned.map(({ key, kind, extra, holidayName }) => {
      const made = madeDay(backend, series, key);
      return { key, extra, holidayName, state: stateOf(kind, made), made };
    }),
    ...kept.map((key) => {
      return { key, extra: false, holidayName: "", state: KEPT, made: madeDay(backend, series, key) };
    }),
  ]
    .sort((a, b) => (a.key < b.key ? -1 : 1))
    .map(({ key, extra, holidayName, state, made }) =>
      create(SeriesDaySchema, {
        ...{ state, extra, holidayName },
        date: toCalendarDate(key),
        issue: made?.issue,
        orderId: made?.orderId,
        tourId: made?.tourId,
      }),
    );
}

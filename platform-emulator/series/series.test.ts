/*
 * Runs the series service against a started platform, through the same clients that an app would
 * use. The platform, its store and its clock are shared by the tests and set up once. The tests
 * build on each other: the clock moves on in the second one, and the third looks for an order that
 * an earlier one has left behind. Where a call does not show its effect, the store is read
 * directly.
 */
import { createClient, type Transport } from "@connectrpc/connect";
import { afterAll, beforeAll, expect, it } from "vitest";
import { buildDispatchQueueTopic } from "#sdk/gateway";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import type { Notification } from "#sdk/gen/communications/v1/notifications_pb";
import { ConsignmentService } from "#sdk/gen/documents/v1/consignments_pb";
import { CarrierOfferAnswer, type Order, OrderService } from "#sdk/gen/orders/v1/order_pb";
import { RecurrenceFrequency } from "#sdk/gen/orders/v1/recurrence_pb";
import { SeriesDayState, SeriesOccurrenceAction, SeriesService } from "#sdk/gen/orders/v1/series_pb";
import { type Platform, startPlatform, transportFor } from "../index";
import { dayKey } from "./days";
import { holidayOn } from "./holidays";

let platform: Platform;
let transport: Transport;
beforeAll(async () => {
  platform = await startPlatform();
  // A Monday in the week before Easter, so that the days ahead contain two holidays and the change
  // to summer time.
  platform.clock.set(new Date("2027-03-22T07:00:00Z"));
  transport = await transportFor(platform, "tobias.arndt@trovela.example");
}, 30_000);
afterAll(() => platform.stop());

// Good Friday holds throughout the country, while Corpus Christi depends on the region: it is
// known in DE-NW, but neither in DE-BE nor without a region.
it.each([
  ["2027-03-26", "DE", "Karfreitag"],
  ["2026-06-04", "DE-NW", "Fronleichnam"],
  ["2026-06-04", "DE-BE", undefined],
  ["2026-06-04", "", undefined],
])("knows %s in %s as %s", (day, region, name) => {
  expect(holidayOn(day, region)).toBe(name);
});

it("makes the orders of the coming days, and keeps what people have changed", async () => {
  const client = createClient(SeriesService, transport);
  const orders = createClient(OrderService, transport);
  const place = (address: string, latitude: number) => ({ address, latitude, longitude: 6.9 });
  // Nine days from 22 March reach 30 March. The rule leaves out the weekend, and the first day is
  // the 23rd.
  const { result: series } = await client.createSeries({
    requestId: "s1",
    label: "Frühtour",
    timeZone: "Europe/Berlin",
    horizonDays: 9,
    rule: {
      frequency: RecurrenceFrequency.WEEKLY,
      weekdays: [1, 2, 3, 4, 5],
      startsOn: { year: 2027, month: 3, day: 23 },
      holidayRegion: "DE-NW",
    },
    template: {
      kind: {
        case: "order",
        value: {
          anchorDate: { year: 2027, month: 3, day: 23 },
          order: {
            pickup: place("Lindenallee 1, Köln", 50.9),
            dropoff: place("Lindenallee 2, Bonn", 50.7),
            vehicleTypeId: "long-van",
            scheduledTime: "2027-03-23T07:00:00Z",
            pricing: { case: "noPrice", value: true },
          },
        },
      },
    },
  });
  const id = series?.id;
  // The range ends a day after the horizon, so the list also shows a day for which no order has
  // been made yet.
  const range = { id, fromDate: { year: 2027, month: 3, day: 22 }, toDate: { year: 2027, month: 3, day: 31 } };
  const days = async () => (await client.listSeriesDays(range)).days;
  // Characters from the ninth on are the day of the month, which makes "23" out of "2027-03-23".
  const statesOf = async () =>
    Object.fromEntries((await days()).map(({ date, state }) => [dayKey(date).slice(8), SeriesDayState[state]]));
  // The 27th and 28th are missing because the rule does not name them, whereas the holidays are
  // listed. The 31st is planned without an order.
  expect(await statesOf()).toEqual({
    "23": "PLANNED",
    "24": "PLANNED",
    "25": "PLANNED",
    "26": "HOLIDAY",
    "29": "HOLIDAY",
    "30": "PLANNED",
    "31": "PLANNED",
  });
  // The gaps pass over the 25th, 26th and 29th, so the sixth entry is the 30th.
  const [first, second, , , , afterEaster] = await days();
  const moved = platform.store.orders.get(afterEaster?.orderId ?? "");
  // The clocks have changed in between; the customer's clock counts.
  expect(moved).toMatchObject({ scheduledTime: "2027-03-30T06:00:00.000Z", seriesId: id, seriesLabel: "Frühtour" });

  // Notes are part of the fingerprint, and the edit makes the order differ from what was recorded.
  // The second order stays as made and serves as the counterpart.
  await orders.updateOrderDetails({ id: first?.orderId, updateMask: { paths: ["notes"] }, notes: "Hintereingang" });
  const { SKIP } = SeriesOccurrenceAction;
  for (const [index, day] of [first, second].entries()) {
    // Each change raises the etag, so the second skip would be refused with the one from before
    // the first.
    const { series: current } = await client.getSeries({ id });
    await client.setSeriesDate({ id, etag: current?.etag, requestId: `skip-${index}`, date: day?.date, action: SKIP });
  }
  // Both days were skipped, but the first has an order that somebody worked on. It stays and is
  // shown as kept, while the untouched one is gone from the store.
  expect(await statesOf()).toMatchObject({ "23": "KEPT", "24": "SKIPPED", "25": "PLANNED" });
  expect(platform.store.orders.get(second?.orderId ?? "")).toBeUndefined();
});

it("leaves what people have accepted or written a note for when the price of a series changes, and tells the fleet what is gone", async () => {
  const client = createClient(SeriesService, transport);
  const email = "anton.weber@trovela.example";
  const anton = await transportFor(platform, email);
  const user = platform.accounts.user.find((row) => row.email === email);
  const memberId = platform.accounts.member.find(({ userId }) => userId === user?.id)?.id;
  const place = (address: string, latitude: number) => ({ address, latitude, longitude: 6.9 });
  const anchorDate = { year: 2027, month: 3, day: 23 };
  // Tuesdays and Wednesdays within ten days from 22 March are the 23rd, 24th, 30th and 31st, which
  // gives the four orders below.
  const rule = { frequency: RecurrenceFrequency.WEEKLY, weekdays: [2, 3], startsOn: anchorDate };
  // The price is the one thing that differs between the two templates, so it tells old orders from
  // new ones.
  const templateFor = (cents: bigint) => ({
    kind: {
      case: "order" as const,
      value: {
        anchorDate,
        order: {
          pickup: place("Lindenallee 1, Köln", 50.9),
          dropoff: place("Lindenallee 2, Bonn", 50.7),
          vehicleTypeId: "long-van",
          scheduledTime: "2027-03-23T07:00:00Z",
          assignment: { memberId: String(memberId) },
          pricing: { case: "agreedPriceCents" as const, value: cents },
        },
      },
    },
  });
  const series = { label: "Abendtour", rule, horizonDays: 10, template: templateFor(8_000n) };
  const { result: held } = await client.createSeries({ ...series, requestId: "s2", timeZone: "Europe/Berlin" });
  // Reads the store anew with each call, since orders are removed and made in between.
  const made = () => platform.store.orders.list("org-rheinland").filter(({ seriesId }) => seriesId === held?.id);
  // Each order meets a different fate: one is confirmed by its driver, one accepted by a carrier,
  // one gets a consignment note, and the open one is left alone.
  const [confirmed, open, accepted, noted] = made();
  await createClient(OrderService, anton).driverAcknowledgeOrder({ id: confirmed?.id });
  const carrierOffer = { carrierOrganizationId: "org-lahn" };
  await createClient(OrderService, transport).assignInternalOrder({ id: accepted?.id, carrierOffer });
  const lahn = createClient(OrderService, await transportFor(platform, "holger.lahn@trovela.example"));
  await lahn.answerCarrierOffer({ id: accepted?.id, answer: CarrierOfferAnswer.ACCEPT });
  const notes = createClient(ConsignmentService, transport);
  const { consignment } = await notes.prepareConsignment({ orderId: noted?.id, requestId: "n" });
  const { id: consignmentId, mode, currentRevision } = consignment ?? {};
  // Preparing a note is not enough: isWorkedOn looks for a version above the first, which this
  // save with the same contents is there to bring about.
  await notes.saveConsignment({ consignmentId, orderId: noted?.id, mode, contents: currentRevision?.contents });

  const heard: unknown[] = [];
  // Listening starts just before the update, so events from making the series do not get into the
  // list.
  const stop = platform.events.subscribe(({ topic, payload }) => heard.push([topic, payload]));
  await client.updateSeries({ ...series, id: held?.id, etag: held?.etag, template: templateFor(9_000n) });
  stop();
  // Three orders keep the old price. The open one was taken back and its day made again at the new
  // price, and it comes last because it is the newest.
  expect(made().map(({ fareTotal }) => fareTotal?.amountCents)).toEqual([8_000n, 8_000n, 8_000n, 9_000n]);
  expect(made()).toMatchObject([{ id: confirmed?.id }, { id: accepted?.id }, { id: noted?.id }, {}]);
  // The removed order is announced under its old id, so that a dispatch view can drop it.
  expect(heard).toContainEqual([buildDispatchQueueTopic("org-rheinland"), { orderId: open?.id }]);

  // Two weeks later, nobody has opened the series.
  platform.clock.advance(14 * 86_400_000);
  // The request gives the platform occasion to catch up. Fourteen days on it is 5 April, and ten
  // days from there end on Wednesday, 14 April, where the newest order is expected.
  await fetch(platform.origin);
  expect(made().at(-1)).toMatchObject({ scheduledTime: "2027-04-14T06:00:00.000Z", status: OrderStatus.ACCEPTED });
});

it("reminds the driver of a series once before each pickup", async () => {
  // Takes an order with a driver that still lies ahead. The first series has no assignment, so its
  // orders do not qualify.
  const isNext = ({ seriesId, assignment, scheduledTime }: Order) =>
    seriesId !== "" && assignment !== undefined && new Date(scheduledTime) > platform.clock.now();
  const order = platform.store.orders.list().find(isNext);
  const isReminder = ({ kind, data }: Notification) => kind === "order.pickup_reminder" && data.orderId === order?.id;
  // Puts the clock so many minutes before the pickup, sends a request so that the platform can
  // act, and counts the reminders for this order.
  const toldBefore = async (minutes: number) => {
    platform.clock.set(new Date(Date.parse(order?.scheduledTime ?? "") - minutes * 60_000));
    await fetch(platform.origin);
    return platform.store.notifications.list(order?.assignment?.driverUserId).filter(isReminder).length;
  };
  // The entries are awaited one after the other. At 65 minutes the hour has not begun, at 55 the
  // reminder goes out, and at 30 the stored mark prevents a second one.
  expect([await toldBefore(65), await toldBefore(55), await toldBefore(30)]).toEqual([0, 1, 1]);
});

/*
 * Checks what a live order view relies on between updates: telling a moved driver from a changed
 * order, a steady arrival time, the countdown for favourites and the grouping of arrival notices.
 * Times are fixed numbers passed in, so no test depends on the real clock.
 */
import { create } from "@bufbuild/protobuf";
import { timestampFromMs } from "@bufbuild/protobuf/wkt";
import { expect, it } from "vitest";
import { OrderStatus, PaymentStatus } from "#sdk/gen/common/v1/types_pb";
import {
  ArrivalNoticeKind,
  ArrivalNoticeSchema,
  ArrivalNoticeStatus,
  ShipmentNotificationChannel,
} from "#sdk/gen/communications/v1/shipment_notifications_pb";
import { DirectedRequestPhase, DirectedRequestSchema, OrderTrackingStage } from "#sdk/gen/orders/v1/order_pb";
import { arrivalNoticeGroups } from "./arrival-notice-groups";
import { directedDispatchHold } from "./directed-dispatch-hold";
import { hasOrderChanged, isTrackingOnlyChange, nextDisplayedEta } from "./tracking-change";

/**
 * The base for the comparisons below; each variant spreads it and changes only what its case is
 * about.
 */
const snapshot = {
  status: OrderStatus.IN_TRANSIT,
  trackingStage: OrderTrackingStage.EN_ROUTE,
  payment: { status: PaymentStatus.PENDING },
  driverLocation: { latitude: 50.9, longitude: 6.9 },
  etaMinutes: 12,
  distanceMeters: 900,
  routePolyline: null,
};
const moved = { ...snapshot, driverLocation: { latitude: 50.91, longitude: 6.9 } };

// Columns are a name for the case, the previous and next snapshots, and whether only tracking
// differs. The payment row also moves the driver, which shows that one other change is enough for
// false.
it.each([
  ["nothing", snapshot, snapshot, false],
  ["a driver on his way", snapshot, moved, true],
  ["a position that is no longer shown", snapshot, { ...snapshot, driverLocation: undefined }, true],
  ["a payment", snapshot, { ...moved, payment: { status: PaymentStatus.SUCCEEDED } }, false],
  ["the end of the stream", snapshot, undefined, false],
])("only the driver has moved, with %s: %s", (_name, previous, next, expected) => {
  expect(isTrackingOnlyChange(previous, next)).toBe(expected);
});

it("knows a new route from a driver on his way", () => {
  const rerouted = { ...moved, routePolyline: "to Munich", revision: "8" };
  expect(hasOrderChanged({ ...snapshot, revision: "7" }, rerouted)).toBe(true);
  // Equal revisions outweigh the differences in position and route that the two objects still
  // have.
  expect(hasOrderChanged({ ...snapshot, revision: "8" }, rerouted)).toBe(false);
});

it("keeps the arrival time steady for one stop", () => {
  const shown = { minutes: 12, targetKey: "w1" };
  // `toBe` asks for the very same object, so a small change from 12 to 10.4 must not create a new
  // one.
  expect(nextDisplayedEta(shown, 10.4, "w1")).toBe(shown);
  // A larger step is taken over and rounded up, 9.2 to 10.
  expect(nextDisplayedEta(shown, 9.2, "w1").minutes).toBe(10);
  // Another stop takes its own time at once, although 13 is only one minute away from 12.
  expect(nextDisplayedEta(shown, 12.5, "w2")).toEqual({ minutes: 13, targetKey: "w2" });
  expect(nextDisplayedEta(shown, null, "w1").minutes).toBeNull();
});

it("lets favourites go first until their time is up", () => {
  const request = create(DirectedRequestSchema, {
    requested: true,
    phase: DirectedRequestPhase.HOLDING,
    holdExpiresAt: timestampFromMs(10_000),
    singleFavorite: true,
    preferredTransportOrganizationIds: ["org-lahn"],
  });
  // 10000 - 8100 leaves 1900 ms, rounded up to 2 seconds.
  expect(directedDispatchHold(request, 8_100)).toEqual({ remainingSeconds: 2, singleFavoriteId: "org-lahn" });
  // At the exact moment of expiry nothing is left, so the hold is already over.
  expect(directedDispatchHold(request, 10_000)).toBeUndefined();
  // The phase decides here: at time 0 there would still be 10 seconds.
  expect(directedDispatchHold({ ...request, phase: DirectedRequestPhase.RELEASED }, 0)).toBeUndefined();
});

it("tells together what one stop has heard, and the newest last", () => {
  const { SENT, FAILED, SKIPPED } = ArrivalNoticeStatus;
  const { SMS, EMAIL } = ShipmentNotificationChannel;
  const { MANUAL, ON_DEPARTURE } = ArrivalNoticeKind;
  // Takes seconds for readability and stores milliseconds; all notices belong to the same stop, so
  // only kind, time and status can separate them.
  const notice = (seconds: number, kind: ArrivalNoticeKind, channel: number, status: number, recipientName = "") =>
    create(ArrivalNoticeSchema, {
      waypointId: "w1",
      at: timestampFromMs(seconds * 1000),
      kind,
      channel,
      status,
      recipientName,
    });
  // Deliberately not in order of time, so that the expected order proves the sorting.
  const groups = arrivalNoticeGroups([
    notice(500, MANUAL, SMS, FAILED),
    notice(100, MANUAL, SMS, SENT),
    notice(219, MANUAL, EMAIL, SENT, "Mira"),
    notice(220, MANUAL, EMAIL, SKIPPED),
    notice(10, ON_DEPARTURE, EMAIL, FAILED),
    notice(12, ON_DEPARTURE, SMS, SENT),
  ]);
  // The failed e-mail at 10 disappears behind the SMS sent at 12, and only the channel that worked
  // is listed. The manual notices sent at 100 and 219 become one group with the later time and the
  // known name, while the skipped one at 220 and the failed one at 500 stand alone.
  expect(
    groups.map(({ kind, isSent, channels, recipientName, atMs }) => [kind, isSent, channels, recipientName, atMs]),
  ).toEqual([
    ["on_departure", true, ["sms"], "", 12_000],
    ["manual", true, ["sms", "email"], "Mira", 219_000],
    ["manual", false, ["email"], "", 220_000],
    ["manual", false, ["sms"], "", 500_000],
  ]);
});

/*
 * Runs protobuf messages through buildOrderActivityTimeline and checks the order of entries, their
 * texts and tones, and the details in their meta. All cases share one assigned driver, so an event
 * concerns him when it carries his id. Most cases build a timeline of a single event and look at
 * one aspect of it.
 */
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { expect, it } from "vitest";
import { toIsoTimestamp } from "#app/runtime";
import { DispatchEventType, DispatchSeverity, OrderActivityEventSchema } from "#sdk/gen/dispatch/v1/dispatch_pb";
import { ProofOfDeliveryArtifactKind } from "#sdk/gen/orders/v1/order_pb";
import { StopAttemptResolution } from "#sdk/gen/orders/v1/stop_attempt_pb";
import { type ActivityMeta, buildOrderActivityTimeline } from "./activity-timeline";

/**
 * The init shape lets a case name just the fields it is about.
 */
type EventInit = MessageInitShape<typeof OrderActivityEventSchema>;
/**
 * The spaces around the name are there to show that it gets trimmed.
 */
const driver = { id: "d1", name: " Anton Weber ", profilePhotoUrl: "https://photos.example/anton" };

/**
 * Goes through `create` so that fields left out hold their protobuf defaults, such as empty
 * strings, which the timeline calls trim on.
 */
const timeline = (...events: EventInit[]) =>
  buildOrderActivityTimeline(
    events.map((event) => create(OrderActivityEventSchema, event)),
    toIsoTimestamp,
    driver,
  );

const { CREATED, ASSIGNED, POD_SUBMITTED, STOP_RESOLVED, SELL_PRICE_CHANGED, PRIORITY_FEE_ADDED, ARRIVED_STOP } =
  DispatchEventType;
const { SIGNATURE, PHOTO, UNSPECIFIED } = ProofOfDeliveryArtifactKind;

it("lists what happened in its order", () => {
  const at = (time: string) => timestampFromDate(new Date(time));
  const entries = timeline(
    { kind: ASSIGNED, occurredAt: at("2026-05-04T09:00Z"), orderId: "first" },
    { kind: CREATED, occurredAt: at("2026-05-04T08:00Z") },
    { kind: ASSIGNED, occurredAt: at("2026-05-04T09:00Z"), orderId: "second" },
    { kind: 99 as DispatchEventType },
  );
  // The event without a time counts as time 0 and comes first. The two at nine o'clock keep their
  // given order, which the order ids make visible.
  expect(entries.map(({ labelKey, isLatest, meta }) => [labelKey, isLatest, meta.orderId])).toEqual([
    ["activityTimeline.updated", false, undefined],
    ["activityTimeline.event.created", false, undefined],
    ["activityTimeline.event.assigned", false, "first"],
    ["activityTimeline.event.assigned", true, "second"],
  ]);
  // Both assignments share kind and time, so their keys differ by position alone.
  expect(new Set(entries.map(({ key }) => key)).size).toBe(4);
});

// The last case shows text and tone coming from different fields: the resolution names the event
// while the critical severity makes it negative.
it.each<[string, string, EventInit]>([
  ["signatureCaptured", "default", { kind: POD_SUBMITTED, artifactKinds: [SIGNATURE, UNSPECIFIED] }],
  ["podSubmitted", "default", { kind: POD_SUBMITTED, artifactKinds: [SIGNATURE, PHOTO] }],
  ["podSubmitted", "default", { kind: POD_SUBMITTED, artifactKinds: [UNSPECIFIED] }],
  [
    "stopReturnToSender",
    "negative",
    {
      kind: STOP_RESOLVED,
      stopAttemptResolution: StopAttemptResolution.RETURN_TO_SENDER,
      severity: DispatchSeverity.CRITICAL,
    },
  ],
])("calls an event %s, %s", (name, tone, event) => {
  // toMatchObject skips the fields not named here but still expects exactly one entry in the list.
  expect(timeline(event)).toMatchObject([{ labelKey: `activityTimeline.event.${name}`, tone }]);
});

// An amount of zero leaves no trace. The carrier's case has the driver's id as actor but no label,
// so the carrier's name wins and no photo appears. In the last case 350 - 20 = 330 meters is
// beyond the 200 that count as being at the stop, index 1 becomes stop 2, and coordinates of zero
// still give a map link.
it.each<[string, EventInit, ActivityMeta]>([
  ["nothing", { kind: PRIORITY_FEE_ADDED, amount: { amountCents: 0n } }, {}],
  [
    "a new price",
    { kind: SELL_PRICE_CHANGED, amount: { amountCents: 1250n, currency: "EUR" } },
    { priceChange: { previousCents: null, newCents: 1250, currency: "EUR" } },
  ],
  ["the driver", { detail: "d1" }, { actorName: "Anton Weber", actorPhotoUrl: driver.profilePhotoUrl }],
  ["a carrier", { carrierName: "Lahn Kurier", actor: { id: "d1" } }, { actorName: "Lahn Kurier" }],
  ["a dispatcher", { actor: { id: "u1", label: "Tobias Arndt" } }, { actorName: "Tobias Arndt" }],
  [
    "a place",
    {
      kind: ARRIVED_STOP,
      waypoint: { index: 1 },
      distanceToStopM: 350,
      locationAccuracyM: 20,
      locationLat: 0,
      locationLng: 0,
    },
    {
      stopNumber: 2,
      geo: { status: "away", distanceLabel: "350m" },
      mapUrl: "https://www.google.com/maps/search/?api=1&query=0,0",
    },
  ],
])("tells of %s", (_name, event, meta) => {
  expect(timeline(event)[0]?.meta).toEqual(meta);
});

/*
 * Checks the rules for handing on, taking, searching for and listing orders as plain functions,
 * without a server or a rendered page. Orders are built as protobuf messages from just the fields
 * a case needs, and times are counted in minutes from one fixed moment that is passed in as the
 * present. Several tests squeeze a result into a short string or row, so that one comparison
 * covers which flags are set and in which order.
 */
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { timestampFromMs } from "@bufbuild/protobuf/wkt";
import { describe, expect, it } from "vitest";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import {
  BookingProduct,
  CarrierKind,
  MarketplaceClaimStatus,
  MarketplaceDispatchSettingsSchema,
  OrderSchema,
  OrderTrackingStage,
  OrderVisibility,
  RichOrderSchema,
  CarrierEngagementState as State,
} from "#sdk/gen/orders/v1/order_pb";
import { carrierAnswerRequest, carrierEngagementActions, carrierEngagementNeedsViewer } from "./carrier-engagement";
import { buildCarrierOfferPayload } from "./carrier-offer";
import { priorityFeePromptState } from "./deadline-countdown";
import { matchingSearchPresentation } from "./matching-search";
import { orderBoardColumn } from "./order-board";
import { pickupWindowStatus } from "./partner-wait";
import { normalizeSubcontractTerms } from "./subcontract-price";

const order = (fields: MessageInitShape<typeof OrderSchema>) => create(OrderSchema, fields);
const now = Date.parse("2026-05-01T10:00:00Z");
/**
 * A negative count lies in the past: minutes(-5) is 09:55 UTC.
 */
const minutes = (count: number) => timestampFromMs(now + count * 60_000);

/**
 * The order belongs to "own" and is handed on to "carrier", so a viewer can be either side or, as
 * "else", neither. An assignment of {} is enough to count as present.
 */
const engaged = (state: State, carrierKind = CarrierKind.FLEET, assignment?: object) =>
  order({
    organizationId: "own",
    carrierEngagement: { state, carrierKind, carrierOrganizationId: "carrier" },
    assignment,
  });

// Each row holds the viewer, the order, the actions that viewer may take and whether the order
// needs that viewer now. The two answers are independent: an owner whose carrier has a driver has
// nothing left to do, yet is still needed. A blank viewer gets nothing.
it.each([
  ["own", engaged(State.ACCEPTED), "withdraw", true],
  ["own", engaged(State.DRIVER_ASSIGNED, CarrierKind.FLEET, {}), "", true],
  ["own", engaged(State.DECLINED), "", false],
  ["carrier", engaged(State.OFFERED), "answer", true],
  ["carrier", engaged(State.OFFERED, CarrierKind.DRIVER), "answer requiresVehicle", true],
  ["carrier", engaged(State.ACCEPTED), "assignDriver", false],
  ["else", engaged(State.OFFERED), "", false],
  [" ", engaged(State.OFFERED), "", false],
])("lets company %j do only its part, case %#", (viewer, handedOn, actions, isNeeded) => {
  // Names come out in the key order of the returned object, so "answer requiresVehicle" also
  // depends on that order.
  const allowed = Object.entries(carrierEngagementActions(handedOn, viewer)).flatMap(([name, may]) =>
    may ? name : [],
  );
  expect([allowed.join(" "), carrierEngagementNeedsViewer(handedOn, viewer)]).toEqual([actions, isNeeded]);
});

it("gives a reason only for a no, and a vehicle only for a yes", () => {
  // Both fields are sent along with either answer and padded with spaces, so the test shows that
  // the one that does not fit is emptied and the other trimmed.
  const said = { declineReason: " full ", driverVehicleId: " v " };
  const answers = (["accept", "decline"] as const).map((answer) => carrierAnswerRequest(order({}), answer, said));
  expect(answers.map(({ declineReason, driverVehicleId }) => [declineReason, driverVehicleId])).toEqual([
    ["", "v"],
    ["full", ""],
  ]);
});

it("takes an order only at the pay that was seen", () => {
  const offeredCarrierPrice = { amountCents: 9000n, currency: "EUR" };
  const special = { bookingProduct: BookingProduct.SPECIAL_TRANSPORT, visibility: OrderVisibility.MARKETPLACE };
  const payload = (fields: MessageInitShape<typeof OrderSchema>) =>
    buildCarrierOfferPayload(order({ etag: "1", ...fields }));
  // The price comes back as a protobuf message with a $typeName of its own, so only the given
  // fields are compared.
  expect(payload({ offeredCarrierPrice })).toMatchObject({ etag: "1", offeredCarrierPrice });
  // Even an empty claim marks the order as taken. From then on the price is left out and the etag
  // goes alone, as it does for an order without fixed pay.
  expect(payload({ offeredCarrierPrice, marketplaceClaim: {} })).toEqual({ etag: "1" });
  expect(payload({})).toEqual({ etag: "1" });
  // The first is a special transport of the marketplace without a price, the second has a price
  // but an etag that is blank once trimmed. Both have fixed pay that cannot be vouched for, so
  // building the payload throws.
  for (const unsure of [special, { offeredCarrierPrice, etag: " " }]) {
    expect(() => payload(unsure)).toThrow("The carrier offer is unavailable. Refresh the order.");
  }
});

describe("the search for a driver", () => {
  // By default the prompt is due 5 minutes after creation, so in 2 minutes, and the escalation 5
  // minutes before expiry, so in 25.
  const search = {
    status: OrderStatus.PENDING,
    trackingStage: OrderTrackingStage.FINDING_DRIVER,
    createdAt: minutes(-3),
    dispatchExpiresAt: minutes(30),
    priorityFeePromptAfterMinutes: 5,
    priorityFeeFinalEscalationBeforeExpiryMinutes: 5,
    nowMs: now,
  };
  // Starting 5 minutes ago puts the prompt exactly at now, which already counts as reached and
  // leaves 25 as the next change. Expiry in 3 minutes puts the escalation 2 minutes back. The last
  // row is no longer pending: its phase is still worked out, but it gets no boost and no next
  // change.
  it.each([
    [{}, "searching", "", 2],
    [{ matchingStartedAt: minutes(-5) }, "still_searching", "offer", 25],
    [{ dispatchExpiresAt: minutes(3) }, "expiring_soon", "offer promote", 2],
    [{ rematchedAt: minutes(-1), dispatchExpiresAt: minutes(3) }, "rematching", "offer", undefined],
    [{ status: OrderStatus.ACCEPTED, dispatchExpiresAt: minutes(3) }, "expiring_soon", "", undefined],
  ])("is understood, case %#", (fields, phase, boost, nextMinutes) => {
    const found = matchingSearchPresentation({ ...search, ...fields });
    const offers = [found.shouldOfferBoost && "offer", found.shouldPromoteBoost && "promote"].filter(Boolean);
    const next = found.nextTransitionAtMs && (found.nextTransitionAtMs - now) / 60_000;
    expect([found.phase, offers.join(" "), next]).toEqual([phase, boost, nextMinutes]);
  });
});

// The rows sit on the edges: half a minute rounds up to 1, 0.4 rounds down to expired, 10 is the
// last minute with a warning, and full hours drop the "0m".
it.each([
  [0.5, "1m", "danger"],
  [0.4, "", "danger"],
  [10, "10m", "warning"],
  [90, "1h 30m", "default"],
  [120, "2h", "default"],
])("%s minutes are left as %j", (left, label, variant) => {
  expect(priorityFeePromptState(minutes(left), now)).toEqual({ label, variant, expired: label === "" });
});

it("sorts the marketplace for a fleet", () => {
  const open = (id: string, fields: MessageInitShape<typeof OrderSchema> = {}) =>
    order({ id, status: OrderStatus.PENDING, visibility: OrderVisibility.MARKETPLACE, ...fields });
  // Four hours ahead is more than the 120 minutes of lead that a claim needs.
  const later = { scheduledTime: "2026-05-01T14:00:00Z" };
  const claim = { status: MarketplaceClaimStatus.CLAIMED, organizationId: "own" };
  const captured = open("captured", { marketplaceClaim: claim });
  // "now" has no scheduled time, so it sorts first and is too close for a claim. "captured" is in
  // both lists but may show up only once, and "gone" has a driver and drops out.
  const rich = [
    open("later", later),
    open("now"),
    open("placed", { organizationId: "own" }),
    captured,
    open("gone", { assignment: {} }),
  ];
  const board = orderBoardColumn({
    nowMs: now,
    vehicleTypes: [],
    richOrders: rich.map((entry) => create(RichOrderSchema, { order: entry })),
    capturedOrders: [captured, open("theirs", { marketplaceClaim: { ...claim, organizationId: "else" } })],
    viewerOrganizationId: "own",
    acceptanceSettings: create(MarketplaceDispatchSettingsSchema, { claimsEnabled: true, claimMinLeadMinutes: 120 }),
  });
  const rows = Object.values(board).map((column) => column.map((row) => `${row.order.id} ${row.primaryAction}`));
  // The columns are available, captured and placed. "theirs" is missing since its claim belongs to
  // another company.
  expect(rows).toEqual([["now accept-and-assign", "later claim"], ["captured assign-driver"], ["placed null"]]);
});

it("counts a pickup as overdue only until the driver is there", () => {
  // The window closed 5 minutes before now, so only the tracking stage can make the two results
  // differ.
  const waypointTimeWindows = [{ waypoint: { index: 0 }, timeWindow: { start: minutes(-60), end: minutes(-5) } }];
  const overdue = (trackingStage: OrderTrackingStage) =>
    pickupWindowStatus(order({ status: OrderStatus.IN_TRANSIT, trackingStage, waypointTimeWindows }), new Date(now))
      ?.overdue;
  expect(overdue(OrderTrackingStage.DRIVER_EN_ROUTE_TO_PICKUP)).toBe(true);
  expect(overdue(OrderTrackingStage.AT_PICKUP)).toBe(false);
});

it("takes terms for the same whatever their line breaks are", () => {
  // Both "\r\n" and a lone "\r" become "\n" before the ends are trimmed.
  expect(normalizeSubcontractTerms(" a\r\nb\rc \n")).toBe("a\nb\nc");
});

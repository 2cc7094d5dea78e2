/*
 * Pins down what `buildInternalOrderCreateRequest` refuses, how it settles the price and how it
 * tidies each part of the request. The cases go through `build`, which starts from a valid
 * two-stop order, so a row names only what differs. The last test turns to stored orders and
 * checks how the cash stop is found, closed and moved when the route changes.
 */
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import { InvalidTimeWindowError } from "#app/runtime";
import {
  AssignmentKind,
  CarrierEngagementSchema,
  CashCollectionOutcome,
  CashPayer,
  ProofOfDeliveryDeliveryMethod as Method,
  OrderSchema,
  StopActivity,
  TimeWindowType,
} from "#sdk/gen/orders/v1/order_pb";
import { buildInternalOrderCreateRequest, type InternalOrderCreateInput } from "./internal-order-create";
import { cashCollectionSummary, isOpenCashStop, remapStopIndex } from "./stored-stops";

const pickup = { address: " Köln ", latitude: 50.9, longitude: 7 };
/**
 * Uses the older `lat` and `lng` names, so each order built with this stop also covers that
 * fallback.
 */
const dropoff = { address: "Leverkusen", lat: 51, lng: 7.1 };
const timeWindow = { start: "2026-05-01T10:00", timeZone: "Europe/Berlin", windowType: TimeWindowType.HARD };
const build = (input: Partial<InternalOrderCreateInput>) =>
  buildInternalOrderCreateRequest({ routeStops: [pickup, dropoff], vehicleTypeId: "van", ...input });
const external = (externalAssignee: object) => ({ assignment: { externalAssignee } });
const carrierOffer = create(CarrierEngagementSchema, { carrierOrganizationId: "o" });

// Some rows lack several things and so fix the order of the checks. A middle stop without
// longitude is reported before the external driver's missing account, and with the dropoff code.
// An external driver with nothing but a company is asked for the account first, then come name and
// contact.
it.each<[string, Partial<InternalOrderCreateInput>]>([
  ["missing_vehicle_type", { vehicleTypeId: " " }],
  ["missing_pickup_coordinates", { routeStops: [{ address: "Köln" }, dropoff] }],
  ["missing_dropoff_coordinates", { routeStops: [pickup] }],
  ["missing_dropoff_coordinates", { routeStops: [pickup, { latitude: 1 }, dropoff], ...external({ name: "Jo" }) }],
  ["cash_collection_requires_price", { driverCollectsCash: true, pricing: { case: "noPrice", value: true } }],
  ["external_driver_account_required", external({ company: "Jo GmbH" })],
  ["external_driver_name_required", external({ crmAccountId: "a", phone: "1" })],
  ["external_driver_contact_required", external({ crmAccountId: "a", name: "Jo" })],
])("refuses an order with %s", (code, input) => {
  expect(() => build(input)).toThrow(expect.objectContaining({ name: "InternalOrderCreateValidationError", code }));
});

it("refuses a window that no calendar knows before anything else", () => {
  // February has no 30th. The order also lacks a vehicle type and a dropoff, yet the window error
  // has to win.
  const stop = { ...pickup, timeWindow: { ...timeWindow, start: "2026-02-30T10:00" } };
  expect(() => build({ routeStops: [stop], vehicleTypeId: "" })).toThrow(InvalidTimeWindowError);
});

// Negative prices become 0 and fractions are rounded: 9.999 euros are 999.9 cents, so 1000. With a
// fleet quote the old price field is sent as 0, and cash collection is accepted without a known
// amount.
it.each<[Partial<InternalOrderCreateInput>, bigint]>([
  [{ customPriceCents: -5n }, 0n],
  [{ customPriceCents: 12.6 }, 13n],
  [{ customPrice: 9.999 }, 1000n],
  [{ customPriceCents: 12.6, pricing: { case: "fleetQuoteId", value: "q" }, driverCollectsCash: true }, 0n],
])("sends price %# as %s cents", (input, cents) => {
  expect(build(input).customPriceCents).toBe(cents);
});

it("sends what the form holds, tidied", () => {
  const request = build({
    routeStops: [{ ...pickup, timeWindow }, { ...pickup, activity: "load" }, dropoff],
    scheduledTime: "2026-01-01T00:00:00Z",
    currency: " chf ",
    extras: [{ extraId: "lift", quantity: 0.5 }, { optionId: "x" }],
    assignment: { memberId: " m ", agreedPriceCents: 8500.4 },
    driverCollectsCash: true,
    pricing: { case: "agreedPriceCents", value: 100n },
    cashStopIndex: 2,
    shipmentDetails: { packageCount: "3 boxes", lines: [{ fragile: true, lineId: "x" }, { sku: "A" }] },
    crmContext: { crmAccountId: " ", stopContexts: [{ waypointIndex: 1.5, crmPlaceId: "p" }, { waypointIndex: 2 }] },
    proofOfDeliveryUploadInvites: [{ requestId: "r", deliveryMethods: ["sms", "email", "sms"] }, { requestId: " " }],
    stopDependencies: [{ beforeIndex: 0, afterIndex: 2 }],
  });
  // The pickup window starts at 10:00 in Berlin, which is 08:00 UTC in May, and replaces the given
  // `scheduledTime`. Counts become whole numbers: 0.5 turns into 1, "3 boxes" into 3. Entries
  // without usable content drop out, such as the extra without an id, and the invite gains `LINK`
  // while its repeated "sms" is sent once.
  expect(request).toMatchObject({
    pickup: { address: "Köln", latitude: 50.9 },
    dropoff: { latitude: 51, longitude: 7.1 },
    scheduledTime: "2026-05-01T08:00:00.000Z",
    stopActivities: [{ waypointIndex: 1, activity: StopActivity.LOAD }],
    currency: "CHF",
    extras: [{ extraId: "lift", quantity: 1 }],
    assignment: {
      kind: AssignmentKind.FLEET_MEMBER,
      memberId: "m",
      agreedPrice: { amountCents: 8500n, currency: "EUR" },
    },
    cashCollectionWaypoint: { index: 2 },
    shipmentDetails: { packageCount: 3, lines: [{ sku: "A" }] },
    crmContext: { stopContexts: [{ waypointIndex: 1, crmPlaceId: "p" }] },
    proofOfDeliveryUploadInvites: [{ requestId: "r", deliveryMethods: [Method.LINK, Method.SMS, Method.EMAIL] }],
    stopDependencies: [{ beforeWaypointIndex: 0, afterWaypointIndex: 2 }],
  });
  // With a carrier offer the assignment is never converted, so this driver without an account
  // raises no error.
  expect(build({ carrierOffer, ...external({ company: "Jo" }) }).assignment).toBeUndefined();
});

it("knows where the driver takes the cash", () => {
  const order = (cashCollection: MessageInitShape<typeof OrderSchema>["cashCollection"]) =>
    create(OrderSchema, {
      contact: { name: "Anna" },
      routeWaypoints: ["a", "b"].map((waypointId, index) => ({ waypointId, index })),
      cashCollection,
    });
  // The id "pickup" matches neither stored waypoint and the index says 1, but the cash stop is the
  // first one: here the id counts before the index.
  const open = order({ required: true, payer: CashPayer.SENDER, waypoint: { waypointId: "pickup", index: 1 } });
  expect(cashCollectionSummary(open)).toEqual({
    index: 0,
    number: 1,
    isPickup: true,
    payer: "sender",
    contactName: "Anna",
  });
  expect([isOpenCashStop(open, 0), isOpenCashStop(open, 1)]).toEqual([true, false]);
  const outcome = CashCollectionOutcome.COLLECTED_FULL;
  // Once the cash is collected the stop is no longer open, although collection is still required.
  expect(isOpenCashStop(order({ required: true, outcome, waypoint: { index: 1 } }), 1)).toBe(false);
  expect(cashCollectionSummary(order({ waypoint: { index: 1 } }))).toBeUndefined();
  // Stop "c" moves from 2 to 1 when "b" goes. A stop that is itself removed falls back to 0.
  expect([remapStopIndex(2, ["a", "b", "c"], ["a", "c"]), remapStopIndex(1, ["a", "b"], ["a"])]).toEqual([1, 0]);
});

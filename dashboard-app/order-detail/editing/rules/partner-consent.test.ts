/*
 * Checks when a partner's acceptance still counts and when a new pickup time falls on another day,
 * using small orders that hold just the fields each rule reads.
 */
import { create } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { CarrierEngagementState, OrderSchema } from "#sdk/gen/orders/v1/order_pb";
import { agreedPartner, isOnOtherDay } from "./partner-consent";

const { OFFERED, ACCEPTED, DRIVER_ASSIGNED } = CarrierEngagementState;

it.each([
  [OFFERED, OrderStatus.PENDING, undefined],
  [ACCEPTED, OrderStatus.PENDING, "Lahn Kurier"],
  [DRIVER_ASSIGNED, OrderStatus.ACCEPTED, "Lahn Kurier"],
  [DRIVER_ASSIGNED, OrderStatus.IN_TRANSIT, undefined],
])("knows whose yes an order has, with the offer %i and the status %i: %s", (state, status, partner) => {
  const carrierEngagement = { state, carrierName: "Lahn Kurier" };
  expect(agreedPartner(create(OrderSchema, { status, carrierEngagement }))).toBe(partner);
});

// The day is counted in the display zone. 22:30 UTC is already 29 March there, though in UTC it
// shares 28 March with the planned 08:00.
it.each([
  ["2027-03-28T20:00:00Z", false],
  // After midnight where the goods are.
  ["2027-03-28T22:30:00Z", true],
])("finds a pickup at %s on another day: %s", (time, isOther) => {
  expect(isOnOtherDay({ scheduledTime: "2027-03-28T08:00:00Z" }, new Date(time))).toBe(isOther);
});

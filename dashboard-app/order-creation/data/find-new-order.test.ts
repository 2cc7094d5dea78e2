/*
 * Checks how `isInternalOrder` recognises an order that has no tariff quote, where the entered
 * fields have to decide.
 */
import { create } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import { CreateInternalOrderRequestSchema, OrderSchema } from "#sdk/gen/orders/v1/order_pb";
import { isInternalOrder } from "./find-new-order";

const route = { pickup: { address: "Köln" }, dropoff: { address: "Bonn" }, vehicleTypeId: "van" };
const monday = { ...route, scheduledTime: "2027-01-04T07:00:00.000Z", crmContext: { crmAccountId: "brauhaus" } };

// The first case writes the same instant differently: 08:00 at +01:00 is 07:00 UTC, so times must
// be compared as instants and not as text. The others change one field each.
it.each([
  { wanted: "the same", sent: { ...monday, scheduledTime: "2027-01-04T08:00:00+01:00" }, isIt: true },
  { wanted: "Tuesday's", sent: { ...monday, scheduledTime: "2027-01-05T07:00:00.000Z" }, isIt: false },
  { wanted: "another customer's", sent: { ...monday, crmContext: { crmAccountId: "optik" } }, isIt: false },
])("takes Monday's order for $wanted: $isIt", ({ sent, isIt }) => {
  const request = create(CreateInternalOrderRequestSchema, sent);
  expect(isInternalOrder(create(OrderSchema, monday), request)).toBe(isIt);
});

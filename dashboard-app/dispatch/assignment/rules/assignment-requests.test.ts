/*
 * Checks the requests built for an assignment and the reading of an order after one. The cases
 * cover the ways an outside driver is reached, whether a change has arrived, and what an undo
 * sends back.
 */
import { create } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import { wrongContact } from "#app/order-creation/booking";
import { OrderSchema, ProofOfDeliveryDeliveryMethod } from "#sdk/gen/orders/v1/order_pb";
import { assignmentBefore, externalDriverInvite, isAssignedAs, NO_EXTERNAL_DRIVER } from "./assignment-requests";

const { LINK, EMAIL, SMS } = ProofOfDeliveryDeliveryMethod;
/**
 * Only the last of the three stops has a waypoint id, so picking another stop fails on the index
 * as well as on the id.
 */
const order = create(OrderSchema, { routeWaypoints: [{ index: 0 }, { index: 1 }, { index: 2, waypointId: "last" }] });

it.each([
  { phone: "+49 171 3920012", email: "", ways: [LINK, SMS] },
  { phone: "", email: "milena@horvat.example", ways: [LINK, EMAIL] },
  { phone: "0171 3920012", email: "milena@horvat.example", ways: [LINK, EMAIL, SMS] },
])("sends the link for the last delivery to $phone $email", ({ ways, ...contact }) => {
  const driver = { ...NO_EXTERNAL_DRIVER, name: "Milena Horvat", ...contact };
  const invite = externalDriverInvite(order, driver, "en");
  expect(invite).toMatchObject({ orderExecution: true, waypointIndex: 2, waypointId: "last", deliveryMethods: ways });
  expect(wrongContact(driver)).toBeUndefined();
});

// In the last row the phone is fine, yet the bad email is still reported: one good contact does
// not excuse the other.
it.each([
  { phone: "12", email: "", wrong: "phone" },
  { phone: "", email: "milena@", wrong: "email" },
  { phone: "0171 3920012", email: "milena", wrong: "email" },
])("reaches nobody by $phone $email", ({ wrong, ...contact }) => expect(wrongContact(contact)).toBe(wrong));

const outside = { name: "Jan Kowalski", phone: "+49 170 1", email: "", vehiclePlate: "K-AB 1" };
const price = (amountCents: bigint) => ({ agreedPrice: { amountCents, currency: "EUR" } });

// The stored order has etag "2" and 30,000 cents. A request made from etag "1" counts as arrived
// only if its details and price match: 25,000 differs, and a missing price counts as 0, which
// differs too. The last row matches in full but was made from etag "2", so nothing has changed
// since and the answer is false.
it.each([
  { name: "his new price", sent: { ...outside, ...price(30_000n) }, isDone: true },
  { name: "his old price", sent: { ...outside, ...price(25_000n) }, isDone: false },
  { name: "no price any more", sent: outside, isDone: false },
  { name: "another phone", sent: { ...outside, ...price(30_000n), phone: "+49 170 2" }, isDone: false },
  { name: "all that he had before", sent: { ...outside, ...price(30_000n) }, etag: "2", isDone: false },
])("takes a change of an outside driver as made or not, with $name: $isDone", ({ sent, etag = "1", isDone }) => {
  const order = create(OrderSchema, { etag: "2", assignment: { externalAssignee: { ...outside, ...price(30_000n) } } });
  expect(isAssignedAs(order, { etag, assignment: { externalAssignee: sent } })).toBe(isDone);
});

// The second row has to yield an explicit 0 and not a missing price.
it.each([
  { name: "what was agreed", assignment: { memberId: "m1", ...price(8_000n) }, cents: 8_000n },
  { name: "no price", assignment: { memberId: "m1" }, cents: 0n },
])("gives an order back at $name", ({ assignment, cents }) => {
  const back = assignmentBefore(create(OrderSchema, { assignment }));
  expect(back).toMatchObject({ memberId: "m1", agreedPrice: { amountCents: cents, currency: "EUR" } });
});

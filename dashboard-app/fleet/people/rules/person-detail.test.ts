/*
 * Checks the pure rules that turn members, drivers, orders and user records into what the people
 * views show. The person builders are fed small fixtures and compared by toMatchObject, so fields
 * that a case does not name are free to change. Messages of thrown errors are part of what is
 * checked, and the tables put their values on the borders where a result switches.
 */
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import type { FleetDriver } from "#app/fleet/drivers";
import { FleetCustomerOrderSummarySchema, OrderPartyRole, OrderSchema } from "#sdk/gen/orders/v1/order_pb";
import { formatInviteContact, toMemberDisplay } from "./member-display";
import { assignedDriverPerson, customerPerson, memberPerson } from "./person-detail";
import { relativeTimeSince } from "./relative-time";

const member = { id: "m1", userId: "u1", email: "a@b.example", image: null, name: "Ann", phone: null };
/**
 * Holds only some of a FleetDriver's fields, hence the cast where it is used; email and phone are
 * null so that the fallbacks are exercised.
 */
const driver = { email: null, phone: null, name: "Ann B.", status: "busy", lastSeenAt: null, location: null };

// The first row has both a staff role and the driver role: driver wins, although it stands second
// in the list.
it.each([
  [["fleet_dispatcher", "driver"], "driver", ["message", "assign_order", "show_on_map"]],
  [["fleet_dispatcher"], "fleet_staff", ["message"]],
  [["member"], "person", ["message"]],
])("a colleague with the roles %o is a %s", (roles, subjectKind, actions) => {
  expect(memberPerson({ ...member, roles }, null)).toMatchObject({
    subjectKind,
    actions,
    presence: { status: "offline" },
  });
});

// The name and status come from the driver, but his null email lets the member's address through.
it("takes a driver's own report before the list of members", () => {
  const person = memberPerson({ ...member, roles: ["driver"] }, driver as unknown as FleetDriver);
  expect(person).toMatchObject({
    identity: { name: "Ann B." },
    contact: { email: "a@b.example", phone: null },
    presence: { status: "busy" },
  });
});

const order = (fields: MessageInitShape<typeof OrderSchema>) => create(OrderSchema, { id: "o1", ...fields });

// Asked for by "m1" or by "u1", the result carries both ids, with the account as personId.
it("names the driver of an order by either of his ids, and never mixes two people", () => {
  const assignment = { memberId: "m1", driverUserId: "u1", snapshotName: "Ann" };
  const party = (userId: string) => ({
    parties: [{ role: OrderPartyRole.DRIVER_USER, userId, displayName: "Ann B." }],
  });
  for (const id of ["m1", "u1"]) {
    const person = assignedDriverPerson(order({ assignment, ...party("u1") }), id);
    expect(person).toMatchObject({ personId: "u1", memberId: "m1", identity: { name: "Ann B." }, actions: [] });
  }
  // An id that matches neither side is an ordinary miss and gives null; only a match whose party
  // names another account throws.
  expect(assignedDriverPerson(order({ assignment }), "u2")).toBeNull();
  expect(() => assignedDriverPerson(order({ assignment, ...party("u2") }), "u1")).toThrow(
    "Order assignment identity is inconsistent",
  );
});

// The empty order has no parties, so the name falls back to "Customer", and the unset currency
// becomes "EUR".
it("tells a customer's orders, as long as the figures can be", () => {
  const summary = (fields: MessageInitShape<typeof FleetCustomerOrderSummarySchema>) =>
    create(FleetCustomerOrderSummarySchema, { customerUserId: "c1", totalCount: 3n, ...fields });
  expect(customerPerson(order({}), summary({}), "c1")).toMatchObject({
    identity: { name: "Customer" },
    customerOrders: { totalCount: 3, currency: "EUR", lastOrderAt: null },
  });
  expect(customerPerson(order({}), summary({}), "c2")).toBeNull();
  expect(() => customerPerson(order({}), summary({ totalCount: -1n }), "c1")).toThrow(
    "Order customer total count is outside the supported range",
  );
});

it.each([
  [{ name: " Ann ", email: "a@b.example", phone: "+49151" }, "Ann", "a@b.example"],
  [
    { name: "+4915155501234", email: "SMS-4915155501234@invites.trovela.example", phone: "+4915155501234" },
    "+4915155501234",
    "",
  ],
  [{ name: "", email: " a@b.example " }, "a@b.example", "a@b.example"],
])("lists %o as %s", (user, label, email) => {
  expect(toMemberDisplay({ id: "m", user })).toMatchObject({ label, email });
});

it("shows the number behind a stand-in for an address", () => {
  expect(["sms-49151@invites.trovela.example", "sms-49151@b.example"].map(formatInviteContact)).toEqual([
    "+49151",
    "sms-49151@b.example",
  ]);
});

// Half a minute floors to 0 and is "justNow"; 59 stays in minutes, 60 is the first hour, and 1440
// minutes are 24 hours and so the first day.
it.each([
  [0.5, { key: "justNow", count: 0 }],
  [59, { key: "minutes", count: 59 }],
  [60, { key: "hours", count: 1 }],
  [24 * 60, { key: "days", count: 1 }],
  [Number.NaN, { key: "justNow", count: 0 }],
])("%s minutes ago", (minutes, expected) => {
  const now = Date.parse("2026-05-04T10:00:00Z");
  // toISOString throws on an invalid date, so the NaN row sends a text that Date.parse cannot read
  // instead.
  const time = Number.isNaN(minutes) ? "never" : new Date(now - minutes * 60_000).toISOString();
  expect(relativeTimeSince(time, now)).toEqual(expected);
});

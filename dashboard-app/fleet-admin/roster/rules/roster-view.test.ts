/*
 * Checks the roster's pure functions against small tables: which tabs list a driver status, which
 * searches find a driver, and how a route is shortened to its towns.
 */
import { create } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import { OrderSchema } from "#sdk/gen/orders/v1/order_pb";
import { isOnRosterTab, matchesDriverSearch, ROSTER_TABS, routeTowns } from "./roster-view";

it.each([
  ["online", ["all", "online"]],
  ["busy", ["all", "online"]],
  ["pending", ["all", "pending"]],
  ["offline", ["all", "offline"]],
] as const)("lists who is %s under %o", (status, tabs) => {
  expect(ROSTER_TABS.filter((tab) => isOnRosterTab({ status }, tab))).toEqual(tabs);
});

// Blanks around or between words do no harm: they split into empty words at most, which every text
// includes. In "anton demir" the second word is missing, so the driver is not found.
it.each([
  ["", true],
  [" weber  ANTON ", true],
  ["anton@tro", true],
  ["anton demir", false],
])("search %j finds Anton Weber: %s", (search, found) => {
  expect(matchesDriverSearch({ name: "Anton Weber", email: "anton@trovela.example" }, search)).toBe(found);
});

it.each([
  ["Ringstr. 1, 50667 Köln, Deutschland", "Markt 3, 53111 Bonn", "Köln → Bonn"],
  ["Ringstr. 1, 50667 Köln", "Dom 2, 50668 Köln", "Köln"],
  ["", "Markt 3, 53111 Bonn", "Bonn"],
])("from %j to %j is %s", (from, to, towns) => {
  expect(routeTowns(create(OrderSchema, { pickup: { address: from }, dropoff: { address: to } }))).toBe(towns);
});

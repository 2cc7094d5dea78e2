/*
 * Tests how orders are laid out in driver columns and what a drop on a column leads to. Orders are
 * built from the real schema with only the fields a case needs, so whatever a row leaves out has
 * the schema's default, and the status is pending.
 */
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { OrderSchema } from "#sdk/gen/orders/v1/order_pb";
import { buildKanbanColumns, resolveKanbanDrop } from "./kanban";

const { PENDING, ACCEPTED, IN_TRANSIT } = OrderStatus;
const order = (id: string, fields: MessageInitShape<typeof OrderSchema> = {}) =>
  create(OrderSchema, { id, status: PENDING, ...fields });
/**
 * The order is accepted as well as assigned, since the drop rules look at both. `snapshotName`
 * matters only for a driver who is not in the list.
 */
const givenTo = (memberId: string, snapshotName = "") => ({ status: ACCEPTED, assignment: { memberId, snapshotName } });
/**
 * The three ids differ, so a column that matched orders by the wrong one would stay empty.
 */
const driver = (id: string) => ({ id, memberId: `m-${id}`, userId: `u-${id}`, name: id });

it("stands drivers with orders before those without, and keeps drivers it does not know", () => {
  const orders = [
    order("late", { scheduledTime: "2026-05-04T15:00:00Z" }),
    order("early", { scheduledTime: "2026-05-04T08:00:00Z" }),
    order("1", givenTo("m-ben")),
    order("stuck", { ...givenTo("m-ben"), scheduledTime: "2026-05-04T15:00:00Z" }),
    order("2", givenTo("m-gone", "Carla")),
  ];
  // Ben's column puts `stuck` before `1` because its id is in the set. `m-gone` belongs to neither
  // driver, so that column takes its title, Carla, from the assignment.
  const columns = buildKanbanColumns(orders, [driver("anna"), driver("ben")], "Unassigned", new Set(["stuck"]));
  expect(columns.map(({ title, orders: own }) => [title, ...own.map(({ id }) => id)])).toEqual([
    ["Unassigned", "early", "late"],
    ["ben", "stuck", "1"],
    ["Carla", "2"],
    ["anna"],
  ]);
});

/**
 * Nothing in this context forbids a drop; rows that test a refusal turn off one flag.
 */
const free = { dispatchable: true, targetAssignable: true };

it.each([
  ["to a driver", order("1"), "driver:anna", free, { kind: "assign", driverId: "anna" }],
  ["to another driver", order("1", givenTo("ben")), "driver:anna", free, { kind: "assign", driverId: "anna" }],
  ["to its own driver", order("1", givenTo("anna")), "driver:anna", free, undefined],
  ["to nobody", order("1", givenTo("anna")), "unassigned", free, undefined],
  ["to somebody who is busy", order("1"), "driver:anna", { ...free, targetAssignable: false }, undefined],
  ["that is on a tour", order("1", { tourId: "t" }), "driver:anna", free, undefined],
  ["that is on board", order("1", { status: IN_TRANSIT }), "driver:anna", free, undefined],
  ["that nobody may give away", order("1"), "driver:anna", { ...free, dispatchable: false }, undefined],
  ["into the plan", order("1"), "status:accepted", free, { kind: "assign" }],
  ["onto the road too early", order("1"), "status:in_transit", free, undefined],
  ["onto the road", order("1", givenTo("ben")), "status:in_transit", free, { kind: "status", status: IN_TRANSIT }],
])("drops an order %s", (_, dragged, column, context, action) => {
  expect(resolveKanbanDrop(dragged, column, context)).toEqual(action);
});

/*
 * Checks that grouping gathers a tour at the place of its first listed order, sorts it for
 * driving, and marks just its first entry.
 */
import { create } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { OrderSchema } from "#sdk/gen/orders/v1/order_pb";
import { groupOrdersByTour, isFirstOfTour } from "./tour-groups";

it("lists the orders of a tour together, in the order in which they are driven", () => {
  const order = (id: string, tourId = "", more: object = {}) => create(OrderSchema, { id, tourId, ...more });
  const orders = groupOrdersByTour([
    order("a"),
    order("late", "t", { scheduledTime: "2026-03-02T09:00:00Z" }),
    order("b"),
    order("early", "t", { scheduledTime: "2026-03-02T08:00:00Z" }),
    order("second", "t", { assignment: { routeSequence: 2 } }),
    order("moving", "t", { status: OrderStatus.IN_TRANSIT, assignment: { routeSequence: 3 } }),
  ]);
  // "moving" leads despite its sequence of 3, "second" follows as the other order with a sequence,
  // and the rest go by time. "b" had stood inside the tour and now comes after it.
  expect(orders.map(({ id }) => id)).toEqual(["a", "moving", "second", "early", "late", "b"]);
  expect(orders.map((_, index) => isFirstOfTour(orders, index))).toEqual([false, true, false, false, false, false]);
});

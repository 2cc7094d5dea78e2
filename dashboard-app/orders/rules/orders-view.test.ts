/*
 * Checks how the orders page writes its state into an address and what query it derives from that
 * state. Addresses are built from a path, the current search parameters and a change; queries come
 * from a plain view object.
 */
import { expect, it } from "vitest";
import { OrderOrigin } from "#sdk/gen/orders/v1/order_pb";
import {
  closedOrderAddress,
  filteredAddress,
  hasOrderFilters,
  orderAddress,
  ordersQueryOf,
  unfilteredAddress,
} from "./orders-view";

const path = "/fleet/orders";
/**
 * Holds filters, a tour, an order and a support request at once, so that each case shows what it
 * removes and what it keeps.
 */
const search = new URLSearchParams("status=completed&page=3&tour=t1&orderId=a&support=report&panel=create-order");

// Opening an order drops the tour, while closing one leaves it. A changed filter drops the page
// unless the change names one itself.
it.each([
  ["opening an order", orderAddress(path, search, "b"), "status=completed&page=3&orderId=b&panel=create-order"],
  ["closing it", closedOrderAddress(path, search), "status=completed&page=3&tour=t1&panel=create-order"],
  ["a new filter", filteredAddress(path, new URLSearchParams("page=3&q=K%C3%B6ln"), { q: "", rows: 50 }), "rows=50"],
  ["the next page", filteredAddress(path, new URLSearchParams("q=a&page=3"), { page: 4 }), "q=a&page=4"],
  ["all orders", unfilteredAddress(path, new URLSearchParams("q=a&status=cancelled&rows=10")), "rows=10"],
  ["all of a driver's", unfilteredAddress(path, new URLSearchParams("page=2"), "active"), "status=all"],
])("writes the address of %s", (_name, address, query) => {
  // Compares text, so the order of the parameters counts too.
  expect(address).toBe(`${path}?${query}`);
});

it("asks for what the address says", () => {
  expect(ordersQueryOf({}, "active")).toMatchObject({ page: 1, pageSize: 25, statusFilter: "active" });
  // An explicit "all" overrides the default status and is sent as an empty filter.
  expect(ordersQueryOf({ status: "all" }, "active")).toMatchObject({ statusFilter: "", originFilter: undefined });
  expect(ordersQueryOf({ origin: "customer", scans: "exceptions" })).toMatchObject({
    originFilter: OrderOrigin.UNSPECIFIED,
    packageExceptionsOnly: true,
  });
  // A page number is no filter, but a default status other than "all" is.
  expect([hasOrderFilters({ page: 2 }), hasOrderFilters({}, "active"), hasOrderFilters({ q: "a" })]).toEqual([
    false,
    true,
    true,
  ]);
});

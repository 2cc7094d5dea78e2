import { create } from "@bufbuild/protobuf";
import { expect, it, vi } from "vitest";
import { fromProtoDate } from "#app/runtime";
import { ListInternalOrdersResponseSchema } from "#sdk/gen/orders/v1/order_pb";
import { ListToursResponseSchema } from "#sdk/gen/orders/v1/tour_pb";
import { fetchAllInternalOrderPages, internalOrdersRequest } from "./use-internal-orders-list";
import { listAllTours, listToursRequest } from "./use-tours";

it("reads all tours of a range as one list", async () => {
  const pages: Record<string, number> = { "": 200, "200": 200, "400": 50 };
  const listPage = vi.fn(async ({ pageToken = "" }: { pageToken?: string }) => {
    const tours = Array.from({ length: pages[pageToken] ?? 0 }, () => ({}));
    const next = Number(pageToken) + 200;
    return create(ListToursResponseSchema, { tours, nextPageToken: next < 450 ? String(next) : "" });
  });
  const request = listToursRequest({ organizationId: "o", from: "2026-03-01", to: "2026-03-31" });
  const all = await listAllTours(request, {}, listPage as never);
  expect([all.tours.length, all.nextPageToken, listPage.mock.calls.length]).toEqual([450, "", 3]);
  expect(fromProtoDate(request.toDate)).toBe("2026-03-31");
});

it.each([
  { total: 23, perPage: 10, offsets: [0, 10, 20] },
  { total: 23, perPage: 0, offsets: [0] },
])("reads orders page by page until $offsets", async ({ total, perPage, offsets }) => {
  const asked: number[] = [];
  const { orders } = await fetchAllInternalOrderPages(internalOrdersRequest({}), async ({ offset }) => {
    asked.push(offset);
    const count = Math.min(perPage, total - offset);
    return create(ListInternalOrdersResponseSchema, { total, orders: Array.from({ length: count }, () => ({})) });
  });
  expect(asked).toEqual(offsets);
  expect(orders).toHaveLength(perPage ? total : 0);
});

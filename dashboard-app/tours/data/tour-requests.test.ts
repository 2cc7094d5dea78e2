import { create } from "@bufbuild/protobuf";
import { Code, ConnectError } from "@connectrpc/connect";
import { expect, it, vi } from "vitest";
import { fromProtoDate, toProtoDate } from "#app/runtime";
import { ListInternalOrdersResponseSchema } from "#sdk/gen/orders/v1/order_pb";
import { ListToursResponseSchema } from "#sdk/gen/orders/v1/tour_pb";
import { RequestIds } from "./request-ids";
import { fetchAllInternalOrderPages, internalOrdersRequest } from "./use-internal-orders-list";
import { listAllTours, listToursRequest } from "./use-tours";

it("repeats a write under its request id until it has succeeded", async () => {
  const ids = new RequestIds();
  const sent: string[] = [];
  const call = vi.fn(async ({ requestId }: { requestId: string }) => {
    sent.push(requestId);
    if (sent.length === 1) throw new Error("answer lost");
    if (sent.length === 3) throw new ConnectError("line down", Code.Unavailable);
    return {};
  });
  const request = { planningDate: toProtoDate("2026-03-31") };
  await expect(ids.send("create", request, call)).rejects.toThrow("answer lost");
  await ids.send("create", request, call);
  await ids.send("create", request, call);
  expect(sent[1]).toBe(sent[0]);
  expect(sent[2]).not.toBe(sent[1]);
  // A lost answer is asked for again without anybody noticing.
  expect(sent[3]).toBe(sent[2]);
  expect(sent[0]).toMatch(/^tour-create:[\da-f-]{36}$/);
});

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

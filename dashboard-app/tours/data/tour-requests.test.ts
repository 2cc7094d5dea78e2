/*
 * Checks that listAllTours follows the page tokens to the end and joins the pages into one
 * response, using a fake of the paged call.
 */
import { create } from "@bufbuild/protobuf";
import { expect, it, vi } from "vitest";
import { fromProtoDate } from "#app/runtime";
import { ListToursResponseSchema } from "#sdk/gen/orders/v1/tour_pb";
import { listAllTours, listToursRequest } from "./use-tours";

it("reads all tours of a range as one list", async () => {
  const pages: Record<string, number> = { "": 200, "200": 200, "400": 50 };
  const listPage = vi.fn(async ({ pageToken = "" }: { pageToken?: string }) => {
    const tours = Array.from({ length: pages[pageToken] ?? 0 }, () => ({}));
    // Token "200" leads to 400, still below 450, so a further page follows; "400" leads to 600 and
    // ends the list after 200 + 200 + 50 tours.
    const next = Number(pageToken) + 200;
    return create(ListToursResponseSchema, { tours, nextPageToken: next < 450 ? String(next) : "" });
  });
  const request = listToursRequest({ organizationId: "o", from: "2026-03-01", to: "2026-03-31" });
  const all = await listAllTours(request, {}, listPage as never);
  expect([all.tours.length, all.nextPageToken, listPage.mock.calls.length]).toEqual([450, "", 3]);
  expect(fromProtoDate(request.toDate)).toBe("2026-03-31");
});

/*
 * Checks the two request builders without a server: which filters and start day a listing asks
 * for, and that claiming carries the offer's etag and price or throws.
 */
import { create } from "@bufbuild/protobuf";
import { timestampDate } from "@bufbuild/protobuf/wkt";
import { expect, it } from "vitest";
import { MarketplaceClaimStatus, OrderSchema } from "#sdk/gen/orders/v1/order_pb";
import { buildClaimMarketplaceOrderRequest, capturedOrdersRequest } from "./claim-requests";

/**
 * Half an hour past midnight shows the rounding: the day starts at 00:00 on 31 January, and 30
 * days earlier is 1 January at 00:00, not 00:30.
 */
const halfPastMidnight = Date.parse("2026-01-31T00:30:00Z");

// A start day appears only when both flags are set; `includeFinished` alone changes nothing.
it.each([
  [{}, [MarketplaceClaimStatus.CLAIMED], undefined],
  [{ includeFinished: true }, [MarketplaceClaimStatus.CLAIMED], undefined],
  [{ includeAssigned: true }, [], undefined],
  [{ includeAssigned: true, includeFinished: true }, [], "2026-01-01T00:00:00.000Z"],
])("asks for the taken orders of %o", (filter, claimStatusFilter, since) => {
  const { finishedSince, ...request } = capturedOrdersRequest(filter, halfPastMidnight);
  expect(request).toEqual({ offset: 0, limit: 100, claimStatusFilter });
  expect(finishedSince && timestampDate(finishedSince as never).toISOString()).toBe(since);
});

it("takes an order only at a pay that it knows", () => {
  const offeredCarrierPrice = { amountCents: 9000n, currency: "EUR" };
  const offer = create(OrderSchema, { id: "o1", etag: "4", offeredCarrierPrice });
  expect(buildClaimMarketplaceOrderRequest("o1", offer)).toMatchObject({ id: "o1", etag: "4", offeredCarrierPrice });
  expect(() => buildClaimMarketplaceOrderRequest("o1", { ...offer, etag: "" })).toThrow(
    "The carrier offer is unavailable. Refresh the order.",
  );
});

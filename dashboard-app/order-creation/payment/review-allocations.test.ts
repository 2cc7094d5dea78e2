/*
 * Checks how a split of goods over the stops becomes request entries, and when it is ignored or
 * reported as faulty. The cases share one route and one item of 24, and the fingerprint ties each
 * split to that route.
 */
import { expect, it } from "vitest";
import { shipmentDetailsFromGoods } from "../rules/goods-lines";
import type { OrderStop } from "../rules/order-stop";
import { DEFAULT_SHIPMENT_ITEM } from "../rules/shipment-items";
import { hasReviewAllocationIssues, reviewAllocationBasis, reviewGoodsAllocationsRequest } from "./review-allocations";

const stop = (id: string, type: OrderStop["type"], more: Partial<OrderStop> = {}) => ({
  id,
  type,
  address: id,
  ...more,
});
const stops = [stop("a", "pickup"), stop("b", "stop", { activity: "unload" }), stop("c", "dropoff")];
const items = [{ ...DEFAULT_SHIPMENT_ITEM, id: "i", description: "Chairs", quantity: "24" }];
const shipmentDetails = shipmentDetailsFromGoods({ items });
const draft = { stops, ...(shipmentDetails && { shipmentDetails }) };
const fingerprint = reviewAllocationBasis(draft)?.fingerprint ?? "";
/**
 * The outer key 0 is the item, the inner keys are positions in `stops`. Quantities are sent in
 * thousandths, so "10" becomes 10_000n.
 */
const split = (texts: Record<string, string>) => ({ ...draft, goodsAllocations: { fingerprint, draft: { 0: texts } } });

it("sends a split only when it says more than the usual, and only for the route that it was made for", () => {
  const halves = split({ 2: "14", 1: "10", 0: "24" });
  expect(reviewGoodsAllocationsRequest(halves).map((entry) => Object.values(entry))).toEqual([
    [0, 0, 24_000n],
    [0, 1, 10_000n],
    [0, 2, 14_000n],
  ]);
  // Everything loaded at the first stop and unloaded at the last is the usual, so nothing is sent.
  expect(reviewGoodsAllocationsRequest(split({ 0: "24", 2: "24" }))).toEqual([]);
  const longer = { ...halves, stops: [...stops.slice(0, 2), stop("d", "stop"), stop("c", "dropoff")] };
  expect(reviewGoodsAllocationsRequest(longer)).toEqual([]);
  // Loading 24 but unloading 10 leaves 14 unplaced, which is an issue. The longer route no longer
  // fits the fingerprint, so its split is dropped without one.
  expect([halves, split({ 0: "24", 1: "10" }), longer].map(hasReviewAllocationIssues)).toEqual([false, true, false]);
});

it("offers no split without a stop that loads or unloads on the way", () => {
  expect(reviewAllocationBasis({ ...draft, stops: [stop("a", "pickup"), stop("c", "dropoff")] })).toBeNull();
});

/*
 * Works out how the goods of an order draft can be split among its stops, and turns a split that
 * the draft keeps into entries for the create request. Goods and stops are keyed by their
 * positions, and a fingerprint ties a kept split to the stops and goods it was made for. The
 * request and the issue check start from the same basis, so a split with an outdated fingerprint
 * counts for neither.
 */
import {
  type AllocationWaypoint,
  expectedLineMilli,
  goodsAllocationIssues,
  initialAllocationDraft,
  isDefaultAllocation,
  parseAllocationDraft,
} from "#app/orders/goods";
import type { OrderDraft } from "../rules/order-draft";
import { draftStopActivity } from "../rules/order-stop";
import { toRequestShipmentDetails } from "./create-order-request";

type SplitOrder = Pick<OrderDraft, "stops" | "shipmentDetails" | "goodsAllocations">;

/** The goods and stops of a draft, named by their positions; nothing where goods cannot be split. */
export function reviewAllocationBasis(draft: SplitOrder) {
  const goods = toRequestShipmentDetails(draft)?.lines ?? [];
  // The first and the last stop do not count here, so a draft with two stops has no basis whatever
  // its stops say.
  const hasActivities = draft.stops.slice(1, -1).some(({ activity }) => activity);
  if (goods.length === 0 || !hasActivities) return null;
  const waypoints = draft.stops.map(
    (stop, index): AllocationWaypoint => ({
      key: String(index),
      index,
      activity: draftStopActivity(stop),
      locked: false,
    }),
  );
  const lines = goods.map((line, index) => ({
    key: String(index),
    expectedMilli: expectedLineMilli(line),
    description: line.description,
    unit: line.unit,
    unitCode: line.unitCode,
  }));
  // Order matters: swapping two stops changes the text, so a split keyed by position is not
  // applied to the wrong stop. String also keeps JSON.stringify from throwing should quantityMilli
  // be a bigint.
  const fingerprint = JSON.stringify([
    draft.stops.map((stop) => [stop.id, draftStopActivity(stop)]),
    goods.map(({ description, quantity, quantityMilli }) => [description, quantity, String(quantityMilli)]),
  ]);
  const { goodsAllocations: kept } = draft;
  return {
    lines,
    waypoints,
    fingerprint,
    /** A split that was made for other stops or goods counts as none. */
    split: kept?.fingerprint === fingerprint ? kept.draft : undefined,
    begin: () => ({ fingerprint, draft: initialAllocationDraft(lines, waypoints, []) }),
  };
}

/** The split as the request that creates the order carries it. */
export function reviewGoodsAllocationsRequest(draft: SplitOrder) {
  const basis = reviewAllocationBasis(draft);
  if (!basis?.split) return [];
  const { entries } = parseAllocationDraft(basis.lines, basis.split);
  // A default split goes out as an empty list, just like no split at all.
  if (isDefaultAllocation(basis.lines, basis.waypoints, entries)) return [];
  return entries
    .map(({ line, waypoint, quantityMilli }) => ({
      lineIndex: Number(line),
      waypointIndex: Number(waypoint),
      quantityMilli,
    }))
    .sort((a, b) => a.waypointIndex - b.waypointIndex || a.lineIndex - b.lineIndex);
}

export function hasReviewAllocationIssues(draft: SplitOrder): boolean {
  const basis = reviewAllocationBasis(draft);
  return Boolean(basis?.split && goodsAllocationIssues(basis.lines, basis.waypoints, basis.split).length > 0);
}

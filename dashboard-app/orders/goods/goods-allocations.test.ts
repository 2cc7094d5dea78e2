/*
 * Pins down how a split of goods is judged, how quantities are read and written, and which text a
 * refused save gets. The split cases share one route of four stops and two kinds of goods, one
 * counted and one that moves as a whole. They pass typed texts through `goodsAllocationIssues`, so
 * parsing and validation are tested together.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { expect, it } from "vitest";
import { ErrorInfoSchema } from "#sdk/gen/google/rpc/error_details_pb";
import {
  type AllocationLine,
  type AllocationWaypoint,
  goodsAllocationIssues,
  initialAllocationDraft,
  isDefaultAllocation,
  parseAllocationDraft,
} from "./goods-allocations";
import { formatMilliQuantity, parseMilliQuantity, typedMilliQuantity } from "./milli-quantity";
import { goodsAllocationErrorKey } from "./order-allocations";

/**
 * 24 pieces, counted in thousandths.
 */
const chairs: AllocationLine = { key: "chairs", expectedMilli: 24_000n, description: "Chairs", unit: "pcs" };
/**
 * Zero makes this a line that moves as a whole.
 */
const piano: AllocationLine = { key: "piano", expectedMilli: 0n, description: "Piano", unit: "" };
/**
 * Gives `w0` load, `w1` unload, `w2` load and `w3` unload, so goods can be unloaded before a later
 * loading stop.
 */
const route: AllocationWaypoint[] = (["load", "unload", "load", "unload"] as const).map((activity, index) => ({
  key: `w${index}`,
  index,
  activity,
  locked: false,
}));

// Unloading 12 at `w1` is too early because 24 are loaded later. Unloading 30 when only 24 are
// ever loaded is not a matter of order, so it comes out as `UNBALANCED`.
it.each([
  ["a split that adds up", { w0: "24", w1: "10", w3: "14" }, undefined],
  ["nothing at all", {}, undefined],
  [
    "goods that leave before they come",
    { w1: "12", w2: "24", w3: "12" },
    { code: "UNLOAD_BEFORE_LOAD", waypoint: "w1" },
  ],
  ["more than there is", { w0: "30", w3: "30" }, { code: "OVER_ALLOCATED", loaded: 30_000n }],
  ["less than there is", { w0: "20", w3: "20" }, { code: "UNDER_ALLOCATED", loaded: 20_000n }],
  ["goods that stay on board", { w0: "24", w3: "20" }, { code: "UNBALANCED", loaded: 24_000n, unloaded: 20_000n }],
  ["more unloaded than ever loaded", { w0: "24", w3: "30" }, { code: "UNBALANCED", unloaded: 30_000n }],
  ["letters", { w0: "many", w3: "24" }, { code: "QUANTITY_INVALID", waypoint: "w0" }],
])("of counted goods, %s", (_name, texts, issue) => {
  const [found] = goodsAllocationIssues([chairs], route, { chairs: texts });
  // An undefined `issue` demands that nothing was found. Otherwise only the listed fields are
  // compared, so the cases can leave out `line`.
  expect(found).toEqual(issue && expect.objectContaining(issue));
});

it.each([
  ["loaded twice", { w0: "whole", w2: "whole", w3: "whole" }, "WHOLE_LINE_SPLIT"],
  ["unloaded first", { w1: "whole", w2: "whole" }, "UNLOAD_BEFORE_LOAD"],
  ["nowhere", {}, "LINE_UNALLOCATED"],
])("a line that moves as a whole, %s", (_name, texts, code) => {
  // The chairs are split correctly and add no issue. They also keep the entries from being empty,
  // without which a piano that goes nowhere would not be reported.
  const draft = { piano: texts, chairs: { w0: "24", w3: "24" } };
  expect(goodsAllocationIssues([piano, chairs], route, draft).map((issue) => issue.code)).toEqual([code]);
});

it("begins with the whole way and knows it again", () => {
  const lines = [chairs, piano, { ...chairs, key: "oil", expectedMilli: 2_500n }];
  // With nothing stored, each line is loaded at `w0` and unloaded at `w3`.
  const draft = initialAllocationDraft(lines, route, []);
  expect(draft.oil).toEqual({ w0: "2.5", w3: "2.5" });
  const { entries } = parseAllocationDraft(lines, draft);
  expect(isDefaultAllocation(lines, route, entries)).toBe(true);
  // Three lines with two ends make six entries; five are no longer the default.
  expect(isDefaultAllocation(lines, route, entries.slice(1))).toBe(false);
});

// A comma counts as a decimal point here, whatever the language. Only the first one is replaced,
// so a second makes the text unreadable, as does a fourth decimal.
it.each([
  ["12,5", 12_500n],
  ["12.", 12_000n],
  ["1,234", 1_234n],
  ["1.2345", null],
  ["1,234,5", null],
])("reads %s as %s thousandths", (text, milli) => {
  expect(parseMilliQuantity(text)).toBe(milli);
});

it.each([
  ["1.200", "de", 1_200_000n],
  ["1.200", "en", 1_200n],
  ["1.200,5", "de", 1_200_500n],
  ["-3", "de", null],
  ["viele", "de", null],
])("reads %s as it is typed in %s", (typed, locale, milli) => {
  expect(typedMilliQuantity(typed, locale)).toBe(milli);
});

it("writes quantities without idle zeros", () => {
  // Only zeros at the end go: 1050 has the decimals "050" and keeps "05".
  expect([1_000n, 1_050n, 12_500n].map((milli) => formatMilliQuantity(milli))).toEqual(["1", "1.05", "12.5"]);
});

// A known reason decides before the code does, and `line_id` tells `invalidLine` from `invalid`.
// Without a reason the code decides, and codes with no text of their own become `saveFailed`.
it.each([
  [Code.FailedPrecondition, "GOODS_ALLOCATION_WAYPOINT_REACHED", {}, "reached"],
  [Code.InvalidArgument, "GOODS_ALLOCATION_UNBALANCED", { line_id: "l1" }, "invalidLine"],
  [Code.InvalidArgument, "GOODS_ALLOCATION_UNBALANCED", {}, "invalid"],
  [Code.Aborted, "", {}, "stale"],
  [Code.Unimplemented, "", {}, "unavailable"],
  [Code.Unavailable, "", {}, "saveFailed"],
])("maps a refusal %s %s to its text", (code, reason, metadata, key) => {
  const info = reason
    ? [{ desc: ErrorInfoSchema, value: { reason, metadata: metadata as Record<string, string> } }]
    : [];
  expect(goodsAllocationErrorKey(new ConnectError("refused", code, undefined, info))).toBe(key);
});

/*
 * Checks the order of cases and of timeline events, including entries without a date, and the
 * lookup of timeline keys.
 */
import { timestampFromMs } from "@bufbuild/protobuf/wkt";
import { expect, it } from "vitest";
import { OrderIssueSupportStatus } from "#sdk/gen/orders/v1/order_pb";
import { caseTimelineKey, sortSupportCases, visibleCaseTimeline } from "./support-cases";

const { SUBMITTED, RESOLVED, CLOSED, UNDER_REVIEW } = OrderIssueSupportStatus;
/**
 * Days counted from the Unix epoch; only their order matters here.
 */
const at = (day: number) => timestampFromMs(day * 86_400_000);

it("puts open cases first, each group with the newest first", () => {
  // "last month" has only a creation time and still comes before the undated case, which counts as
  // time 0. "solved today" is the newest of all, yet stays below the open cases.
  const cases = [
    { id: "solved today", supportStatus: RESOLVED, updatedAt: at(30) },
    { id: "without a time", supportStatus: SUBMITTED },
    { id: "last month", supportStatus: SUBMITTED, createdAt: at(1) },
    { id: "closed before", supportStatus: CLOSED, updatedAt: at(29) },
    { id: "changed since", supportStatus: UNDER_REVIEW, createdAt: at(1), updatedAt: at(20) },
  ];
  expect(sortSupportCases(cases).map(({ id }) => id)).toEqual([
    "changed since",
    "last month",
    "without a time",
    "solved today",
    "closed before",
  ]);
});

it("tells what happened to a case from its beginning, without what is for support alone", () => {
  // The undated event also counts as 0 and therefore comes first.
  const events = [
    { id: "late", occurredAt: at(3), visibleToUser: true },
    { id: "hidden", occurredAt: at(1), visibleToUser: false },
    { id: "early", occurredAt: at(2), visibleToUser: true },
    { id: "undated", visibleToUser: true },
  ];
  expect(visibleCaseTimeline(events).map(({ id }) => id)).toEqual(["undated", "early", "late"]);
  // Every plain object inherits `toString`, so a lookup without the own-key check would return a
  // function.
  expect(caseTimelineKey("toString")).toBeUndefined();
});

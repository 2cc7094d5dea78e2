/*
 * Checks how chats are grouped by day and how their age is worded, and then what the SDK accepts
 * as a title, a list of chats and a view of the board. The dates are built in local time around
 * one fixed `now`, because the grouping starts its days at local midnight.
 */
import { expect, it } from "vitest";
import { agentSurfaceContextSchema, agentThreadListSchema, normalizeAgentThreadTitle } from "#sdk/agent";
import { agentThreadAge, groupAgentThreads } from "./thread-groups";

/**
 * Months count from zero, so this is 10 March 2026, 15:00 local time.
 */
const now = new Date(2026, 2, 10, 15);
const at = (day: number, ...time: number[]) => new Date(2026, 2, day, ...(time as [number])).toISOString();

it.each([
  [{ updatedAt: at(10, 0) }, "today"],
  [{ updatedAt: at(9, 23, 59, 59) }, "yesterday"],
  [{ updatedAt: at(3, 0) }, "last7"],
  [{ updatedAt: at(2, 23, 59, 59) }, "older"],
  [{ updatedAt: "soon" }, "older"],
  [{ updatedAt: "soon", pinned: true }, "pinned"],
])("puts %o under %s", (thread, group) => {
  expect(groupAgentThreads([{ pinned: false, ...thread }], now).map((entry) => entry.group)).toEqual([group]);
});

// Every unit is rounded from the one below it: 3570 seconds are 59.5 minutes, which round to 60
// and so become 1 hour.
it.each([
  [-5, "now", 0],
  [59, "now", 0],
  [89, "minute", 1],
  [90, "minute", 2],
  [3570, "hour", 1],
  [23.5 * 3600, "day", 1],
  [6.5 * 86_400, "week", 1],
])("calls %d seconds %s %d", (seconds, unit, count) => {
  expect(agentThreadAge(new Date(now.getTime() - seconds * 1000).toISOString(), now.getTime())).toEqual({
    unit,
    count,
  });
});

// A truck takes two UTF-16 units, so 80 of them have a `length` of 160 and still pass: the limit
// does not count units.
it.each([
  ["  Open \n orders ", "Open orders"],
  ["🚚".repeat(80), "🚚".repeat(80)],
  ["🚚".repeat(81), null],
  ["a\u0007", null],
  [" ", null],
])("keeps the title %j as %j", (text, title) => {
  expect(normalizeAgentThreadTitle(text)).toBe(title);
});

it("counts the chats that wait where the platform does not", () => {
  const thread = { id: "a", title: "", lastMessagePreview: "", createdAt: at(1), updatedAt: at(1), expiresAt: at(1) };
  const threads = [{ ...thread, pendingApprovalCount: 2, executionMode: "turbo" }, thread];
  const list = agentThreadListSchema.parse({ threads });
  // Two pending approvals make one waiting chat, and the unknown mode "turbo" is read as "ask".
  expect(list).toMatchObject({ attentionCount: 1, threads: [{ executionMode: "ask", attentionCount: 1 }, {}] });
  expect(agentThreadListSchema.safeParse({ threads: Array.from({ length: 21 }, () => thread) }).success).toBe(false);
});

it.each([{ visibleOrderIds: Array.from({ length: 501 }, String) }, { mapCenter: { lat: 91, lng: 0 } }, { more: 1 }])(
  "refuses a view with %o",
  (change) => {
    const view = {
      selectedOrderId: null,
      selectedDriverId: null,
      mapCenter: null,
      visibleOrderIds: [],
      visibleDriverIds: [],
    };
    // The unchanged view must pass first, so that a refusal can only come from the one change.
    expect(agentSurfaceContextSchema.safeParse(view).success).toBe(true);
    expect(agentSurfaceContextSchema.safeParse({ ...view, ...change }).success).toBe(false);
  },
);

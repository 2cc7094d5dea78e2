/*
 * Checks with two tables which view a page ends up in and which address leads to another view. In
 * the first, the usual view steps in when the request is missing, unknown or switched off, and the
 * workspace when the usual view is off too.
 */
import { expect, it } from "vitest";
import { type DispatchView, dispatchViewHref, resolveDispatchView } from "./dispatch-views";

it.each<[string | null, DispatchView, boolean, boolean, DispatchView]>([
  ["kanban", "workspace", true, true, "kanban"],
  ["kanban", "workspace", false, true, "workspace"],
  ["scheduler", "workspace", true, false, "workspace"],
  [null, "scheduler", true, true, "scheduler"],
  [null, "scheduler", true, false, "workspace"],
  ["workspace", "scheduler", true, true, "workspace"],
  ["timeline", "kanban", true, true, "kanban"],
])("asked for %s on a page for the %s, kanban %s, schedule %s: %s", (requested, usual, kanban, scheduler, view) => {
  expect(resolveDispatchView(requested, usual, kanban, scheduler)).toBe(view);
});

// The third row leaves the board for the schedule: the path changes, `view` and `group` go, and
// `orderId` stays.
it.each<[string, DispatchView, string]>([
  ["/de/fleet/calendar", "workspace", "/de/fleet/dispatch"],
  ["/de/fleet/calendar?view=scheduler", "kanban", "/de/fleet/dispatch?view=kanban"],
  ["/de/fleet/dispatch?view=kanban&group=status&orderId=1", "scheduler", "/de/fleet/calendar?orderId=1"],
  ["/de/fleet/dispatch?group=status", "kanban", "/de/fleet/dispatch?group=status&view=kanban"],
])("leads from %s to the %s: %s", (from, view, to) => {
  // Without a question mark `search` is undefined, which gives empty parameters.
  const [path = "", search] = from.split("?");
  expect(dispatchViewHref(path, new URLSearchParams(search), view)).toBe(to);
});

/*
 * Checks that a target from the host becomes an address in the language and workspace of the open
 * page.
 */
import { expect, it } from "vitest";
import type { DesktopNavigationTarget } from "#sdk/bridge";
import { resolveNativeNavigationHref } from "./native-navigation";

/**
 * The slash in the id shows that it is encoded, as `a%2Fb`, and cannot add a path segment.
 */
const order: DesktopNavigationTarget = { type: "order", orderId: "a/b" };
const section = (name: "inbox" | "new-order" | "orders" | "settings"): DesktopNavigationTarget => ({
  type: "section",
  section: name,
});

// Within the driver pages sections stay there, but an order leads out to the fleet's list. The
// unsupported "xx" falls back to "de".
it.each([
  ["/en/fleet/driver/assignments", order, "/en/fleet/orders?orderId=a%2Fb"],
  ["/en/fleet/driver/assignments", section("orders"), "/en/fleet/driver/assignments"],
  ["/en/fleet/driver/assignments", section("inbox"), "/en/fleet/driver"],
  ["/xx/settings", section("settings"), "/de/settings"],
  ["/en/orders", section("new-order"), "/en/order"],
  ["/en/fleet/dispatch", section("new-order"), "/en/fleet/orders"],
  ["/en/business", { type: "conversation", conversationId: "c 1" }, "/en/business/inbox?conversationId=c%201"],
  ["/en", { type: "mission", campaignId: "m" }, "/en/promotions?section=missions&mission=m"],
] as const)("from %s, %j leads to %s", (path, target, href) => {
  expect(resolveNativeNavigationHref(target, path)).toBe(href);
});

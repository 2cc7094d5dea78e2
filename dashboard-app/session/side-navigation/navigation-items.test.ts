/*
 * Pins down when an entry counts as open: by its id wherever the path leads, or by a path that
 * ends at a whole segment, so "/business" covers "/business/orders" but not "/business-booking".
 */
import { expect, it } from "vitest";
import { isActiveEntry } from "./navigation-items";

it.each([
  [{ id: "billing", href: "/business/billing" }, "/de/business/billing/x", true],
  [{ id: "settings" }, "/de/business/billing/x", true],
  [{ id: "home", href: "/business" }, "/business-booking", false],
  [{ id: "home", href: "/business" }, "/en/business/orders?status=completed", true],
  [{ id: "missions", href: "/business/promotions?section=missions" }, "/business/promotions/", true],
  [{ id: "start", href: "/" }, "/de", true],
])("%o on %s is open: %s", (entry, pathname, isActive) => {
  expect(isActiveEntry(entry, { activeId: "settings", pathname })).toBe(isActive);
});

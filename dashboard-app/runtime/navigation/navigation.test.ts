/*
 * Pins the rules for addresses: which values count as internal pages, how a written link gets its
 * language, and where an account may return to. The functions are called directly with plain
 * strings, without a router or a browser page. Most tables pair an input with the exact address
 * expected, so a change in normalizing shows up here.
 */
import { expect, it } from "vitest";
import {
  accountTypeForPath,
  buildAccountSelectPath,
  isInternalHref,
  resolveDashboardHref,
  sanitizeReturnTo,
  stripLocalePrefix,
} from "./index";

// URL parsing reads a backslash as a slash and drops tabs, so those two rows would name another
// host. "/.//" keeps the origin but leaves a path that begins with "//", which needs its own
// check.
it.each([
  ["/a?b=1#c", "/a?b=1#c"],
  ["/a/../b", "/b"],
  ["//evil.example", null],
  ["/\\evil.example", null],
  ["/\t/evil.example", null],
  ["/.//evil.example", null],
  ["https://evil.example/", null],
  ["orders", null],
  [7, null],
])("takes %j as the page %j", (value, page) => {
  expect(isInternalHref(value)).toBe(page);
});

const billing = "/de/business/billing?tab=wallet#x";

// A relative "orders" replaces the last segment, "billing". A language already in the link stays
// unless one is passed explicitly, and "?a=1" keeps the current path with its language even then.
// "/orders" as the current page names no language, so the default "en" applies.
it.each([
  [billing, "?tab=invoices", undefined, "/de/business/billing?tab=invoices"],
  [billing, "#top", undefined, "/de/business/billing?tab=wallet#top"],
  [billing, "orders", undefined, "/de/business/orders"],
  [billing, "/orders/", undefined, "/de/orders"],
  [billing, "/en/orders", undefined, "/en/orders"],
  [billing, "/", undefined, "/de"],
  [billing, "/de/orders", "tr", "/tr/orders"],
  [billing, "/de", "tr", "/tr"],
  [billing, "?a=1", "tr", "/de/business/billing?a=1"],
  ["/orders", "/settings", undefined, "/en/settings"],
  [billing, "TEL:+49221", undefined, "TEL:+49221"],
  [billing, "//trovela.example", undefined, "//trovela.example"],
])("leads from %s by %s (language %s) to %s", (current, href, locale, target) => {
  expect(resolveDashboardHref(current, href, locale)).toBe(target);
});

// The scheme is lowercased before it is compared, hence "file:" in the message.
it("refuses what no link may open", () => {
  expect(() => resolveDashboardHref("/de", "FILE:///etc/passwd")).toThrow(
    'Unsupported dashboard navigation protocol "file:"',
  );
  expect(() => resolveDashboardHref("/de", "/orders", "xx")).toThrow('Unsupported dashboard locale "xx"');
});

// "/deals" begins with "/de" but stays whole, because a code counts only when a slash or the end
// follows it.
it.each([
  ["/sr-Latn/x", "/x"],
  ["/de", "/"],
  ["/deals", "/deals"],
  ["", "/"],
])("reads %s without its language as %s", (path, bare) => {
  expect(stripLocalePrefix(path)).toBe(bare);
});

// "/de/orders" implies no account type, which suits personal accounts only, while the bare "/de"
// counts as personal. Invitations are open to every type.
it.each([
  ["business", "/de/business/orders?x=1", true],
  ["business", "/de/fleet", false],
  ["business", "/de/orders", false],
  ["business", "/de/onboarding/business", false],
  ["business", "/de/account-select", false],
  ["business", "/de/business/here", false],
  ["business", "/de/accept-invitation/i1", true],
  ["business", "/\\evil.example/business", false],
  ["personal", "/de/orders", true],
  ["personal", "/de", true],
  ["personal", "/de/driver/jobs", false],
  ["fleet", "/de", false],
] as const)("lets a %s account return to %s: %s", (accountType, returnTo, allowed) => {
  // The fixed currentPath is what turns down "/de/business/here": returning there would lead to
  // the same page again.
  const target = { returnTo, locale: "de", accountType, fallbackPath: "/start", currentPath: "/de/business/here" };
  expect(sanitizeReturnTo(target)).toBe(allowed ? returnTo : "/start");
});

it.each([
  ["/de/claim/abc", "business"],
  ["/partner-invite/t", "fleet"],
  ["/en/onboarding/private", "personal"],
  ["/en/onboarding/robot", null],
])("finds in %s the account type %s", (path, type) => {
  expect(accountTypeForPath(path)).toBe(type);
});

it("builds the address of the account selection", () => {
  expect(buildAccountSelectPath()).toBe("/account-select");
  expect(buildAccountSelectPath({ locale: "de", mode: "select", returnTo: "//evil.example" })).toBe(
    "/de/account-select?mode=select",
  );
  // The slash and 2047 letters make exactly 2048 characters, the longest returnTo that is kept;
  // one more and it is dropped without an error. The comparison leaves out the slash, which the
  // query writes as %2F.
  const longest = `/${"a".repeat(2047)}`;
  expect(buildAccountSelectPath({ returnTo: longest })).toContain(longest.slice(1));
  expect(buildAccountSelectPath({ returnTo: `${longest}a` })).toBe("/account-select");
  expect(() => buildAccountSelectPath({ organizationId: "a.b" })).toThrow("Organization ID is invalid");
});

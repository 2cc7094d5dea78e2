/*
 * Checks the link builders, the origin resolvers and the parser of the calculator's path against
 * literal results. Cases that depend on the page's address stub the global location first, and a
 * hook removes the stub after each test. The expected origins hold only without a runtime
 * configuration or a build setting for them, as either would win over the page's address.
 */
import { afterEach, describe, expect, it, vi } from "vitest";
import { parseEarningsCalculatorReturn } from "./earnings-calculator-return";
import {
  buildHelpCenterUrl,
  buildPlatformAppLink,
  buildReferralInviteLink,
  platformDashboardUrl,
} from "./platform-links";
import { resolveAuthOrigin, resolveDashboardOrigin, resolveWebOrigin } from "./public-origins";

const site = "https://www.trovela.example";

// Path segments are percent-encoded, so "a/b" becomes "a%2Fb", while the query turns the space of
// "p 1" into "+". A parameter without a value is left out, as the language is in the order
// execution link.
it.each([
  [
    { type: "driver-referral", referralCode: "a/b", programKey: "p 1", accountType: "driver" },
    "/app/driver/refer/a%2Fb?program=p+1&type=driver",
  ],
  [{ type: "fleet-join", token: "t", locale: "de" }, "/app/driver/fleet-join?token=t&lang=de"],
  [{ type: "order-execution", token: "t" }, "/app/driver/order-execution?token=t"],
  [
    { type: "fleet-membership-invite", inviteId: "i", locale: "en" },
    "/app/driver/accept-membership-invite?inviteId=i&surface=driver&lang=en",
  ],
] as const)("app link %j", (request, path) => {
  expect(buildPlatformAppLink({ app: "driver", ...request })).toBe(site + path);
});

// The cast takes an unknown type past the compiler, so that it reaches the default branch of the
// switch.
it.each([
  ["customer-referral", "referralCode is required for referral links"],
  ["business-membership-invite", "inviteId is required for membership invite links"],
  ["fleet-join", "token is required for fleet join links"],
  ["order-execution", "token is required for order execution links"],
  ["newsletter" as "fleet-join", "Unknown link type: newsletter"],
] as const)("refuses a %s link that leads nowhere", (type, problem) => {
  expect(() => buildPlatformAppLink({ app: "customer", type })).toThrow(problem);
});

// "de-AT" counts as German and "pl" falls back to English. The code loses its outer space before
// encoding, and the given origin both its closing slashes.
it("invites over the web site in the language of the inviting user", () => {
  const invite = { mode: "web", referralCode: "AB 1 ", programKey: "p", locale: "de-AT" } as const;
  expect(buildReferralInviteLink(invite)).toBe(`${site}/de/refer/AB%201?program=p`);
  expect(buildReferralInviteLink({ ...invite, webOrigin: "https://x.example//", locale: "pl" })).toBe(
    "https://x.example/en/refer/AB%201?program=p",
  );
});

afterEach(() => vi.unstubAllGlobals());

it("leads from the desktop to the public sites", () => {
  vi.stubGlobal("location", { href: "trovela-dashboard://app/de" });
  expect(buildHelpCenterUrl("de", "/delivery-fleet")).toBe(`${site}/de/help/delivery-fleet`);
  expect(platformDashboardUrl("/de/orders?id=1")).toBe("https://dashboard.trovela.example/de/orders?id=1");
  // The first path lacks the leading slash. The other two have it but resolve to another host,
  // because URL parsing reads a backslash like a slash here.
  for (const path of ["orders", "//evil.example", "/\\evil.example"]) {
    expect(() => platformDashboardUrl(path)).toThrow("requires an internal path");
  }
});

// Each row expects the dashboard, auth and web origins in this order. A local page leads to the
// fixed development ports, whatever its own port is.
describe("public origins", () => {
  it.each([
    ["trovela-dashboard://app/de", [`https://dashboard.trovela.example`, `https://auth.trovela.example`, site]],
    ["http://localhost:5173/de", ["http://localhost:3000", "http://localhost:3002", "http://localhost:3005"]],
    ["https://dashboard.x.example/de", ["https://dashboard.x.example", "https://auth.x.example", "https://x.example"]],
    ["https://auth.x.example/", ["https://dashboard.x.example", "https://auth.x.example", "https://x.example"]],
  ])("seen from %s", (href, origins) => {
    vi.stubGlobal("location", { href });
    expect([resolveDashboardOrigin(), resolveAuthOrigin(), resolveWebOrigin()]).toEqual(origins);
  });
});

describe("coming from the earnings calculator", () => {
  const query = "source=earnings-calculator&workCity=K%C3%B6ln&vehicleTypeId=van_l&vehicleName=Transporter";
  const chosen = { city: "Köln", vehicleTypeId: "van_l", vehicleName: "Transporter" };

  // The 121 added letters lengthen the vehicle name, the last parameter, from 11 to 132
  // characters, over its limit of 120.
  it.each([
    [`/de/driver/jobs?${query}`, "driver", { accountType: "driver", ...chosen }],
    [`/sr-Latn/fleet/dispatch?${query}`, "fleet", { accountType: "fleet", ...chosen }],
    [`/de/fleet/dispatch?${query}`, "driver", null],
    [`/de/fleet/dispatch?${query}#top`, "fleet", null],
    [`/de/fleet/dispatch?${query.replace("earnings", "price")}`, "fleet", null],
    [`/de/driver/jobs?${query.replace("van_l", "van%20l")}`, "driver", null],
    [`/de/driver/jobs?${query}${"x".repeat(121)}`, "driver", null],
    [`//evil.example/driver/jobs?${query}`, "driver", null],
    [`/de/driver/jobs?${query}`, "business", null],
  ])("%s for a %s account", (path, accountType, expected) => {
    expect(parseEarningsCalculatorReturn(path, accountType)).toEqual(expected);
  });
});

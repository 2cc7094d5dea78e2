import { afterAll, beforeAll, expect, it } from "vitest";
import type { DesktopBridge } from "#sdk/bridge";
import { type OpenDashboard, openDashboard, signIn } from "../support/open-dashboard";

declare const trovela: DesktopBridge;
/** The router that the page itself uses. */
declare const __TSR_ROUTER__: {
  routesById: Record<string, { fullPath: string }>;
  navigate(target: { href: string }): Promise<void>;
  state: { location: { pathname: string }; matches: { status: string; routeId: string }[] };
};

let dashboard: OpenDashboard;

beforeAll(async () => {
  dashboard = await openDashboard();
});
afterAll(() => dashboard?.close());

/** Opens every address of the route tree, and says where each one ended. */
const walkRouteTree = () =>
  dashboard.page.evaluate(async () => {
    const ends: { routeId: string; path: string; end: string; failed: boolean }[] = [];
    for (const [routeId, { fullPath }] of Object.entries(__TSR_ROUTER__.routesById)) {
      if (!fullPath.startsWith("/$locale/") || fullPath.endsWith("/") || routeId.includes("/sign-in")) continue;
      const path = fullPath.replace("/$locale", "").replace(/\{-\$\w+\}|\$\w*/g, "some-id");
      await __TSR_ROUTER__.navigate({ href: `/en${path}` });
      const { location, matches } = __TSR_ROUTER__.state;
      const failed = matches.some(({ status }) => status !== "success");
      ends.push({ routeId, path, end: location.pathname.slice(3) || "/", failed });
    }
    return ends;
  });

const workspaceOf = (routeId: string) => /\/_protected\/(\w+)/.exec(routeId)?.[1];

/** What leads on by design; the first pattern that fits a path decides. */
type Ways = [path: RegExp, end: string][];

// Pages that the desktop switches off lead to where the fleet begins, and so do the driver's pages for who never drives.
const fleetControl: Ways = [[/^\/fleet(\/(ai|calendar|driver).*)?$/, "/fleet/platform"]];
const noInvoices: Ways = [[/^\/fleet\/invoices/, "/fleet/access-denied"]];
const business: Ways = [[/^\/business\/(operations|order)$/, "/business"]];

it.each<{ person: string; workspace: "_personal" | "business" | "driver" | "fleet"; ways: Ways }>([
  { person: "jana.hoffmann", workspace: "_personal", ways: [[/^\/order$/, "/"]] },
  { person: "karsten.bergmann", workspace: "business", ways: business },
  { person: "miriam.vogt", workspace: "business", ways: [[/\/billing$/, "/business"], ...business] },
  {
    person: "sabine.kessler",
    workspace: "fleet",
    ways: [[/^\/onboarding\/fleet/, "/fleet/platform"], ...fleetControl],
  },
  { person: "tobias.arndt", workspace: "fleet", ways: [...noInvoices, ...fleetControl] },
  {
    person: "anton.weber",
    workspace: "fleet",
    ways: [...noInvoices, [/^\/fleet(?!\/(driver\/|access-denied))/, "/fleet/driver/assignments"]],
  },
  { person: "emre.yildiz", workspace: "driver", ways: [[/^\/driver$/, "/driver/jobs"]] },
])("opens every address for $person or leads elsewhere", async ({ person, workspace, ways }) => {
  const { application, page } = dashboard;
  await signIn(application, page, `${person}@trovela.example`);
  await page.waitForURL(({ pathname }) => !pathname.endsWith("/sign-in"));
  const ends = await walkRouteTree();

  const expected = ends.map(({ routeId, path }) => {
    // Pages for developers are not part of the application.
    if (path.startsWith("/dev")) return `${path} fails`;
    const asked = workspaceOf(routeId);
    if (asked && asked !== workspace) return `${path} → /account-select`;
    return `${path} → ${ways.find(([pattern]) => pattern.test(path))?.[1] ?? path}`;
  });
  expect(ends.map(({ path, end, failed }) => (failed ? `${path} fails` : `${path} → ${end}`))).toEqual(expected);

  const browser = await application.systemBrowser();
  await browser.context().clearCookies({ domain: "127.0.0.1" });
  await browser.close();
  await page.evaluate(() => __TSR_ROUTER__.navigate({ href: "/en/account-profile" }));
  await page.evaluate(() => trovela.auth.signOut());
  await page.waitForURL("**/en/sign-in?returnTo=%2Fen%2Faccount-profile");
});

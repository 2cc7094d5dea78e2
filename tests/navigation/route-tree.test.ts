import { afterAll, afterEach, beforeAll, expect, it } from "vitest";
import type { DesktopBridge } from "#sdk/bridge";
import { type OpenDashboard, openDashboard, signIn } from "../support/open-dashboard";

declare const trovela: DesktopBridge;
type Match = { pathname: string; status: string };
/** The router that the page itself uses. */
declare const __TSR_ROUTER__: {
  routesById: Record<string, { fullPath: string }>;
  preloadRoute(target: { href: string }): Promise<Match[] | undefined>;
  navigate(target: { href: string }): Promise<void>;
  state: { matches: Match[] };
};

let dashboard: OpenDashboard;

beforeAll(async () => {
  dashboard = await openDashboard();
});
afterEach(async () => {
  const { application, page } = dashboard;
  const browser = await application.systemBrowser();
  await browser.context().clearCookies({ domain: "127.0.0.1" });
  await browser.close();
  await page.evaluate(() => __TSR_ROUTER__.navigate({ href: "/en/account-profile" }));
  await page.evaluate(() => trovela.auth.signOut());
  await page.waitForURL("**/en/sign-in?returnTo=%2Fen%2Faccount-profile");
});
afterAll(() => dashboard?.close());

/** Asks the guards of every address where it leads, and opens each page that may be opened. */
const walkRouteTree = () =>
  dashboard.page.evaluate(async () => {
    const ends: { routeId: string; path: string; end: string }[] = [];
    for (const [routeId, { fullPath }] of Object.entries(__TSR_ROUTER__.routesById)) {
      if (!fullPath.startsWith("/$locale/") || fullPath.endsWith("/") || routeId.includes("/sign-in")) continue;
      const path = fullPath.replace("/$locale", "").replace(/\{-\$\w+\}|\$\w*/g, "some-id");
      const pathname = `/en${path}`;
      // Left alone, the choice of a workspace leads on by itself.
      const href = path === "/account-select" ? `${pathname}?mode=select` : pathname;
      let matches = await __TSR_ROUTER__.preloadRoute({ href });
      if (matches?.at(-1)?.pathname === pathname) {
        await __TSR_ROUTER__.navigate({ href });
        matches = __TSR_ROUTER__.state.matches;
      }
      const hasFailed = !matches || matches.some(({ status }) => status !== "success");
      const end = matches?.at(-1)?.pathname.replace(/\/$/, "").slice("/en".length) || "/";
      ends.push({ routeId, path, end: hasFailed ? "failure" : end });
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
    ways: [[/^\/(onboarding\/fleet|fleet\/access-denied)/, "/fleet/platform"], ...fleetControl],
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
    if (path.startsWith("/dev")) return `${path} → failure`;
    const asked = workspaceOf(routeId);
    if (asked && asked !== workspace) return `${path} → /account-select`;
    return `${path} → ${ways.find(([pattern]) => pattern.test(path))?.[1] ?? path}`;
  });
  expect(ends.map(({ path, end }) => `${path} → ${end}`)).toEqual(expected);
});

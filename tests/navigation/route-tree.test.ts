import { beforeAll, expect, it } from "vitest";
import type { OrganizationRole } from "#auth-config";
import { sharedDashboard } from "../support";

type Match = { pathname: string; status: string };
/** The router that the page itself uses. */
declare const __TSR_ROUTER__: {
  options: { context: { platform: { auth: { switchOrganization(id: string): Promise<void> } } } };
  routesById: Record<string, { fullPath: string }>;
  preloadRoute(target: { href: string }): Promise<Match[] | undefined>;
  navigate(target: { href: string }): Promise<void>;
  state: { matches: Match[] };
};

/** A page that one member can open is not opened again by the next. */
const openedPages: string[] = [];

const dashboard = sharedDashboard({ signedInAs: "nora.lindner@trovela.example" });
beforeAll(() => dashboard().page.waitForURL("**/en/account-select?*"));

/** Gives the user one organization and one role in it. */
async function become(organizationId: string, role: OrganizationRole): Promise<void> {
  const { page, platform } = dashboard();
  const userId = "user-nora";
  const { member } = platform.accounts;
  const known = member.findIndex((row) => row.userId === userId);
  if (known >= 0) member.splice(known, 1);
  member.push({ id: `${userId}-${organizationId}-${role}`, organizationId, userId, role, createdAt: new Date() });
  await page.evaluate(async (id) => {
    // A page of a workspace would lead on by itself.
    await __TSR_ROUTER__.navigate({ href: "/en/account-profile" });
    await __TSR_ROUTER__.options.context.platform.auth.switchOrganization(id);
  }, organizationId);
}

/** Asks the guards of all addresses at once where they lead, then opens the pages that nobody has opened yet. */
const walkRouteTree = () =>
  dashboard().page.evaluate(async (opened) => {
    const addresses = Object.entries(__TSR_ROUTER__.routesById).flatMap(([routeId, { fullPath }]) => {
      if (!fullPath.startsWith("/$locale/") || fullPath.endsWith("/") || routeId.includes("/sign-in")) return [];
      const path = fullPath.replace("/$locale", "").replace(/\{-\$\w+\}|\$\w*/g, "some-id");
      // Left alone, the choice of a workspace leads on by itself.
      return { routeId, path, href: `/en${path}${path === "/account-select" ? "?mode=select" : ""}` };
    });
    const endOf = (matches: Match[] | undefined) => {
      const hasFailed = !matches || matches.some(({ status }) => status !== "success");
      return hasFailed ? "failure" : matches.at(-1)?.pathname.replace(/\/$/, "").slice("/en".length) || "/";
    };
    const ends = await Promise.all(
      addresses.map(async ({ routeId, path, href }) => {
        return { routeId, path, href, end: endOf(await __TSR_ROUTER__.preloadRoute({ href })) };
      }),
    );
    for (const page of ends) {
      if (page.end !== page.path || opened.includes(page.routeId)) continue;
      await __TSR_ROUTER__.navigate({ href: page.href });
      page.end = endOf(__TSR_ROUTER__.state.matches);
    }
    return ends;
  }, openedPages);

/** A link to an order opens it in whichever workspace is active. */
const isOrderLink = (path: string) => path.startsWith("/o/");
const workspaceOf = (routeId: string) => /\/_protected\/(\w{2,})/.exec(routeId)?.[1];

/** What leads on by design; the first pattern that fits a path decides. */
type Ways = [path: RegExp, end: string][];

// Pages that the desktop switches off lead to where the fleet begins, and so do the driver's pages for who never drives.
const fleetControl: Ways = [
  [/^\/fleet(\/(ai|calendar|driver).*)?$/, "/fleet/platform"],
  [/^\/fleet\/promotions$/, "/fleet/fleet"],
];
const noInvoices: Ways = [[/^\/fleet\/invoices/, "/fleet/access-denied"]];
const business: Ways = [[/^\/business\/(operations|order)$/, "/business"]];

type Member = {
  role: OrganizationRole;
  organization: string;
  workspace: "_personal" | "business" | "driver" | "fleet";
  orders: string;
  ways: Ways;
};

// Each in another organization than the one before, so that there is something to switch.
it.each<Member>([
  {
    role: "owner",
    organization: "org-hoffmann",
    workspace: "_personal",
    orders: "/orders",
    ways: [[/^\/order$/, "/"]],
  },
  { role: "owner", organization: "org-bergmann", workspace: "business", orders: "/business/orders", ways: business },
  {
    role: "owner",
    organization: "org-rheinland",
    workspace: "fleet",
    orders: "/fleet/orders",
    ways: [[/^\/(onboarding\/fleet|fleet\/access-denied)/, "/fleet/platform"], ...fleetControl],
  },
  {
    role: "operator",
    organization: "org-bergmann",
    workspace: "business",
    orders: "/business/orders",
    ways: [[/\/billing$/, "/business"], ...business],
  },
  {
    role: "fleet_dispatcher",
    organization: "org-rheinland",
    workspace: "fleet",
    orders: "/fleet/orders",
    ways: [...noInvoices, ...fleetControl],
  },
  {
    role: "owner",
    organization: "org-yildiz",
    workspace: "driver",
    orders: "/driver/orders",
    ways: [[/^\/driver$/, "/driver/jobs"]],
  },
  {
    role: "driver",
    organization: "org-rheinland",
    workspace: "fleet",
    orders: "/fleet/driver/assignments",
    ways: [
      ...noInvoices,
      [/^\/fleet\/inbox$/, "/fleet/driver/inbox"],
      [/^\/fleet\/promotions$/, "/fleet/driver/promotions"],
      [/^\/fleet(?!\/(driver\/|access-denied))/, "/fleet/driver/assignments"],
    ],
  },
])("opens every address for the $role of $organization or leads elsewhere", async (member) => {
  const { role, organization, workspace, orders, ways } = member;
  await become(organization, role);
  const ends = await walkRouteTree();

  const expected = ends.map(({ routeId, path }) => {
    // Pages for developers are not part of the application.
    if (path.startsWith("/dev")) return `${path} → failure`;
    if (isOrderLink(path)) return `${path} → ${orders}`;
    const asked = workspaceOf(routeId);
    if (asked && asked !== workspace) return `${path} → /account-select`;
    return `${path} → ${ways.find(([pattern]) => pattern.test(path))?.[1] ?? path}`;
  });
  expect(ends.map(({ path, end }) => `${path} → ${end}`)).toEqual(expected);
  openedPages.push(...ends.filter(({ path, end }) => path === end).map(({ routeId }) => routeId));
});

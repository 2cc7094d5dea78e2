/*
 * Checks how people enter, change and lose workspaces, and what the page keeps or forgets when
 * they do. Most tests take turns on one shared dashboard, where `signInAs` signs the previous
 * person out before the next one comes in. Tests about several browser tabs open a browser
 * instead, since its tabs share their cookies. Faults set on the platform stand for a lost line or
 * a refusing service, and the workspace menu serves both as the control and as the sign of where
 * somebody is.
 */
import type { Page } from "playwright-core";
import { afterEach, expect, it, onTestFinished } from "vitest";
import { startPlatform } from "#platform";
import type { DesktopBridge } from "#sdk/bridge";
import {
  choose,
  expectPath,
  goTo,
  type OpenDashboard,
  openInBrowser,
  sharedDashboard,
  signIn,
  signInInBrowser,
} from "../support";

declare const trovela: DesktopBridge;
/** Where the page has shown the workspace before. */
declare const seen: string[];

const dashboard = sharedDashboard();
// The platform outlives each test on the shared dashboard, so a fault left behind would strike the
// next one.
afterEach(() => dashboard().platform.faults.clear());

/** Lets somebody else sign in, at the first page of a language. */
async function signInAs(name: string, language = "en"): Promise<OpenDashboard> {
  const { application, page } = dashboard();
  await page.evaluate(() => trovela.auth.signOut());
  // The page has to arrive at the sign-in before it is sent elsewhere, or the two navigations
  // could cross.
  await page.waitForURL("**/sign-in?*");
  // Opening the language's first page replaces whatever `returnTo` the sign-out left. For "de" the
  // address waited for ends in `/de/sign-in?returnTo=%2Fde`, so nobody is led to the previous
  // person's page.
  await goTo(page, `/${language}`);
  await page.waitForURL(`**/${language}/sign-in?returnTo=%2F${language}`);
  await signIn(application, page, `${name}@trovela.example`, language);
  return dashboard();
}

/** The names of the tabs; counts join them at any moment. */
const tabs = async (page: Page) => {
  const texts = await page.locator("header nav").getByRole("link").allInnerTexts();
  // A tab that reads "Inbox 3" comes out as "Inbox", and one without a count stays as it is.
  return texts.map((text) => text.replace(/\s*\d+$/, ""));
};
const menu = (page: Page) => page.locator("header").getByRole("combobox");

it("leads from one workspace to another, and tells when it cannot", async () => {
  const { page, platform } = await signInAs("sabine.kessler");
  await page.getByRole("button", { name: "Open: Rheinland Transporte GmbH" }).click();
  await expectPath(page, "/en/fleet/platform");
  await goTo(page, "/en/fleet/orders");
  await expect.poll(() => page.locator("header [aria-current=page]").innerText()).toBe("Orders");

  // By keyboard alone.
  await menu(page).focus();
  await page.keyboard.press("Enter");
  // The arrow key must not come before the list is open, so the option is awaited first.
  await page.getByRole("option", { name: "Sabine Kessler" }).waitFor();
  await page.keyboard.press("ArrowUp");
  await page.keyboard.press("Enter");
  await expectPath(page, "/en");
  await expect.poll(() => tabs(page)).toEqual(["Place Order", "Orders", "Inbox", "Wallet", "Favorites", "Rewards"]);

  const failure = page.getByText("We couldn't open that workspace. Try again.");
  // Without a line.
  platform.faults.add({ path: "/", drop: "before" });
  await choose(menu(page), "Rheinland Transporte GmbH");
  await failure.waitFor();
  // Once the platform answers again, the message has to go away without another click.
  platform.faults.clear();
  await failure.waitFor({ state: "detached" });

  // Here only the change of organization is refused, while the rest of the platform still answers.
  platform.faults.add({ path: "/auth/api/electron/organization/set-active", status: 503 });
  await choose(menu(page), "Rheinland Transporte GmbH");
  await failure.waitFor();
  // A refused change leaves both the menu and the address where they were. No polling is needed,
  // as the message has already appeared.
  expect(await menu(page).innerText()).toBe("Sabine Kessler");
  expect(new URL(page.url()).pathname).toBe("/en");

  // Back leads to the fleet's first page, which is no longer hers to see.
  await page.evaluate(() => {
    // A look at the final page would miss fleet links that were drawn for just a moment. The
    // observer notes the address at each change of the document while such a link is present, and
    // the list must still be empty at the end. It lives on `window`, so reading it also requires
    // that going back kept the same document.
    Object.assign(window, { seen: [] });
    new MutationObserver(() => {
      if (document.querySelector("a[href^='/en/fleet/']")) seen.push(location.pathname);
    }).observe(document.body, { childList: true, subtree: true });
  });
  await page.goBack();
  await expectPath(page, "/en/account-select");
  await page.getByRole("button", { name: "Open: Rheinland Transporte GmbH" }).waitFor();
  expect(await page.evaluate(() => seen)).toEqual([]);
});

it("begins a page anew when the fleet is switched in another tab", async () => {
  // This test changes who belongs to which fleet, so it takes a platform of its own and stops it
  // when it is done.
  const platform = await startPlatform();
  onTestFinished(platform.stop);
  const owner = platform.accounts.member.find(({ userId }) => userId === "user-holger");
  // A copy of Holger's membership, with its own id and Sabine's user id, makes her a member of his
  // organization too. That gives her a second fleet to switch to.
  platform.accounts.member.push({ ...owner, id: "member-of-both", userId: "user-sabine" });
  const path = "/en/fleet/platform";
  const { page } = await openInBrowser({ signedInAs: "sabine.kessler@trovela.example", path, platform });
  const search = page.getByRole("searchbox", { name: "Search orders" });
  // The typed text is the marker: it would still be there if the page merely changed its menu.
  await search.fill("Lohmar");

  // A page from the same context shares the session, so a switch made there concerns the first tab
  // as well.
  const otherTab = await page.context().newPage();
  await otherTab.goto(page.url());
  await choose(menu(otherTab), "Lahn Kurier GmbH");
  await expect.poll(() => menu(page).innerText()).toBe("Lahn Kurier GmbH");
  await expect.poll(() => search.inputValue()).toBe("");
});

it("begins a page anew when somebody else has signed in in another tab", async () => {
  const path = "/en/fleet/platform";
  const { page, platform } = await openInBrowser({ signedInAs: "sabine.kessler@trovela.example", path });
  await expect.poll(() => menu(page).innerText()).toBe("Rheinland Transporte GmbH");
  // The property sits on this document's `window` and disappears only with it. Finding it gone
  // later proves that the page was loaded anew, not just redrawn.
  await page.evaluate(() => Object.assign(window, { seen: [] }));
  const otherTab = await page.context().newPage();
  const signInThere = async (email: string) => {
    // Clearing the context's cookies ends the session for both tabs at once, without the first tab
    // being told by a sign-out.
    await page.context().clearCookies();
    await otherTab.goto(`${platform.origin}/en/login`);
    await signInInBrowser(otherTab, email);
  };

  await signInThere("karsten.bergmann@trovela.example");
  await expect.poll(() => menu(page).innerText()).toBe("Bergmann Küchen GmbH");
  await expect.poll(() => page.evaluate(() => "seen" in window)).toBe(false);

  // Somebody new has no workspace yet.
  await signInThere("nora.lindner@trovela.example");
  await page.getByRole("heading", { name: "Workspaces" }).waitFor();
  await page.getByText("Nora Lindner").waitFor();
});

it("shows each member what the role opens", async () => {
  const { application, page } = await signInAs("tobias.arndt", "de");
  await expectPath(page, "/de/fleet/platform");
  await expect.poll(() => tabs(page)).toEqual(["Plattform", "Disposition", "Aufträge", "Posteingang", "Verwaltung"]);
  // Invoices aren't among his tabs, but the address can still be typed. The page then names who
  // can grant the right.
  await goTo(page, "/de/fleet/invoices");
  await page.getByText("Diese Personen können Ihnen das Recht geben: Sabine Kessler.").waitFor();

  await choose(menu(page), "Abmelden");
  await expectPath(page, "/de/sign-in");
  // Signing in right after the menu's sign-out, without going through `signInAs`, shows that a
  // driver lands on the assignments and not on the page the previous member had open.
  await signIn(application, page, "anton.weber@trovela.example", "de");
  await expectPath(page, "/de/fleet/driver/assignments");
  await expect.poll(() => tabs(page)).toEqual(["Zuweisungen", "Verfügbare Aufträge", "Profil", "Prämien"]);
});

it("offers a first workspace to somebody who has none", async () => {
  const { page } = await signInAs("nora.lindner");
  await page.getByRole("button", { name: "Create business workspace" }).click();
  await expectPath(page, "/en/onboarding/business");
});

it("lets somebody into a business by invitation, and an owner drive for her fleet", async () => {
  const { application, page } = await signInAs("jana.hoffmann");
  // Jana has a workspace of her own to land in, so the list of workspaces is asked for by its
  // address.
  await goTo(page, "/en/account-select?mode=select");
  await page.getByRole("button", { name: "Join an existing workspace" }).click();
  await page.getByRole("button", { name: "Accept" }).click();
  await expectPath(page, "/en/business");

  await choose(menu(page), "Sign out");
  await expectPath(page, "/en/sign-in");
  // The same window now serves a fleet owner. Adding a driver's role to her own fleet leads to the
  // driver's pages, without an invitation or an application in between.
  await signIn(application, page, "sabine.kessler@trovela.example");
  await page.getByRole("button", { name: "Add another workspace" }).click();
  await page.getByRole("button", { name: "Driver" }).click();
  await page.getByRole("button", { name: "Drive in my fleet" }).click();
  await expectPath(page, "/en/fleet/driver/assignments");
  await expect.poll(() => page.locator("header [aria-current=page]").innerText()).toBe("My jobs");
});

it("knows no other languages, and starts at the second try when the first has failed", async () => {
  const { page } = await signInAs("karsten.bergmann", "de");
  await expectPath(page, "/de/business");
  await goTo(page, "/xx/business");
  await page.getByRole("heading", { name: "Page not found" }).waitFor();

  await goTo(page, "/de/business");
  await menu(page).waitFor();
  // An init script runs before the page's own scripts at each load. The first load finds no mark,
  // sets it and makes `getElementById` return null, so the start fails. The mark in
  // `sessionStorage` survives the next load, which returns early and gets the untouched document.
  await page.addInitScript(() => {
    if (sessionStorage.getItem("has-failed")) return;
    sessionStorage.setItem("has-failed", "yes");
    document.getElementById = () => null;
  });
  await page.reload();
  await page.getByRole("heading", { name: "Das Dashboard konnte nicht starten" }).waitFor();
  await page.getByRole("button", { name: "Erneut versuchen" }).press("Enter");
  await menu(page).waitFor();
  await expectPath(page, "/de/business");
});

it("keeps an order that somebody has begun for nobody else", async () => {
  const { page } = await signInAs("jana.hoffmann");
  await expectPath(page, "/en");
  const pickup = page.getByRole("combobox", { name: /^Pickup address/ });
  const street = page.locator("main").getByText("Lindenallee 12").first();
  await pickup.fill("Lindenallee 12, Köln");
  await page
    .getByRole("option", { name: /Lindenallee/ })
    .first()
    .click();
  // A chosen address takes the place of the input, so the field going away shows that the choice
  // was accepted.
  await pickup.waitFor({ state: "detached" });
  await street.waitFor();
  const stored = () =>
    page.evaluate(async () => {
      // The stored form is read under the epoch of the current session, captured anew at each
      // poll.
      const epoch = await trovela.storage.captureSessionEpoch();
      return trovela.storage.get("place-order-form", epoch);
    });
  // Saving may lag behind the choice. Reloading before the draft is stored could lose it and fail
  // the next step for the wrong reason.
  await expect.poll(stored).toContain("Lindenallee 12");
  await page.reload();
  await street.waitFor();

  await signInAs("karsten.bergmann");
  await expectPath(page, "/en/business");
  // The empty form has to be there before the street is counted; on a page still loading, zero
  // would prove nothing.
  await pickup.waitFor();
  expect(await street.count()).toBe(0);
});

it("keeps the focus on a button whose tooltip arrives", async () => {
  const { page } = await signInAs("karsten.bergmann");
  await expectPath(page, "/en/business");
  // Tooltips load when somebody begins to use a page.
  await page.reload();
  const settings = page.locator("header").getByRole("link", { name: "Settings" });
  await settings.focus();
  // A handle stays with this one element, while the locator looks the link up again at each use.
  // Both are needed to tell the old link from its replacement.
  const early = await settings.elementHandle();
  // Shift counts as using the page but neither moves the focus nor presses the link.
  await page.keyboard.press("Shift");
  await page.waitForFunction((link) => !link?.isConnected, early);
  expect(await settings.evaluate((link) => link === document.activeElement)).toBe(true);
});

it("says that live updates are gone once they have been for half a minute", async () => {
  const { page, platform } = await signInAs("karsten.bergmann");
  await expectPath(page, "/en/business");
  const notice = page.getByText("Live updates offline");
  await page.clock.install();
  // The listener is in place before the connection is dropped, so a quick refusal can't slip past
  // it.
  const refused = page.waitForEvent("console", (message) => message.text().includes("[gateway] socket error"));
  // The fault comes before the drop; otherwise the page could reconnect at once and never be
  // offline.
  platform.faults.add({ path: "/ws", status: 503 });
  platform.gateway.drop();
  await refused;
  // The page's clock is moved by hand: after 20 seconds there is no notice yet, and 10 more make
  // the 30 at which it appears.
  await page.clock.fastForward(20_000);
  expect(await notice.count()).toBe(0);
  await page.clock.fastForward(10_000);
  await notice.waitFor();

  platform.faults.clear();
  // Timers due in these 15 seconds fire now, which gives the page its chance to connect again
  // without a real wait.
  await page.clock.fastForward(15_000);
  await notice.waitFor({ state: "detached" });
});

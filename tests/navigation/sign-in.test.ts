/*
 * Drives the desktop application through signing in and out and checks the address it shows
 * afterwards. A sign-in crosses two programs: a click in the application's page, then the form in
 * the system browser, after which the page leaves `/sign-in`. The first test carries one dashboard
 * through a deep address, a failing sign-out and a restart with a link, so its steps build on each
 * other.
 */
import type { Page } from "playwright-core";
import { expect, it } from "vitest";
import type { DesktopBridge } from "#sdk/bridge";
import { goTo, type OpenDashboard, openDashboard, submitSignIn } from "../support";

declare const trovela: DesktopBridge;

const expectAddress = (page: Page, address: string) =>
  expect.poll(() => page.evaluate(() => location.pathname + location.search + location.hash)).toBe(address);

/** Signs in by the page's button, and leaves no trace in the browser. */
async function signInWithButton({ application, page }: OpenDashboard): Promise<void> {
  await page.getByRole("button", { name: "Im Browser fortfahren" }).click();
  const browser = await application.systemBrowser();
  await submitSignIn(browser, "karsten.bergmann@trovela.example");
  await page.waitForURL(({ pathname }) => !pathname.endsWith("/sign-in"));
  // The next sign-in in the same test then finds no session cookie of this one. The context is
  // cleared before `close`, while it can still be reached.
  await browser.context().clearCookies({ domain: "127.0.0.1" });
  await browser.close();
}

it("leads back to what somebody wanted to open, and never out of the application", async () => {
  const dashboard = await openDashboard({ language: "de-DE" });
  const { page, platform } = dashboard;
  const wanted = "/de/business/orders?status=completed&note=a%20b#top";
  // The address is encoded whole: its `%20` becomes `%2520` and `#top` becomes `%23top`.
  // Unencoded, `&note` and the fragment would belong to the sign-in page instead.
  const signInPage = `/de/sign-in?returnTo=${encodeURIComponent(wanted)}`;
  await goTo(page, wanted);
  await expectAddress(page, signInPage);
  await signInWithButton(dashboard);
  await expectAddress(page, wanted);

  // Whatever the service answers, nobody is signed in here any more.
  platform.faults.add({ path: "/auth/api/sign-out", status: 503 });
  await page.evaluate(() => trovela.auth.signOut().catch(() => {}));
  await expectAddress(page, signInPage);
  expect(await page.evaluate(() => trovela.auth.getUser())).toBeNull();

  // `%5C` is a backslash, and browsers read `/\evil.example` like `//evil.example`, which names
  // another host.
  await goTo(page, "/de/sign-in?returnTo=/%5Cevil.example");
  await dashboard.application.startAgain("com.trovela.dashboard:/orders/order-1");
  await signInWithButton(dashboard);
  // The only workspace opens by itself, and in it what a link has asked for meanwhile.
  await expectAddress(page, "/de/business/orders?orderId=order-1");
});

it("leaves a workspace when its organization is no longer the active one", async () => {
  const { page } = await openDashboard({ signedInAs: "sabine.kessler@trovela.example" });
  await expectAddress(page, "/en/account-select?returnTo=%2Fen");
  await goTo(page, "/en/fleet/orders");
  await expectAddress(page, "/en/fleet/orders");
  await page.evaluate(() => trovela.auth.switchOrganization("org-kessler"));
  await expectAddress(page, "/en/account-select?returnTo=%2Fen%2Ffleet%2Forders");
  await goTo(page, "/en/orders");
  await expectAddress(page, "/en/orders");
});

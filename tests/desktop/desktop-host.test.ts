/*
 * Tests the host of the desktop application with a plain page in place of the dashboard, so that
 * the outcome depends on the host alone. One application and one directory of user data serve all
 * tests, which have to run in their order: the address set in the first is the last route that the
 * third expects. Before each test the page is loaded anew and starts to collect the host's events
 * from nothing. The third test ends the application by force and starts it again on the same data.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { afterAll, beforeAll, beforeEach, expect, it } from "vitest";
import { TestApplication } from "#electron-on-chromium/testing";
import { type Platform, startPlatform } from "#platform";
import type { DesktopBridge } from "#sdk/bridge";
import { platformVariables } from "../support";
import { buildPlainPageHost, signInOwner } from "./plain-page-host";

/**
 * Exists in the page, not in this process. It may be used only in functions that are handed to
 * evaluate, which run there.
 */
declare const trovela: DesktopBridge;
/** What the page of these tests keeps of the host's events. */
declare const heard: { places: unknown[]; sessions: unknown[] };

const userDataPath = mkdtempSync(join(tmpdir(), "trovela-desktop-host-"));

let main: string;
let platform: Platform;
let application: TestApplication;
let page: Page;

/**
 * Replaces both the application and its page. The directory of user data stays the same, so a
 * later start finds what an earlier one has saved.
 */
async function start(...args: string[]): Promise<void> {
  application = new TestApplication({
    main,
    userDataPath,
    args,
    settings: { preferredLanguages: ["de-DE"] },
    environment: platformVariables(platform.origin),
  });
  page = await application.window();
  await page.waitForFunction(() => document.title === "Test page");
}

/** Listens as the dashboard does once it has been mounted. */
async function listen(): Promise<void> {
  await page.evaluate(async () => {
    // Has to come first, since navigationReady may deliver a waiting place at once and its handler
    // writes into this object.
    Object.assign(window, { heard: { places: [], sessions: [] } });
    trovela.auth.onSessionChanged((event) => heard.sessions.push(event));
    await trovela.native.navigationReady((place) => heard.places.push(place));
  });
}

const places = () => page.evaluate(() => heard.places);

beforeAll(async () => {
  const link = `<a href="https://www.trovela.example/" target="_blank">site</a>`;
  // The inline script is a probe: if the page's policy let it run, it would leave a global named
  // heard behind.
  main = buildPlainPageHost("desktop-host-test", `<title>Test page</title><script>heard = 1</script>${link}`);
  platform = await startPlatform();
  await start();
});

beforeEach(async () => {
  await page.reload();
  await listen();
});

afterAll(async () => {
  // If beforeAll fails halfway, one of these is still unset, and the cleanup must get through all
  // the same.
  await application?.stop();
  await platform?.stop();
  rmSync(userDataPath, { recursive: true, force: true, maxRetries: 5 });
});

it("serves the dashboard's pages under their policy, and nothing else", async () => {
  await page.evaluate(() => history.pushState(null, "", "/de/fleet/orders?orderId=o1"));
  // Asks the host for an address that exists only as a route of the dashboard. The reload also
  // removes the object that listen had set, so the check for heard below sees nothing but the
  // inline script's doing.
  const answer = await page.reload();
  expect(answer?.status()).toBe(200);
  expect(await answer?.allHeaders()).toMatchObject({
    "content-security-policy": expect.stringMatching(/^default-src 'none'; script-src 'self'/),
    "cross-origin-opener-policy": "same-origin",
    "referrer-policy": "no-referrer",
    "x-content-type-options": "nosniff",
  });
  expect(await page.evaluate(() => "heard" in window)).toBe(false);
  // The address that was just served as a page must not load as a module. It is passed as text
  // because the test runner would rewrite an import within a function.
  expect(await page.evaluate(`import("/de/fleet/orders").catch(() => "refused")`)).toBe("refused");

  await page.click("a", { button: "middle" });
  expect(await application.controls.openedLinks()).toEqual([]);
  await page.click("a");
  // The list must hold exactly one link, so one that the middle click opened late would be noticed
  // here as well.
  await expect.poll(application.controls.openedLinks).toEqual(["https://www.trovela.example/"]);
  expect(await application.controls.windowTargets()).toHaveLength(1);
});

it("opens the place that a second start, a menu or a notification names", async () => {
  const order = { type: "order", orderId: "order-1" };
  const settings = { type: "section", section: "settings" };
  // The second start ends by itself with status 0, and the application already running takes over
  // the place.
  expect(await application.startAgain("com.trovela.dashboard:/orders/order-1")).toBe(0);
  await expect.poll(places).toEqual([order]);
  expect(await application.startAgain("com.trovela.dashboard://orders/order-2")).toBe(0);

  // A page that loads anew gets what came meanwhile as soon as it listens.
  await page.reload();
  // Chosen while the page has not begun to listen. The host must keep the place until listen has
  // called navigationReady, or it would be lost.
  await application.controls.chooseMenuItem("&Datei", "Einstellungen …");
  await listen();
  await expect.poll(places).toEqual([settings]);

  await page.evaluate(() =>
    trovela.native.showNotification({
      id: "n1",
      title: "Neuer Auftrag",
      body: "Köln – Bonn",
      target: { type: "order", orderId: "order-1" },
    }),
  );
  // The target given with the notification must come back as a place, after the earlier one and in
  // the same list.
  await application.controls.clickNotification(0);
  await expect.poll(places).toEqual([settings, order]);
});

it("signs in through the browser and stays signed in, without a secret in sight", async () => {
  expect(await signInOwner(application, page)).toEqual({ epoch: 1, reason: "authenticated" });
  const identity = await page.evaluate(() => trovela.auth.getSessionIdentity());
  expect(identity).toMatchObject({ subject: "user-sabine" });
  await page.evaluate(() => trovela.storage.set("order-draft-storage", "Klavier", 1));

  // Killed and not stopped, so nothing can be saved on the way out. What the checks below find
  // must have been on disk already.
  await application.kill();
  const files = readdirSync(userDataPath, { withFileTypes: true }).filter((entry) => entry.isFile());
  // This encoding turns each byte into one character, so binary files can be searched like text.
  // Klavier is the draft stored above, which must not be readable in these files or in the output.
  const readable = files.map(({ name }) => readFileSync(join(userDataPath, name), "latin1")).join("\n");
  expect(readable + application.output).not.toMatch(/eyJ|session_token|Klavier/);
  expect(JSON.parse(readFileSync(join(userDataPath, "desktop-preferences.json"), "utf8"))).toMatchObject({
    lastRoute: "/de/fleet/orders?orderId=o1",
  });

  await start("com.trovela.dashboard:/inbox");
  await listen();
  // Read without polling, as a place given at the start has to be there when navigationReady is
  // done. The place and the page's address are separate: the page opens at its last route though
  // the link names the inbox.
  expect(await places()).toEqual([{ type: "section", section: "inbox" }]);
  expect(new URL(page.url()).pathname).toBe("/de/fleet/orders");
  expect(await page.evaluate(() => trovela.auth.getSessionIdentity())).toEqual(identity);
  expect(await page.evaluate(() => trovela.storage.get("order-draft-storage", 0))).toBe("Klavier");

  await page.evaluate(() => trovela.auth.signOut());
  expect(await page.evaluate(() => trovela.auth.getUser())).toBeNull();
  // A single event with the epoch of the sign-in, although the application was started anew in
  // between.
  expect(await page.evaluate(() => heard.sessions)).toEqual([{ epoch: 1, reason: "signed-out" }]);
});

it("goes on in the background when its user wants that", async () => {
  await application.controls.chooseMenuItem("&Datei", "Im Hintergrund weiterlaufen");
  // Closing the window must not end the application. The same page must still be there afterwards,
  // for the tray's choice arrives at the listener that was set before this test.
  await application.controls.chooseMenuItem("Fenster", "Fenster schließen");
  const titles = (await application.controls.notifications()).map(({ title }) => title);
  expect(titles).toContain("Trovela Dashboard läuft weiter");
  await application.controls.chooseTrayItem("Aufträge");
  await expect.poll(places).toEqual([{ type: "section", section: "orders" }]);
});

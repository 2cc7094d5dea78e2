import { join } from "node:path";
import type { Page } from "playwright-core";
import { TestApplication } from "#electron-on-chromium/testing";
import { type Platform, type PlatformOptions, SEED_PASSWORD, startPlatform } from "#platform";
import type { DesktopBridge } from "#sdk/bridge";

declare const trovela: DesktopBridge;
declare const __TSR_ROUTER__: { state: { status: string } };

const main = join(import.meta.dirname, "../../.build/app/host/main-on-chromium.js");

type Options = {
  /** The e-mail address of who is signed in; nobody when left out. */
  signedInAs?: string;
  /** The language of the user's system. */
  language?: string;
  /** The application's files, for tests that start it again. */
  userDataPath?: string;
  /** A platform that is already there and goes on afterwards. */
  platform?: Platform;
  /** How much a new platform begins with. */
  seed?: PlatformOptions["seed"];
};

export type OpenDashboard = {
  platform: Platform;
  application: TestApplication;
  page: Page;
  close(): Promise<void>;
};

/** Opens the built application in its real window, against an emulated platform of its own. */
export async function openDashboard({ signedInAs, language = "en-GB", userDataPath, seed, ...given }: Options = {}) {
  const platform = given.platform ?? (await startPlatform({ seed }));
  const application = new TestApplication({
    main,
    userDataPath,
    settings: { preferredLanguages: [language] },
    environment: {
      TROVELA_DESKTOP_API_URL: platform.origin,
      TROVELA_DESKTOP_AUTH_URL: platform.origin,
      TROVELA_DESKTOP_GATEWAY_URL: `${platform.origin.replace("http", "ws")}/ws`,
    },
  });
  const page = await application.window();
  await page.waitForFunction(() => "trovela" in globalThis && document.readyState === "complete");
  if (signedInAs) await signIn(application, page, signedInAs, language);
  return {
    platform,
    application,
    page,
    async close() {
      await application.stop();
      if (!given.platform) await platform.stop();
    },
  } satisfies OpenDashboard;
}

/** Signs in the way people do: on the platform's page in the system's browser. */
export async function signIn(application: TestApplication, page: Page, email: string, language = "en"): Promise<void> {
  await page.evaluate((locale) => trovela.auth.request(locale), language.slice(0, 2));
  const browser = await application.systemBrowser();
  await browser.fill("input[type=email]", email);
  await browser.fill("input[type=password]", SEED_PASSWORD);
  await browser.keyboard.press("Enter");
  // The page may load anew for its new user at any moment.
  while (!(await page.evaluate(() => trovela.auth.getUser()).catch(() => null))) await page.waitForTimeout(50);
  // Until it has left the sign-in page, it would lead away from wherever a test goes next.
  await page.waitForFunction(() => !location.pathname.endsWith("/sign-in") && __TSR_ROUTER__.state.status === "idle");
}

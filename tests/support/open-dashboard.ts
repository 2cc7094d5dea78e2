import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { afterAll, beforeAll, onTestFinished } from "vitest";
import { TestApplication } from "#electron-on-chromium/testing";
import { type Platform, type PlatformOptions, startPlatform } from "#platform";
import type { DesktopBridge } from "#sdk/bridge";
import { submitSignIn } from "./open-in-browser";
import { goTo } from "./pages";
import { writeLastRoute, writeSignedInState } from "./signed-in-state";

declare const trovela: DesktopBridge;
declare const __TSR_ROUTER__: { state: { status: string } };

const main = join(import.meta.dirname, "../../.build/app/host/main-on-chromium.js");

type Options = {
  /** The e-mail address of who is signed in; nobody when left out. */
  signedInAs?: string;
  /** Where the dashboard is opened; by default where it leads by itself. */
  path?: string;
  /** The language of the user's system. */
  language?: string;
  /** The application's files, for tests that start it again. */
  userDataPath?: string;
  /** A platform that is already there and goes on afterwards. */
  platform?: Platform;
  /** How much a new platform begins with. */
  seed?: PlatformOptions["seed"];
  /** Changes what the platform knows before the page can read it. */
  prepare?: (platform: Platform) => void;
};

export type OpenDashboard = { platform: Platform; application: TestApplication; page: Page };

/** Opens the built application in its real window, against an emulated platform of its own. It ends with its test, or by `close`. */
export async function openDashboard(options: Options = {}): Promise<OpenDashboard & { close: () => Promise<void> }> {
  const ends: (() => Promise<void>)[] = [];
  const close = async () => {
    for (const end of ends.splice(0)) await end();
  };
  if (process.env.VITEST) onTestFinished(close);
  return { ...(await open(options, (end) => ends.unshift(end))), close };
}

/** One window for all tests of a file or group, because to start the application takes longer than any of them. */
export function sharedDashboard(options: Options = {}): () => OpenDashboard {
  const ends: (() => Promise<void>)[] = [];
  let dashboard: OpenDashboard;
  beforeAll(async () => {
    dashboard = await open(options, (end) => ends.unshift(end));
  });
  afterAll(async () => {
    for (const end of ends) await end();
  });
  return () => dashboard;
}

async function open(
  { signedInAs, path, language = "en-GB", seed, prepare, ...given }: Options,
  atEnd: (end: () => Promise<void>) => void,
): Promise<OpenDashboard> {
  const platform = given.platform ?? (await startPlatform({ seed }));
  if (!given.platform) atEnd(platform.stop);
  prepare?.(platform);
  const userDataPath = given.userDataPath ?? mkdtempSync(join(tmpdir(), "trovela-test-"));
  if (!given.userDataPath) atEnd(async () => rmSync(userDataPath, { recursive: true, force: true, maxRetries: 5 }));
  if (signedInAs) await writeSignedInState({ userDataPath, apiOrigin: platform.origin, email: signedInAs });
  const startsThere = Boolean(signedInAs && path && writeLastRoute(userDataPath, path));
  const application = new TestApplication({
    main,
    userDataPath,
    settings: { preferredLanguages: [language] },
    environment: platformVariables(platform.origin),
  });
  atEnd(async () => void (await application.stop()));
  const page = await application.window();
  await page.waitForFunction(() => "__TSR_ROUTER__" in globalThis);
  if (signedInAs && !startsThere) {
    // The only workspace opens by itself, and would lead away from wherever a test goes next.
    const standing = countWorkspaces(platform, signedInAs) === 1 ? "header nav a" : "header";
    await page.locator(standing).first().waitFor();
  }
  if (path && !startsThere) await goTo(page, path);
  return { platform, application, page };
}

function countWorkspaces({ accounts }: Platform, email: string): number {
  const user = accounts.user.find((row) => row.email === email);
  return accounts.member.filter(({ userId }) => userId === user?.id).length;
}

/** The variables that lead a host to a platform on this machine. */
export function platformVariables(origin: string, gatewayOrigin = origin): Record<string, string> {
  return {
    TROVELA_DESKTOP_API_URL: origin,
    TROVELA_DESKTOP_AUTH_URL: origin,
    TROVELA_DESKTOP_GATEWAY_URL: `${gatewayOrigin.replace("http", "ws")}/ws`,
  };
}

/** Signs in the way people do: on the platform's page in the system's browser. */
export async function signIn(application: TestApplication, page: Page, email: string, language = "en"): Promise<void> {
  // While another page is still on its way, the sign-in page from before would lead on to where it came from.
  await page.waitForFunction(() => __TSR_ROUTER__.state.status === "idle");
  await page.evaluate((locale) => trovela.auth.request(locale), language.slice(0, 2));
  await submitSignIn(await application.systemBrowser(), email);
  // The page may load anew for its new user at any moment.
  while (!(await page.evaluate(() => trovela.auth.getUser()).catch(() => null))) await page.waitForTimeout(50);
  // Until it has left the sign-in page, it would lead away from wherever a test goes next.
  await page.waitForFunction(() => !location.pathname.endsWith("/sign-in") && __TSR_ROUTER__.state.status === "idle");
}

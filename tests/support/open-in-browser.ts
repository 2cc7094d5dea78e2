import { type Browser, chromium, type Page } from "playwright-core";
import { onTestFinished } from "vitest";
import { findChromium, PATIENCE_MS, WITHOUT_UNSEEN_PARTS } from "#electron-on-chromium/testing";
import { type Platform, SEED_PASSWORD, startPlatform } from "#platform";

type Options = {
  /** The e-mail address of who is signed in. */
  signedInAs: string;
  /** Where the dashboard is opened. */
  path: string;
  /** A platform that is already there and goes on afterwards. */
  platform?: Platform;
};

export type InBrowser = { platform: Platform; browser: Browser; page: Page };

/**
 * Opens the dashboard for browsers for one test, against an emulated platform of its own. There everything is switched on.
 */
export async function openInBrowser({ signedInAs, path, ...given }: Options): Promise<InBrowser> {
  const platform = given.platform ?? (await startPlatform());
  if (!given.platform) onTestFinished(platform.stop);
  const browser = await startBrowser();
  onTestFinished(() => browser.close());
  const context = await browser.newContext({ viewport: { width: 1440, height: 900 } });
  context.setDefaultTimeout(PATIENCE_MS);
  // The answer's cookie is the browser's from now on.
  const signIn = `${platform.origin}/auth/api/sign-in/email`;
  await context.request.post(signIn, { data: { email: signedInAs, password: SEED_PASSWORD } });
  const page = await context.newPage();
  await page.goto(platform.origin + path);
  return { platform, browser, page };
}

/** Starts a browser that has nothing to do with the application. */
export function startBrowser(): Promise<Browser> {
  return chromium.launch({
    executablePath: findChromium(process.env) ?? undefined,
    args: ["--no-sandbox", WITHOUT_UNSEEN_PARTS],
  });
}

/** Fills in the platform's sign-in page. */
export async function submitSignIn(page: Page, email: string): Promise<void> {
  await page.fill("input[type=email]", email);
  await page.fill("input[type=password]", SEED_PASSWORD);
  await page.keyboard.press("Enter");
}

/** Signs in where the browser itself gets the session, and waits until that leads on. */
export async function signInInBrowser(page: Page, email: string): Promise<void> {
  await submitSignIn(page, email);
  await page.waitForURL(({ pathname }) => !pathname.endsWith("/login"));
}

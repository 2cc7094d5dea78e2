import { type Browser, chromium, type Page } from "playwright-core";
import { type Platform, SEED_PASSWORD, startPlatform } from "#platform";

export type InBrowser = { platform: Platform; browser: Browser; page: Page; close(): Promise<void> };

/** Opens the dashboard for browsers, against an emulated platform of its own: there everything is switched on. */
export async function openInBrowser(email: string, path: string): Promise<InBrowser> {
  const platform = await startPlatform();
  const browser = await chromium.launch({ executablePath: "/usr/bin/chromium", args: ["--no-sandbox"] });
  const page = await browser.newPage({ viewport: { width: 1440, height: 900 } });
  await page.goto(`${platform.origin}/en/login`);
  await page.fill("input[type=email]", email);
  await page.fill("input[type=password]", SEED_PASSWORD);
  await page.keyboard.press("Enter");
  await page.waitForURL(({ pathname }) => !pathname.endsWith("/login"));
  await page.goto(`${platform.origin}/en${path}`);
  return {
    platform,
    browser,
    page,
    async close() {
      await browser.close();
      await platform.stop();
    },
  };
}

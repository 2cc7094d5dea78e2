/*
 * Builds the application, starts it against a local platform and walks once through the sign-in,
 * logging the page's text and taking screenshots before and after. Nothing is compared: the run
 * fails when a step throws or times out, and the log tells the rest.
 */
import { execFileSync } from "node:child_process";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, it } from "vitest";
import { TestApplication } from "#electron-on-chromium/testing";
import { type Platform, SEED_PASSWORD, startPlatform } from "#platform";

let platform: Platform;
let application: TestApplication;
let page: Page;
const app = join(import.meta.dirname, "../../.build/app");
beforeAll(async () => {
  // The build runs in a process of its own, so `NODE_ENV` is set for it alone. Code given by `-e`
  // resolves `./scripts/build.js` from the working directory. The call blocks, and throws if the
  // build exits with an error, so nothing starts on a failed build.
  execFileSync(process.execPath, ["-e", 'import("./scripts/build.js").then((m) => m.buildApplication("chromium"))'], { env: { ...process.env, NODE_ENV: "production" } });
  platform = await startPlatform();
  application = new TestApplication({
    main: join(app, "host/main-on-chromium.js"),
    environment: {
      TROVELA_DESKTOP_API_URL: platform.origin,
      TROVELA_DESKTOP_AUTH_URL: platform.origin,
      TROVELA_DESKTOP_GATEWAY_URL: `${platform.origin.replace("http", "ws")}/ws`,
    },
  });
  page = await application.window();
  page.on("console", (m) => console.log("[page]", m.type(), m.text().slice(0, 1500)));
  page.on("pageerror", (e) => console.log("[pageerror]", e));
}, 120_000);
afterAll(async () => {
  console.log(application.output.slice(-3000));
  await application?.stop();
  await platform?.stop();
});
it("smokes", async () => {
  await page.waitForTimeout(3000);
  console.log(page.url(), await page.locator("body").innerText());
  await page.screenshot({ path: "/tmp/nava-1.png" });
  await page.getByRole("button").first().click();
  const browser = await application.systemBrowser();
  await browser.fill("input[type=email]", "sabine.kessler@trovela.example");
  await browser.fill("input[type=password]", SEED_PASSWORD);
  await browser.keyboard.press("Enter");
  await page.waitForTimeout(4000);
  console.log(page.url(), await page.locator("body").innerText());
  await page.screenshot({ path: "/tmp/nava-2.png" });
}, 60_000);

import { execFileSync } from "node:child_process";
import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import type { Page } from "playwright-core";
import type { TestApplication } from "#electron-on-chromium/testing";
import { SEED_PEOPLE, seedEmail } from "#platform";
import type { DesktopBridge, SessionChangedEvent } from "#sdk/bridge";
import { submitSignIn } from "../support";

declare const trovela: DesktopBridge;

/** Builds the host around one plain page, for tests that speak to the bridge themselves. Gives the host's main file. */
export function buildPlainPageHost(name: string, html: string): string {
  const folder = join(import.meta.dirname, "../../.build", name);
  execFileSync(process.execPath, ["scripts/build-host.js", "shell", join(folder, "host")]);
  mkdirSync(join(folder, "renderer/main_window"), { recursive: true });
  writeFileSync(join(folder, "renderer/main_window/index.html"), html);
  return join(folder, "host/main-on-chromium.js");
}

/** Signs the owner of the seeded fleet in through the system's browser; ends when the page hears of it. */
export async function signInOwner(application: TestApplication, page: Page): Promise<SessionChangedEvent> {
  const owner = SEED_PEOPLE.find(({ id }) => id === "user-sabine");
  if (!owner) throw new Error("The seed has no fleet owner");
  const heard = page.evaluate(
    () => new Promise<SessionChangedEvent>((resolve) => void trovela.auth.onSessionChanged(resolve)),
  );
  await page.evaluate(() => trovela.auth.request("en"));
  await submitSignIn(await application.systemBrowser(), seedEmail(owner));
  return heard;
}

import { existsSync, readFileSync, readlinkSync } from "node:fs";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import type { BrowserContext } from "playwright-core";
import { findChromium } from "./find-chromium.js";
import { WITHOUT_UNSEEN_PARTS } from "./unseen-parts";

/** Windows can be seen where there is a display, unless the setting `CHROMIUM_HEADLESS` hides them. */
export const hasDisplay =
  !process.env.CHROMIUM_HEADLESS &&
  (process.platform !== "linux" || Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY));

/** Tests start the application as a child process and look at its windows through a debugging port. */
export const isUnderTest = process.send !== undefined;

/** Other tools may look at the windows through the port that `CHROMIUM_DEBUGGING_PORT` names. */
const debuggingPort = isUnderTest ? 0 : process.env.CHROMIUM_DEBUGGING_PORT;

const FLAGS = [
  "--disable-quic",
  "--no-first-run",
  "--disable-background-networking",
  "--disable-component-update",
  "--disable-sync",
  WITHOUT_UNSEEN_PARTS,
];

/** With a display: a window without tabs and address, and without the warning that root gets. */
const WINDOW_FLAGS = ["--app=data:text/html,", "--test-type"];

let running: Promise<BrowserContext> | null = null;
let profilePath = "";

/** The browser behind all windows, started by the first who asks. Its profile lies in the user-data folder. */
export function startChromium(userDataPath: string): Promise<BrowserContext> {
  running ??= launch(userDataPath);
  return running;
}

export async function stopChromium(): Promise<void> {
  const context = await running?.catch(() => null);
  await context?.browser()?.close();
}

async function launch(userDataPath: string): Promise<BrowserContext> {
  const executablePath = findChromium(process.env);
  if (!executablePath) throw new Error("No Chromium on PATH: install it, or name it in CHROMIUM_PATH");
  profilePath = join(userDataPath, "chromium");
  // Loaded here, since a second start ends without a browser and should end soon.
  const [{ chromium }] = await Promise.all([import("playwright-core"), previousBrowserGone()]);
  return chromium.launchPersistentContext(profilePath, {
    executablePath,
    headless: !hasDisplay,
    viewport: null,
    // People who look at the window get Chromium's protection, which root and some containers cannot have.
    chromiumSandbox: hasDisplay && process.getuid?.() !== 0,
    handleSIGHUP: false,
    handleSIGINT: false,
    handleSIGTERM: false,
    args: [
      ...FLAGS,
      ...(hasDisplay ? WINDOW_FLAGS : ["--disable-gpu"]),
      ...(debuggingPort === undefined ? [] : [`--remote-debugging-port=${debuggingPort}`]),
    ],
  });
}

/** A killed application's browser ends a moment later; until then it holds the profile. */
async function previousBrowserGone(): Promise<void> {
  for (let attempt = 0; attempt < 100; attempt++) {
    const pid = profileHolder();
    if (!pid || !isRunning(pid)) return;
    await wait(50);
  }
}

function profileHolder(): number | null {
  try {
    return Number(readlinkSync(join(profilePath, "SingletonLock")).split("-").pop());
  } catch {
    return null;
  }
}

export function isRunning(pid: number): boolean {
  try {
    process.kill(pid, 0);
    return true;
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === "EPERM";
  }
}

/** Where a test reaches the running browser. @internal */
export async function debuggingAddress(): Promise<string> {
  // A test may ask before the first window has started the browser.
  while (!running) await wait(10);
  await running;
  const file = join(profilePath, "DevToolsActivePort");
  while (!existsSync(file)) await wait(10);
  return `http://127.0.0.1:${readFileSync(file, "utf8").split("\n")[0]}`;
}

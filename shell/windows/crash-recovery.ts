/*
 * Watches a window for a page process that dies or stops answering. The first crashes are met with
 * a silent reload; beyond that, and for a hang, a box lets the user decide. Both handlers share
 * one flag, so they never show two boxes together.
 */
import type { App, BrowserWindow, Dialog, MessageBoxOptions } from "electron";
import { fillTemplate, type HostTexts } from "#shell/texts";

const SILENT_RELOADS = 2;
const CRASH_MEMORY_MS = 60_000;

type CrashRecoveryOptions = {
  window: BrowserWindow;
  texts: HostTexts;
  app: Pick<App, "name" | "quit">;
  dialog: Pick<Dialog, "showMessageBox">;
};

/** Brings a crashed page back, and asks the user once it keeps crashing or hangs. */
export function attachCrashRecovery({ window, texts, app, dialog }: CrashRecoveryOptions): void {
  // Crashes within the last minute. With crashes at 0, 10 and 20 seconds, the first two reload
  // silently and the third makes the count 3 and asks.
  let recentCrashes = 0;
  let isAsking = false;

  /** The number of the chosen button, or nothing when a box was already open or could not be shown. */
  async function ask(options: MessageBoxOptions): Promise<number | undefined> {
    if (isAsking || window.isDestroyed()) return undefined;
    // Set before the await, so an event that arrives while the box is open sees it.
    isAsking = true;
    try {
      return (await dialog.showMessageBox(window, options)).response;
    } catch {
      return undefined;
    } finally {
      // Runs after a failure too; otherwise one failed box would block every later one.
      isAsking = false;
    }
  }

  function reload(): void {
    if (!window.isDestroyed()) window.webContents.reload();
  }

  window.webContents.on("render-process-gone", async (_event, { reason, exitCode }) => {
    console.error(`Desktop renderer exited: ${reason} (${exitCode})`);
    if (reason === "clean-exit" || window.isDestroyed()) return;
    recentCrashes++;
    // Each crash is forgotten on its own timer, which is detached so that it does not keep the
    // process alive.
    setTimeout(() => recentCrashes--, CRASH_MEMORY_MS).unref();
    if (recentCrashes <= SILENT_RELOADS) {
      reload();
      return;
    }
    const choice = await ask({
      type: "error",
      message: texts.crashMessage,
      detail: texts.crashDetail,
      buttons: [texts.reload, fillTemplate(texts.quit.other, { appName: app.name })],
      defaultId: 0,
      cancelId: 1,
    });
    if (choice === 0) reload();
    if (choice === 1) app.quit();
  });

  window.on("unresponsive", async () => {
    const choice = await ask({
      type: "warning",
      message: fillTemplate(texts.unresponsiveMessage, { appName: app.name }),
      detail: texts.unresponsiveDetail,
      buttons: [texts.reload, texts.unresponsiveWait],
      defaultId: 1,
      cancelId: 1,
    });
    // The crash that follows reloads the page.
    if (choice === 0 && !window.isDestroyed() && !window.webContents.isCrashed()) {
      window.webContents.forcefullyCrashRenderer();
    }
  });
}

import type { BrowserWindow } from "electron";
import { SAVED_PROMISE } from "#sdk/bridge";

type UnsavedChangesOptions = {
  window: BrowserWindow;
  /** Asks whether what has not been saved may go. */
  mayDiscard: () => Promise<boolean>;
  /** Somebody goes on with his work: whatever was to follow the end of his page is called off. */
  onKept: () => void;
};

/**
 * Asks before a page ends that says it has something unsaved, whether its window closes or it loads anew. What it is just saving
 * is waited for. The page stays until there is an answer, so that neither the host nor the system waits for one; then what was to
 * happen is done again. Listens to `close` after those who may prevent it.
 */
export function askBeforeUnload({ window, mayDiscard, onKept }: UnsavedChangesOptions): void {
  const page = window.webContents;
  const reload = () => page.reload();
  const close = () => window.close();
  let goOn = reload;
  let isWaiting = false;
  let isAsking = false;
  let mayGo = false;

  window.on("close", (event) => {
    if (!event.defaultPrevented) goOn = close;
  });
  page.on("will-prevent-unload", async (event) => {
    if (mayGo) event.preventDefault();
    if (mayGo || isWaiting || isAsking) return;
    isWaiting = true;
    const wasSaving = await page.executeJavaScript(`window.${SAVED_PROMISE}`).catch(() => false);
    isWaiting = false;
    if (wasSaving) {
      if (!window.isDestroyed()) goOn();
      return;
    }
    isAsking = true;
    // A box that cannot be shown has not been answered.
    mayGo = await mayDiscard().catch(() => false);
    isAsking = false;
    if (window.isDestroyed()) return;
    if (mayGo) {
      goOn();
    } else {
      goOn = reload;
      onKept();
    }
  });
  // The next document has changes of its own.
  page.on("did-navigate", () => {
    mayGo = false;
    isWaiting = false;
  });
}

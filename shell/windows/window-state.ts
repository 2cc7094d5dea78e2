import type { BrowserWindow } from "electron";
import type { SavedWindowState } from "#shell/preferences";

const QUIET_TIME_MS = 500;

/** Reports where the window stands, once it has come to rest and when it closes. */
export function trackWindowState(window: BrowserWindow, save: (state: SavedWindowState) => void): void {
  let timer: NodeJS.Timeout | undefined;
  const report = () => {
    clearTimeout(timer);
    if (window.isDestroyed() || window.isMinimized()) return;
    // The bounds to come back to, not those of the maximised window.
    const { x, y, width, height } = window.getNormalBounds();
    save({ bounds: { x, y, width, height }, maximized: window.isMaximized(), fullScreen: window.isFullScreen() });
  };
  const reportSoon = () => {
    clearTimeout(timer);
    timer = setTimeout(report, QUIET_TIME_MS);
  };
  window.on("move", reportSoon);
  window.on("resize", reportSoon);
  window.on("maximize", reportSoon);
  window.on("unmaximize", reportSoon);
  window.on("enter-full-screen", reportSoon);
  window.on("leave-full-screen", reportSoon);
  window.on("close", report);
}

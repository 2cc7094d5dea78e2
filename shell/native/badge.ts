import type { App, BrowserWindow, NativeImage } from "electron";
import { drawBadgeDot } from "./badge-dot";

const DOT_SIZE = 16;

type BadgeHost = {
  app: Pick<App, "setBadgeCount">;
  nativeImage: { createFromBitmap(pixels: Buffer, options: { width: number; height: number }): NativeImage };
  platform: NodeJS.Platform;
  window: Pick<BrowserWindow, "setOverlayIcon" | "isDestroyed">;
};

/** Shows the number of unread things: on the app icon, or as a dot on the Windows taskbar, which knows no numbers. */
export function setBadgeCount(count: number, { app, nativeImage, platform, window }: BadgeHost): void {
  if (platform !== "win32") {
    app.setBadgeCount(count);
    return;
  }
  if (window.isDestroyed()) return;
  const size = { width: DOT_SIZE, height: DOT_SIZE };
  const dot = count > 0 ? nativeImage.createFromBitmap(drawBadgeDot(DOT_SIZE), size) : null;
  window.setOverlayIcon(dot, count > 0 ? String(count) : "");
}

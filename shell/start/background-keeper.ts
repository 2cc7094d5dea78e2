import type { MenuItemConstructorOptions, Tray } from "electron";
import { drawDot } from "#shell/native";
import type { PreferencesStore } from "#shell/preferences";
import { fillTemplate, type HostTexts } from "#shell/texts";
import type { HostElectron } from "./host-electron";

const ICON_SIZE = 32;

export type BackgroundKeeper = {
  /** While active, closing the window hides it and the application goes on. */
  isActive(): boolean;
  /** Follows the user's preference. */
  refresh(): void;
  /** Says once that the application is still there. */
  giveHint(): void;
};

type BackgroundKeeperOptions = {
  electron: Pick<HostElectron, "app" | "Menu" | "nativeImage" | "Notification" | "Tray">;
  preferences: PreferencesStore;
  texts: HostTexts;
  menuItems: () => MenuItemConstructorOptions[];
  onOpen: () => void;
};

/** An icon in the system's tray, by which the application can be reached while it has no window. */
export function createBackgroundKeeper({
  electron: { app, Menu, nativeImage, Notification, Tray },
  preferences,
  texts,
  menuItems,
  onOpen,
}: BackgroundKeeperOptions): BackgroundKeeper {
  let tray: Tray | null = null;
  const isActive = () => tray !== null && !tray.isDestroyed();

  function show(): void {
    const navy = [0x38, 0x23, 0x19] as const;
    const size = { width: ICON_SIZE, height: ICON_SIZE, scaleFactor: 2 };
    const icon = nativeImage.createFromBitmap(drawDot(ICON_SIZE, navy), size);
    icon.setTemplateImage(true);
    tray = new Tray(icon);
    tray.setToolTip(app.name);
    tray.setContextMenu(Menu.buildFromTemplate(menuItems()));
    tray.on("click", onOpen);
  }

  return {
    isActive,
    refresh() {
      const wanted = preferences.get().keepRunningInBackground;
      if (wanted && !isActive()) show();
      if (!wanted && isActive()) tray?.destroy();
    },
    giveHint() {
      if (preferences.get().backgroundHintShown || !Notification.isSupported()) return;
      preferences.update({ backgroundHintShown: true });
      const fill = (text: string) => fillTemplate(text, { appName: app.name });
      new Notification({ title: fill(texts.backgroundHintTitle), body: fill(texts.backgroundHintBody) }).show();
    },
  };
}

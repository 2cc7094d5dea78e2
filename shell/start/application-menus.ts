import { PUBLIC_ORIGINS } from "#sdk/addresses";
import type { DesktopSection } from "#sdk/bridge";
import {
  buildApplicationMenuTemplate,
  buildDockMenuItems,
  buildJumpListTasks,
  buildUpdateMenuItem,
  type MenuActions,
} from "#shell/menus";
import type { PreferencesStore } from "#shell/preferences";
import type { HostLanguage, HostTexts } from "#shell/texts";
import type { UpdateController } from "#shell/updates";
import type { HostElectron } from "./host-electron";
import { sectionCommandLine } from "./link-protocol";

type ApplicationMenusOptions = {
  electron: Pick<HostElectron, "app" | "Menu" | "shell">;
  language: HostLanguage;
  texts: HostTexts;
  preferences: PreferencesStore;
  updates: UpdateController;
  navigate: (section: DesktopSection) => void;
  goThroughHistory: (direction: "back" | "forward") => void;
  /** The preference to go on without a window has changed. */
  onKeepRunningChanged: () => void;
};

/** Sets the dock menu and the taskbar's tasks, and returns the function that shows the menu bar as things stand. */
export function installApplicationMenus(options: ApplicationMenusOptions): () => void {
  const { language, navigate, preferences, texts, updates } = options;
  const { app, Menu, shell } = options.electron;
  const { platform } = process;
  const hasLoginItems = platform === "darwin" || platform === "win32";
  const openPage = (name: string) => {
    shell.openExternal(`${PUBLIC_ORIGINS.web}/${language}/${name}`).catch(() => undefined);
  };

  const actions: MenuActions = {
    navigate,
    goBack: () => options.goThroughHistory("back"),
    goForward: () => options.goThroughHistory("forward"),
    openHelpCenter: () => openPage("help"),
    openReleaseNotes: () => openPage("releases"),
    setOpenAtLogin: (openAtLogin) => app.setLoginItemSettings({ openAtLogin }),
    setKeepRunningInBackground(keepRunningInBackground) {
      preferences.update({ keepRunningInBackground });
      options.onKeepRunningChanged();
    },
  };

  if (platform === "darwin") app.dock?.setMenu(Menu.buildFromTemplate(buildDockMenuItems(texts, navigate)));
  if (platform === "win32") {
    app.setUserTasks(buildJumpListTasks(texts, process.execPath, (section) => sectionCommandLine(app, section)));
  }

  return () => {
    const template = buildApplicationMenuTemplate({
      actions,
      appName: app.name,
      texts,
      development: !app.isPackaged,
      platform,
      preferences: {
        openAtLogin: hasLoginItems ? app.getLoginItemSettings().openAtLogin : null,
        keepRunningInBackground: preferences.get().keepRunningInBackground,
      },
      updateItem: buildUpdateMenuItem({
        texts,
        status: updates.getStatus(),
        supported: updates.supported,
        check: () => updates.checkForUpdates({ userInitiated: true }),
        install: () => void updates.install(),
      }),
    });
    Menu.setApplicationMenu(Menu.buildFromTemplate(template));
  };
}

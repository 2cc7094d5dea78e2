import type * as Electron from "electron";

/** The facilities of the system that the host is started with. */
export type HostElectron = Pick<
  typeof Electron,
  | "app"
  | "autoUpdater"
  | "BrowserWindow"
  | "clipboard"
  | "crashReporter"
  | "dialog"
  | "ipcMain"
  | "Menu"
  | "MessageChannelMain"
  | "nativeImage"
  | "net"
  | "Notification"
  | "powerMonitor"
  | "protocol"
  | "safeStorage"
  | "screen"
  | "session"
  | "shell"
  | "Tray"
>;

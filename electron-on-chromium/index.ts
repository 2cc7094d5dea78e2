/*
 * Gathers the facilities under the names that Electron's own module uses, so that an application
 * can import them from here. Importing it creates `app` and thereby schedules the start. The
 * object before the exports has no effect at run time: `satisfies` makes the type check fail for a
 * name that Electron does not have.
 */
import type * as Electron from "electron";
import { app } from "./application/app";
import { isUnderTest } from "./chromium";
import { net } from "./network/net";
import { session } from "./network/session";
import { clipboard } from "./system/clipboard";
import { dialog } from "./system/dialog";
import { autoUpdater, crashReporter, nativeTheme, powerMonitor, screen } from "./system/machine";
import { Menu, MenuItem } from "./system/menu";
import { nativeImage } from "./system/native-image";
import { Notification } from "./system/notification";
import { safeStorage } from "./system/safe-storage";
import { shell } from "./system/system-browser";
import { Tray } from "./system/tray";
import { obeyTest } from "./testing/controls";
import { BrowserWindow } from "./windows/browser-window";
import { ipcMain } from "./windows/ipc-main";
import { MessageChannelMain } from "./windows/message-ports";

/**
 * The same object as the default session's, so handlers registered through either are shared.
 */
const { protocol } = session.defaultSession;

// Runs during import, before the importing application's own code.
if (isUnderTest) obeyTest();

// Each facility has Electron's name; the classes and objects themselves check their members against Electron's.
({
  app,
  autoUpdater,
  BrowserWindow,
  clipboard,
  crashReporter,
  dialog,
  ipcMain,
  Menu,
  MenuItem,
  MessageChannelMain,
  nativeImage,
  nativeTheme,
  net,
  Notification,
  powerMonitor,
  protocol,
  safeStorage,
  screen,
  session,
  shell,
  Tray,
}) satisfies { [Name in keyof typeof Electron]?: unknown };

export {
  app,
  autoUpdater,
  BrowserWindow,
  clipboard,
  crashReporter,
  dialog,
  ipcMain,
  Menu,
  MenuItem,
  MessageChannelMain,
  Notification,
  nativeImage,
  nativeTheme,
  net,
  powerMonitor,
  protocol,
  safeStorage,
  screen,
  session,
  shell,
  Tray,
};

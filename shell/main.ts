/*
 * Starts the desktop host, handing it the Electron modules it works with and the directories of
 * its scripts and pages as arguments.
 */
import { dirname, join } from "node:path";
import { fileURLToPath } from "node:url";
import {
  app,
  autoUpdater,
  BrowserWindow,
  clipboard,
  crashReporter,
  dialog,
  ipcMain,
  Menu,
  MessageChannelMain,
  Notification,
  nativeImage,
  net,
  powerMonitor,
  protocol,
  safeStorage,
  screen,
  session,
  shell,
  Tray,
} from "electron";
import { startDesktopHost } from "#shell/start";

/**
 * Taken from this module's own address, so it does not depend on the working directory. The pages
 * lie beside this directory, under renderer.
 */
const scripts = dirname(fileURLToPath(import.meta.url));

startDesktopHost(
  {
    app,
    autoUpdater,
    BrowserWindow,
    clipboard,
    crashReporter,
    dialog,
    ipcMain,
    Menu,
    MessageChannelMain,
    Notification,
    nativeImage,
    net,
    powerMonitor,
    protocol,
    safeStorage,
    screen,
    session,
    shell,
    Tray,
  },
  { scripts, pages: join(scripts, "..", "renderer", "main_window") },
);

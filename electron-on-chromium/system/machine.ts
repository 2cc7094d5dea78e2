import { EventEmitter } from "node:events";
import { settings } from "../settings";

class PowerMonitor extends EventEmitter {
  isOnBatteryPower(): boolean {
    return false;
  }
}

/** Sleep, resume and the like never happen by themselves: tests raise the events. */
export const powerMonitor = new PowerMonitor();

class Screen extends EventEmitter {
  getAllDisplays() {
    return settings.displays.map((area, index) => ({ id: index + 1, scaleFactor: 1, bounds: area, workArea: area }));
  }

  getPrimaryDisplay() {
    return this.getAllDisplays()[0];
  }
}

export const screen = new Screen();

export const crashReporter = { start(_options: Electron.CrashReporterStartOptions): void {} };

class AutoUpdater extends EventEmitter {
  #feedUrl = "";
  checks = 0;
  installs = 0;

  setFeedURL({ url }: Electron.FeedURLOptions): void {
    this.#feedUrl = url;
  }

  getFeedURL(): string {
    return this.#feedUrl;
  }

  checkForUpdates(): void {
    this.checks++;
  }

  quitAndInstall(): void {
    this.installs++;
  }
}

/** Finds no updates by itself: tests raise its events and read what was asked of it. */
export const autoUpdater = new AutoUpdater();

export const nativeTheme = Object.assign(new EventEmitter(), { themeSource: "system", shouldUseDarkColors: false });

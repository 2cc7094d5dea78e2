/*
 * Drives the application's life from start through ready to the end of the process, and holds what
 * the application tells the system about itself. Control runs through one private state: the
 * constructor schedules the start, `quit` asks listeners and closes windows, and the window list
 * reports back when the last one is gone or one was kept. `exit` is the point of no return, where
 * windows, instance lock and browser are given up in that order. Setters for badge, tasks, menu
 * and login item write to the shared `appearance` object instead of the system.
 */
import { spawn } from "node:child_process";
import { EventEmitter } from "node:events";
import type { BrowserContext } from "playwright-core";
import { hasDisplay, isUnderTest, stopChromium } from "../chromium";
import { deferred } from "../deferred";
import { hostEvent } from "../host-event";
import { settings } from "../settings";
import { BrowserWindow, windowList } from "../windows/browser-window";
import { prepareBrowser } from "../windows/page-requests";
import { type SecondStart, takeInstanceLock } from "./instance-lock";
import { appName, appPackage, appPath, pathOf, setPath, userDataPath } from "./paths";

/** What an application sets on its icon and in the system, for tests to read. */
export const appearance = {
  badgeCount: 0,
  userTasks: [] as Electron.Task[],
  dockMenu: null as Electron.Menu | null,
  aboutPanel: {} as Electron.AboutPanelOptionsOptions,
  loginItem: {} as Electron.Settings,
  linkProtocols: new Set<string>(),
};

/**
 * Runs from left to right, except that a prevented quit falls back: to the state before it when
 * `before-quit` is prevented, to "ready" when a window stays or `will-quit` is prevented.
 */
type LifeCycle = "starting" | "ready" | "quitting" | "gone";

class App
  extends EventEmitter
  implements
    Pick<
      Electron.App,
      | "exit"
      | "getAppPath"
      | "getBadgeCount"
      | "getLocale"
      | "getName"
      | "getPath"
      | "getPreferredSystemLanguages"
      | "getVersion"
      | "isPackaged"
      | "isReady"
      | "quit"
      | "relaunch"
      | "releaseSingleInstanceLock"
      | "requestSingleInstanceLock"
      | "setAboutPanelOptions"
      | "setAsDefaultProtocolClient"
      | "setBadgeCount"
      | "setLoginItemSettings"
      | "setPath"
      | "setUserTasks"
      | "whenReady"
    >
{
  readonly isPackaged = false;
  name = appName;
  /**
   * Switches are accepted and dropped, so `hasSwitch` answers false even for one just appended.
   */
  readonly commandLine = { appendSwitch(_name: string, _value?: string) {}, hasSwitch: () => false };
  readonly dock =
    process.platform === "darwin"
      ? {
          setMenu: (menu: Electron.Menu) => void Object.assign(appearance, { dockMenu: menu }),
          show: async () => {},
          hide() {},
        }
      : undefined;
  #state: LifeCycle = "starting";
  /**
   * Non-null exactly while this process holds the lock; the two lock queries rely on that.
   */
  #releaseLock: (() => void) | null = null;
  readonly #ready = deferred<void>();

  constructor() {
    super();
    // Delayed until the main script has run, so that its listeners for "ready" are attached in
    // time. Without a display `#start` gets to that event without waiting for anything.
    setImmediate(() => this.#start());
    windowList.on("opened", (window: BrowserWindow) => this.emit("browser-window-created", hostEvent({}), window));
    // `emit` returns false when nobody listens, so an application without a "window-all-closed"
    // listener quits with its last window, and one with a listener decides for itself. During a
    // quit the last closed window leads on to `#end` instead.
    windowList.on("closed", () => {
      if (BrowserWindow.getAllWindows().length > 0) return;
      if (this.#state === "quitting") this.#end();
      else if (this.#state === "ready" && !this.emit("window-all-closed")) this.quit();
    });
    // A window that refuses to close cancels the whole quit; otherwise closing the last window
    // later would end the application unasked.
    windowList.on("kept", () => {
      if (this.#state === "quitting") this.#state = "ready";
    });
    // A listener replaces Node's default of dying at once, so a signal takes the same path as
    // `quit` and can be prevented like it.
    for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"] as const) process.on(signal, () => this.quit());
    // Electron reports a promise that nobody waits for, and goes on.
    process.on("unhandledRejection", (reason) => console.error("Unhandled rejection:", reason));
    // The channel closes when the test process goes away. `exit` asks no listener, so the
    // application cannot outlive its test.
    if (isUnderTest) process.on("disconnect", () => this.exit());
  }

  /**
   * The state is checked twice, because a quit may come before this runs or while the browser is
   * being awaited; "ready" must not follow it. Listeners of "ready" are called before promises
   * from `whenReady` continue.
   */
  async #start(): Promise<void> {
    if (this.#state !== "starting") return;
    // The first window waits for the browser, and reports when there is none.
    const browser = prepareBrowser().catch(() => null);
    if (hasDisplay) settings.displays = await readDisplays(await browser);
    if (this.#state !== "starting") return;
    this.#state = "ready";
    this.emit("ready", hostEvent({}), {});
    this.#ready.resolve();
  }

  whenReady(): Promise<void> {
    return this.#ready.promise;
  }

  isReady(): boolean {
    return this.#state !== "starting";
  }

  /**
   * A holder that asks again keeps its lock, since `??=` skips the second taking. The lock belongs
   * to the user-data folder as it is at this moment, so another folder has to be set before the
   * call.
   */
  requestSingleInstanceLock(additionalData?: Record<string, unknown>): boolean {
    const start = { argv: process.argv, workingDirectory: process.cwd(), additionalData };
    this.#releaseLock ??= takeInstanceLock(userDataPath(), start, (second) => this.hearSecondStart(second));
    return this.#releaseLock !== null;
  }

  hasSingleInstanceLock(): boolean {
    return this.#releaseLock !== null;
  }

  releaseSingleInstanceLock(): void {
    this.#releaseLock?.();
    this.#releaseLock = null;
  }

  /** Electron tells of a second start only once the first is ready, and puts switches of its own among the arguments. */
  async hearSecondStart({ argv, workingDirectory, additionalData }: SecondStart): Promise<void> {
    // A start that arrives early is held back here, not lost. With the arguments `["app", "x"]`
    // listeners get `["app", "--allow-file-access-from-files", "x"]`.
    await this.#ready.promise;
    const [program = process.execPath, ...rest] = argv;
    const args = [program, "--allow-file-access-from-files", ...rest];
    this.emit("second-instance", hostEvent({}), args, workingDirectory, additionalData);
  }

  /** What the system does with a link of this application: a second start, or on macOS an event. */
  openLink(url: string): void {
    if (process.platform === "darwin") this.emit("open-url", hostEvent({}), url);
    else this.hearSecondStart({ argv: [process.execPath, url], workingDirectory: process.cwd(), additionalData: null });
  }

  /**
   * Only starts the quit when windows are open: each is asked to close, and the "closed" listener
   * of the constructor calls `#end` after the last. With no windows `#end` is called directly.
   * Repeated calls during a quit do nothing.
   */
  quit(): void {
    if (this.#state === "quitting" || this.#state === "gone") return;
    const before = this.#state;
    this.#state = "quitting";
    const event = hostEvent({});
    this.emit("before-quit", event);
    if (event.defaultPrevented) {
      this.#state = before;
      return;
    }
    const windows = BrowserWindow.getAllWindows();
    if (windows.length === 0) this.#end();
    for (const window of windows) window.close();
  }

  /**
   * The last chance to stay: a prevented "will-quit" leaves the application running without
   * windows.
   */
  #end(): void {
    const event = hostEvent({});
    this.emit("will-quit", event);
    if (event.defaultPrevented) this.#state = "ready";
    else this.exit();
  }

  /**
   * The state changes first, so that the windows destroyed next do not set off `#end` or
   * "window-all-closed" through their "closed" events. A browser that fails to stop is ignored, as
   * the process must end with the given code regardless.
   */
  exit(exitCode = 0): void {
    if (this.#state === "gone") return;
    this.#state = "gone";
    for (const window of BrowserWindow.getAllWindows()) window.destroy();
    this.emit("quit", hostEvent({}), exitCode);
    this.releaseSingleInstanceLock();
    stopChromium()
      .catch(() => {})
      .then(() => process.exit(exitCode));
  }

  /**
   * Does not quit by itself; the new process is spawned once this one emits "quit". It is detached
   * and unreferenced so that it outlives its parent. The default arguments leave out the first
   * entry, which `execPath` replaces.
   */
  relaunch({ args = process.argv.slice(1), execPath = process.execPath }: Electron.RelaunchOptions = {}): void {
    this.once("quit", () => spawn(execPath, args, { detached: true, stdio: "ignore" }).unref());
  }

  getName(): string {
    return this.name;
  }

  setName(name: string): void {
    this.name = name;
  }

  getVersion(): string {
    return appPackage.version ?? "0.0.0";
  }

  getAppPath(): string {
    return appPath;
  }

  getPath(name: string): string {
    return pathOf(name);
  }

  setPath(name: string, path: string): void {
    setPath(name, path);
  }

  getLocale(): string {
    return settings.preferredLanguages[0] ?? "en-US";
  }

  getSystemLocale(): string {
    return this.getLocale();
  }

  getPreferredSystemLanguages(): string[] {
    return settings.preferredLanguages;
  }

  setBadgeCount(count = 0): boolean {
    appearance.badgeCount = count;
    return true;
  }

  getBadgeCount(): number {
    return appearance.badgeCount;
  }

  setUserTasks(tasks: Electron.Task[]): boolean {
    appearance.userTasks = tasks;
    return true;
  }

  setAboutPanelOptions(options: Electron.AboutPanelOptionsOptions): void {
    appearance.aboutPanel = options;
  }

  /**
   * The parameter hides the imported `settings` in this method.
   */
  setLoginItemSettings(settings: Electron.Settings): void {
    appearance.loginItem = settings;
  }

  getLoginItemSettings(): { openAtLogin: boolean } {
    return { openAtLogin: appearance.loginItem.openAtLogin ?? false };
  }

  setAsDefaultProtocolClient(protocol: string, _path?: string, _args?: string[]): boolean {
    appearance.linkProtocols.add(protocol);
    return true;
  }

  /**
   * Knows just the protocols registered in this process, not those of the system.
   */
  isDefaultProtocolClient(protocol: string): boolean {
    return appearance.linkProtocols.has(protocol);
  }

  isInApplicationsFolder(): boolean {
    return true;
  }

  moveToApplicationsFolder(): boolean {
    return false;
  }

  enableSandbox(): void {}
  disableHardwareAcceleration(): void {}
  setAppUserModelId(_id: string): void {}
  showAboutPanel(): void {}
  focus(): void {}
  show(): void {}
  hide(): void {}
}

/** Only the browser knows how much room the display has. */
async function readDisplays(browser: BrowserContext | null) {
  // Playwright sends this function's text to the page, so it must not use anything from the
  // surrounding scope.
  const read = () => {
    const { availLeft = 0, availTop = 0, availWidth, availHeight } = screen as Screen & Record<string, number>;
    return { x: availLeft, y: availTop, width: availWidth, height: availHeight };
  };
  // Without a browser or an open page this is undefined, and the displays already in `settings`
  // stay.
  const display = await browser?.pages()[0]?.evaluate(read);
  return display ? [display] : settings.displays;
}

/**
 * Importing this module creates the one instance, and with it the signal handlers and the
 * scheduled start.
 */
export const app = new App();

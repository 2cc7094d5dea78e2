/*
 * Holds the host's windows as records: flags and a rectangle that methods change and then announce
 * as events. Only bounds and focus reach further, and only when the contents are a browser page.
 * Module state ties the windows together: the set of open ones and the one that has the focus. A
 * window ends through `destroy`, either after `close` has asked its listeners and its page, or
 * when the contents report that they are gone.
 */
import { EventEmitter } from "node:events";
import type { Page } from "playwright-core";
import { appName } from "../application/paths";
import { hasDisplay } from "../chromium";
import { hostEvent } from "../host-event";
import { defaultSession, type Session } from "../network/session";
import type { Contents } from "./contents";
import { PageContents } from "./page-contents";
import { ScriptContents } from "./script-contents";

const DEFAULT_BOUNDS = { x: 0, y: 0, width: 800, height: 600 };

/**
 * Filled by the constructor and emptied by `destroy`. A set keeps insertion order, so listings run
 * from the oldest window to the newest.
 */
const windows = new Set<BrowserWindow>();
/** Hears of windows that open, close, or stay although they were to close. */
export const windowList = new EventEmitter();
/**
 * At most one window has the focus; `focus` takes it from the former holder, and `blur` gives it
 * up only if this window holds it.
 */
let focused: BrowserWindow | null = null;
let lastId = 0;

/**
 * A window. Whether it is shown, maximized or focused is kept as a fact about it; with a display, Chromium's own window is
 * there from the beginning. A window with a session of its own has no page, only its bridge script.
 */
export class BrowserWindow extends EventEmitter {
  readonly id = ++lastId;
  readonly webContents: Contents;
  overlayIcon: Electron.NativeImage | null = null;
  #bounds: Electron.Rectangle;
  #title: string;
  #visible: boolean;
  #maximized = false;
  #minimized = false;
  #fullScreen = false;
  #destroyed = false;

  static getAllWindows(): BrowserWindow[] {
    // A copy, so a caller can close windows while going through the list.
    return [...windows];
  }

  static getFocusedWindow(): BrowserWindow | null {
    return focused;
  }

  static fromWebContents(contents: Contents): BrowserWindow | null {
    return [...windows].find((window) => window.webContents === contents) ?? null;
  }

  static fromId(id: number): BrowserWindow | null {
    return [...windows].find((window) => window.id === id) ?? null;
  }

  constructor(options: Electron.BrowserWindowConstructorOptions = {}) {
    super();
    const { webPreferences = {}, show = true, title = appName } = options;
    const session = (webPreferences.session as unknown as Session | undefined) ?? defaultSession;
    const preferences = { ...webPreferences, session };
    // Compared by identity: leaving the session out and passing the default one both lead to a
    // page.
    this.webContents = session === defaultSession ? new PageContents(preferences) : new ScriptContents(preferences);
    // With `{ width: 1200 }` the result is x 0, y 0, width 1200, height 600. Options given as
    // undefined are dropped first, or they would overwrite the defaults.
    this.#bounds = { ...DEFAULT_BOUNDS, ...pick(options, ["x", "y", "width", "height"]) };
    this.#title = title;
    this.#visible = show;
    this.#applyBounds();
    // Once only: a later load in the same window does not announce it again.
    this.webContents.once("dom-ready", () => this.emit("ready-to-show"));
    // This also fires when `destroy` itself closes the contents; the `#destroyed` flag then ends
    // the handler at once.
    this.webContents.once("destroyed", () => this.#closedByUser());
    windows.add(this);
    windowList.emit("opened", this);
  }

  loadURL(url: string): Promise<void> {
    return this.webContents.loadURL(url);
  }

  show(): void {
    if (!this.#visible) this.emit("show");
    this.#visible = true;
    this.focus();
  }

  showInactive(): void {
    this.#visible = true;
    this.emit("show");
  }

  hide(): void {
    if (!this.#visible) return;
    this.#visible = false;
    // The focus goes first, so a `hide` listener finds the window neither visible nor focused.
    this.blur();
    this.emit("hide");
  }

  isVisible(): boolean {
    // Minimizing leaves `#visible` alone, so `restore` brings back whatever was true before.
    return this.#visible && !this.#minimized;
  }

  focus(): void {
    // Comes before the early return: the page is brought forward even if this window already
    // counts as focused, and only the events are spared.
    if (this.webContents instanceof PageContents) this.webContents.focus();
    if (focused === this) return;
    focused?.blur();
    focused = this;
    this.emit("focus");
  }

  blur(): void {
    if (focused !== this) return;
    focused = null;
    this.emit("blur");
  }

  isFocused(): boolean {
    return focused === this;
  }

  minimize(): void {
    this.#minimized = true;
    this.emit("minimize");
  }

  restore(): void {
    this.#minimized = false;
    this.emit("restore");
  }

  isMinimized(): boolean {
    return this.#minimized;
  }

  maximize(): void {
    this.#maximized = true;
    this.emit("maximize");
  }

  unmaximize(): void {
    this.#maximized = false;
    this.emit("unmaximize");
  }

  isMaximized(): boolean {
    return this.#maximized;
  }

  setFullScreen(flag: boolean): void {
    if (this.#fullScreen === flag) return;
    this.#fullScreen = flag;
    this.emit(flag ? "enter-full-screen" : "leave-full-screen");
  }

  isFullScreen(): boolean {
    return this.#fullScreen;
  }

  getBounds(): Electron.Rectangle {
    return { ...this.#bounds };
  }

  getNormalBounds(): Electron.Rectangle {
    // Maximizing and full screen never touch `#bounds`, so it still holds the normal rectangle.
    return this.getBounds();
  }

  setBounds(bounds: Partial<Electron.Rectangle>): void {
    // Missing sides stay: `{ x: 50 }` on the default bounds gives 50, 0, 800, 600.
    this.#bounds = { ...this.#bounds, ...bounds };
    this.#applyBounds();
    this.emit("move");
    this.emit("resize");
  }

  getTitle(): string {
    return this.#title;
  }

  setTitle(title: string): void {
    this.#title = title;
  }

  setOverlayIcon(icon: Electron.NativeImage | null, _description: string): void {
    this.overlayIcon = icon;
  }

  setMinimumSize(_width: number, _height: number): void {}
  setBackgroundColor(_color: string): void {}
  setTitleBarOverlay(_options: Electron.TitleBarOverlayOptions): void {}
  setMenuBarVisibility(_visible: boolean): void {}
  setAutoHideMenuBar(_hide: boolean): void {}
  flashFrame(_flag: boolean): void {}

  /** Closes the window unless a `close` listener or its page prevents it. */
  async close(): Promise<void> {
    if (this.#destroyed) return;
    const event = hostEvent({});
    this.emit("close", event);
    // Listeners run synchronously inside `emit`, so they must prevent the event before they first
    // wait for anything. The page is asked only if none of them did.
    if (!event.defaultPrevented && (await this.webContents.mayUnload())) this.destroy();
    else windowList.emit("kept", this);
  }

  destroy(): void {
    if (this.#destroyed) return;
    // Set before the contents close, because a page's contents emit `destroyed` during that call;
    // without the flag `#closedByUser` would send a second `close` and come back here.
    this.#destroyed = true;
    this.webContents.close();
    this.blur();
    // Removed before `closed` is emitted, so a listener that counts the remaining windows no
    // longer finds this one.
    windows.delete(this);
    this.emit("closed");
    windowList.emit("closed", this);
  }

  isDestroyed(): boolean {
    return this.#destroyed;
  }

  /** The user closed Chromium's window: nobody can prevent that any more. */
  #closedByUser(): void {
    if (this.#destroyed) return;
    this.emit("close", hostEvent({}));
    this.destroy();
  }

  #applyBounds(): void {
    if (!(this.webContents instanceof PageContents)) return;
    const { width, height } = this.#bounds;
    // Without a display there is no window to place: only width and height matter then, as the
    // size of the page's viewport.
    const apply = (page: Page) => (hasDisplay ? resize(page, this.#bounds) : page.setViewportSize({ width, height }));
    this.webContents
      .page()
      .then(apply)
      .catch(() => {});
  }
}

async function resize(page: Page, { x, y, width, height }: Electron.Rectangle): Promise<void> {
  // Bounds belong to a window and not to a page, so a short-lived session first asks for the
  // window that holds this page.
  const devtools = await page.context().newCDPSession(page);
  const { windowId } = await devtools.send("Browser.getWindowForTarget");
  await devtools.send("Browser.setWindowBounds", { windowId, bounds: { left: x, top: y, width, height } });
  await devtools.detach();
}

function pick<Source extends object, Name extends keyof Source>(source: Source, names: Name[]) {
  const given = names.filter((name) => source[name] !== undefined).map((name) => [name, source[name]]);
  return Object.fromEntries(given) as { [Key in Name]: NonNullable<Source[Key]> };
}

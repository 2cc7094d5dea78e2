/*
 * Drives one browser page on behalf of a window and turns its DevTools and Playwright events into
 * the events of Electron's contents. Page, DevTools session and script link come together in the
 * `#view` promise, on which loading, sending and editing wait. Navigations by the host run through
 * `#show`, which marks them so that `allowsNavigation` lets them pass without asking. Messages
 * from the page arrive in `#hear`, and answers go back over the link.
 */
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import type { CDPSession, Page } from "playwright-core";
import { fromBrowserAddress, toBrowserAddress } from "../addresses";
import { pathOf } from "../application/paths";
import { hasDisplay, isUnderTest } from "../chromium";
import { hostEvent } from "../host-event";
import { Contents, type PagePreferences } from "./contents";
import type { MessagePortMain } from "./message-ports";
import { PageHistory } from "./page-history";
import { PageLink } from "./page-link";
import type { PageMessage } from "./page-messages";
import { claimPage } from "./page-requests";

/** How long a page may take to answer whether it ends. Tests share their machine, so it is longer than a browser's. */
const UNLOAD_PATIENCE_MS = 5_000;

type View = { page: Page; devtools: CDPSession; link: PageLink };

/** A window's contents, shown by a page of the browser. */
export class PageContents extends Contents {
  /**
   * Moves through the history go through `#show` too, so they count as the host's own navigations.
   */
  readonly navigationHistory = new PageHistory((change) => this.#show((page) => change(page)));
  /**
   * Replaced as a whole when a crashed page is reloaded, so it has to be read anew for each use.
   */
  #view: Promise<View>;
  /** The next navigation was asked for by the host, so nobody asks the host about it. */
  #hostNavigates = false;
  #crashed = false;
  #loading = false;
  /**
   * Status of the main frame's latest document response, kept until `did-navigate` reports it; 0
   * before the first.
   */
  #responseStatus = 0;

  constructor(preferences: PagePreferences) {
    super(preferences);
    this.#view = this.#open();
    // Whoever loads a page learns of the failure.
    this.#view.catch(() => {});
  }

  /** The browser page, for tests and for what only the browser can do. */
  async page(): Promise<Page> {
    return (await this.#view).page;
  }

  async loadURL(url: string): Promise<void> {
    await this.preferences.session.grantPermissions(this, url);
    // The host's own address goes along for the error text, since `getURL` still names the
    // previous page at this point.
    await this.#show((page) => page.goto(toBrowserAddress(url)), url);
  }

  /** A crashed page cannot be used again: a new one takes its place. */
  reload(): void {
    if (this.#crashed) {
      this.#crashed = false;
      this.#view.then(({ page }) => page.close()).catch(() => {});
      // Assigned before `loadURL` runs, which would otherwise wait for the crashed page.
      this.#view = this.#open();
      this.loadURL(this.getURL()).catch(() => {});
      return;
    }
    this.mayUnload()
      .then(async (mayUnload) => mayUnload && (await this.#show((page) => page.reload())))
      .catch(() => {});
  }

  reloadIgnoringCache(): void {
    this.reload();
  }

  isCrashed(): boolean {
    return this.#crashed;
  }

  isLoading(): boolean {
    return this.#loading;
  }

  isLoadingMainFrame(): boolean {
    return this.#loading;
  }

  isDevToolsOpened(): boolean {
    return false;
  }

  openDevTools(): void {
    this.emit("devtools-opened");
  }

  closeDevTools(): void {}

  forcefullyCrashRenderer(): void {
    this.#view.then(({ devtools }) => devtools.send("Page.crash")).catch(() => {});
  }

  /** A page that has crashed or hangs has no say, and where nobody can answer a message box none has. */
  override async mayUnload(): Promise<boolean> {
    if (this.#crashed || !isUnderTest) return true;
    const asked = this.page().then((page) => page.evaluate(preventsUnload));
    // A page that is silent for 5,000 ms, or whose evaluation fails, counts as not objecting, so
    // it cannot keep its window open.
    const isPrevented = await Promise.race([asked, wait(UNLOAD_PATIENCE_MS, false)]).catch(() => false);
    if (!isPrevented) return true;
    const event = hostEvent({});
    this.emit("will-prevent-unload", event);
    // The sense is reversed here: preventing this event overrules the page. Without such a
    // listener the page's objection stands and the answer is false.
    return event.defaultPrevented;
  }

  async executeJavaScript(code: string): Promise<unknown> {
    return (await this.page()).evaluate(code);
  }

  send(channel: string, ...args: unknown[]): void {
    this.#tell((link) => link.sendEvent(channel, args, []));
  }

  postMessage(channel: string, message: unknown, transfer: MessagePortMain[] = []): void {
    this.#tell((link) => link.sendEvent(channel, [message], transfer));
  }

  /** The editing commands of menus. */
  #edit(command: string): void {
    // The event names no key, only the editing command that the browser is to carry out where the
    // focus is.
    this.#view
      .then(({ devtools }) => devtools.send("Input.dispatchKeyEvent", { type: "rawKeyDown", commands: [command] }))
      .catch(() => {});
  }

  cut = () => this.#edit("cut");
  copy = () => this.#edit("copy");
  paste = () => this.#edit("paste");
  selectAll = () => this.#edit("selectAll");
  undo = () => this.#edit("undo");
  redo = () => this.#edit("redo");

  replaceMisspelling(text: string): void {
    this.#view.then(({ devtools }) => devtools.send("Input.insertText", { text })).catch(() => {});
  }

  /** Pictures reach the clipboard only on Electron. */
  copyImageAt(_x: number, _y: number): void {}

  focus(): void {
    if (hasDisplay) this.#view.then(({ page }) => page.bringToFront()).catch(() => {});
  }

  close(): void {
    if (this.destroyed) return;
    // Set before the page closes, so that the page's own `close` event does not emit `destroyed` a
    // second time.
    this.destroyed = true;
    this.#view.then(({ page }) => page.close()).catch(() => {});
    this.emit("destroyed");
  }

  /** Asks the host about a navigation that the page or its user began. */
  allowsNavigation(url: string): boolean {
    if (this.#hostNavigates) {
      // The mark is good for one navigation: if the page then moves on by itself, the host is
      // asked.
      this.#hostNavigates = false;
      return true;
    }
    const event = hostEvent({ url, isSameDocument: false, isMainFrame: true, frame: this.mainFrame });
    this.emit("will-navigate", event, url);
    return !event.defaultPrevented;
  }

  async #show(navigate: (page: Page) => Promise<unknown>, url = this.getURL()): Promise<void> {
    const { page } = await this.#view;
    // Set only once the page is there; while it is still opening, nothing is marked as the host's.
    this.#hostNavigates = true;
    try {
      await navigate(page);
    } catch (error) {
      // A message with `net::ERR_NAME_NOT_RESOLVED` yields `ERR_NAME_NOT_RESOLVED loading '…'`;
      // one without such a code yields `ERR_FAILED`.
      const [, reason] = /net::(\w+)/.exec(String(error)) ?? [];
      throw new Error(`${reason ?? "ERR_FAILED"} loading '${url}'`, { cause: error });
    } finally {
      // Also clears a mark that no navigation used up, which would let the page's next one pass
      // unasked.
      this.#hostNavigates = false;
    }
  }

  async #open(): Promise<View> {
    const page = await claimPage(this);
    const devtools = await page.context().newCDPSession(page);
    const link = new PageLink(devtools, (message, ports) => this.#hear(message, ports));
    // Listeners are attached before `Page.enable` turns the events on, so the first ones are not
    // missed.
    this.#watch(page, devtools);
    const { preload, additionalArguments = [] } = this.preferences;
    await devtools.send("Page.enable");
    if (preload) {
      const source = readFileSync(preload, "utf8");
      // Awaited before the view resolves, and `#show` waits for the view, so no address is loaded
      // until the bridge script has been handed over.
      await link.open({ source, argv: [process.execPath, "--type=renderer", ...additionalArguments] });
    }
    return { page, devtools, link };
  }

  #watch(page: Page, devtools: CDPSession): void {
    let mainFrameId = "";
    page.on("popup", (popup) => popup.close().catch(() => {}));
    // Kept for this page alone: `reload` resets `#crashed` before the old page closes, and that
    // close must not end the window's contents.
    let isCrashed = false;
    page.on("crash", () => {
      isCrashed = true;
      this.#crashed = true;
      this.emit("render-process-gone", hostEvent({}), { reason: "crashed", exitCode: 5 });
    });
    page.on("close", () => {
      if (isCrashed || this.destroyed) return;
      this.destroyed = true;
      this.emit("destroyed");
    });
    page.on("download", (download) => {
      // Unseen, files stay with the browser: tests read them there.
      if (hasDisplay) download.saveAs(join(pathOf("downloads"), download.suggestedFilename())).catch(console.error);
    });
    page.on("response", (response) => {
      // Responses for embedded frames and for scripts or pictures are left out; after redirects
      // the last status stands.
      if (response.request().isNavigationRequest() && response.frame() === page.mainFrame()) {
        this.#responseStatus = response.status();
      }
    });
    devtools.on("Page.windowOpen", ({ url, windowName, windowFeatures }) => {
      // The handler only hears of the request: its answer is not read, and the popup is closed in
      // either case.
      this.windowOpenHandler({
        url: fromBrowserAddress(url),
        frameName: windowName,
        features: windowFeatures.join(","),
        disposition: "foreground-tab",
        referrer: { url: "", policy: "no-referrer" },
      });
    });
    devtools.on("Page.frameStartedLoading", () => {
      this.#loading = true;
      this.emit("did-start-loading");
    });
    devtools.on("Page.frameStoppedLoading", () => {
      this.#loading = false;
      this.emit("did-stop-loading");
    });
    devtools.on("Page.frameStartedNavigating", ({ frameId, url, navigationType }) => {
      // Until the first navigation is complete the main frame's id is empty, and the frame is
      // compared with itself, so it counts as the main one.
      const isMainFrame = frameId === (mainFrameId || frameId);
      const isSameDocument = navigationType === "sameDocument" || navigationType === "historySameDocument";
      const address = fromBrowserAddress(url);
      const event = hostEvent({ url: address, isSameDocument, isMainFrame, frame: this.mainFrame });
      this.emit("did-start-navigation", event, address, isSameDocument, isMainFrame);
    });
    devtools.on("Page.frameNavigated", ({ frame }) => {
      // Only embedded frames have a parent; their navigations must not change the window's
      // address.
      if (frame.parentId) return;
      mainFrameId = frame.id;
      // DevTools reports the fragment apart from the address, so the two are joined again.
      this.mainFrame.url = fromBrowserAddress(frame.url + (frame.urlFragment ?? ""));
      this.navigationHistory.refresh(devtools);
      this.emit("did-navigate", hostEvent({}), this.mainFrame.url, this.#responseStatus, "");
    });
    devtools.on("Page.navigatedWithinDocument", ({ frameId, url }) => {
      const isMainFrame = frameId === mainFrameId;
      if (isMainFrame) this.mainFrame.url = fromBrowserAddress(url);
      this.navigationHistory.refresh(devtools);
      this.emit("did-navigate-in-page", hostEvent({}), fromBrowserAddress(url), isMainFrame);
    });
    devtools.on("Page.domContentEventFired", () => this.emit("dom-ready", hostEvent({})));
    devtools.on("Page.loadEventFired", () => this.emit("did-finish-load"));
  }

  #hear(message: Parameters<ConstructorParameters<typeof PageLink>[1]>[0], ports: MessagePortMain[]): void {
    switch (message.type) {
      case "hello":
        // Messages carry `mainFrame` as their sender, so its address is also taken from the
        // script's greeting and does not depend on `frameNavigated` alone.
        this.mainFrame.url = fromBrowserAddress(message.url);
        return;
      case "outside-link":
        // The result is not needed: the call is made so that `will-navigate` listeners learn of
        // the address.
        this.allowsNavigation(message.url);
        return;
      case "send":
        this.hearMessage(message.channel, message.args, ports);
        return;
      case "invoke":
        this.#answer(message);
    }
  }

  async #answer({ id, channel, args }: Extract<PageMessage, { type: "invoke" }>): Promise<void> {
    // Fetched before the handler runs, so a slow answer does not go to a page that has since
    // replaced a crashed one.
    const { link } = await this.#view;
    try {
      link.tell({ type: "result", id, value: await this.answerInvoke(channel, args) });
    } catch (error) {
      // Only text crosses the link: an `Error("no")` on channel `x` arrives as "Error invoking
      // remote method 'x': Error: no".
      link.tell({ type: "failure", id, message: `Error invoking remote method '${channel}': ${error}` });
    }
  }

  #tell(say: (link: PageLink) => void): void {
    // Callbacks on one promise run in the order they were added, so messages sent while the page
    // still opens keep their order.
    this.#view.then(({ link }) => say(link)).catch(() => {});
  }
}

/** Runs in the page. Browsers listen to one only after somebody has used it. */
function preventsUnload(): boolean {
  // `dispatchEvent` returns false when a listener prevented the event, hence the negation: true
  // means that the page objects.
  return navigator.userActivation.hasBeenActive && !dispatchEvent(new Event("beforeunload", { cancelable: true }));
}

import type { BrowserWindow } from "electron";
import { APP_ORIGIN } from "#sdk/addresses";
import { DESKTOP_IPC_CHANNELS, type DesktopIpcChannel, type DesktopNavigationTarget } from "#sdk/bridge";
import { createNavigationRelay } from "#shell/native";
import { askBeforeUnload } from "./unsaved-changes";

type DashboardWindowOptions = {
  /** Creates the window with all its handlers; the function given back removes them. */
  create: () => { window: BrowserWindow; detach: () => void };
  /** Where the user was last. */
  startRoute: () => string;
  /** Whether a window that the user closes is only hidden. */
  staysOnClose: () => boolean;
  onHidden: () => void;
  /** Asks whether what has not been saved may go with the page. */
  mayDiscard: (window: BrowserWindow) => Promise<boolean>;
  /** It may not, and the page stays. */
  onKept: () => void;
};

export type DashboardWindow = {
  current(): BrowserWindow | null;
  /** The live window, or a new one with its page loaded. */
  open(): Promise<BrowserWindow>;
  bringToFront(): Promise<void>;
  /** Opens a place in the dashboard, as soon as a page can. */
  navigate(target: DesktopNavigationTarget): void;
  /** The page listens to `navigate` from now on. */
  pageReady(): void;
  /** Sends an event to the page, if there is one. */
  send(channel: DesktopIpcChannel, payload: unknown): void;
};

/** The one window that shows the dashboard. It may be closed and opened again while the host runs. */
export function createDashboardWindow({
  create,
  startRoute,
  staysOnClose,
  onHidden,
  mayDiscard,
  onKept,
}: DashboardWindowOptions): DashboardWindow {
  let live: BrowserWindow | null = null;

  const current = () => (live && !live.isDestroyed() ? live : null);
  const send = (channel: DesktopIpcChannel, payload: unknown) =>
    current()?.webContents.send(DESKTOP_IPC_CHANNELS[channel], payload);
  const relay = createNavigationRelay((target) => send("nativeNavigationRequested", target));

  async function open(): Promise<BrowserWindow> {
    const held = current();
    if (held) return held;
    const { window, detach } = create();
    live = window;
    relay.pageGone();

    window.on("closed", () => {
      detach();
      if (live !== window) return;
      live = null;
      relay.pageGone();
    });
    window.on("close", (event) => {
      if (!staysOnClose()) return;
      event.preventDefault();
      window.hide();
      onHidden();
    });
    askBeforeUnload({ window, mayDiscard: () => mayDiscard(window), onKept });
    window.on("swipe", (_event, direction) => {
      const { navigationHistory } = window.webContents;
      if (direction === "left") navigationHistory.goBack();
      if (direction === "right") navigationHistory.goForward();
    });
    // A new document must announce itself; frames inside the page come and go without any effect on it.
    window.webContents.on("did-navigate", relay.pageGone);
    window.webContents.on("render-process-gone", relay.pageGone);

    await window.loadURL(APP_ORIGIN + startRoute()).catch((error: NodeJS.ErrnoException) => {
      // A reload has taken over before the page was complete.
      if (error.code !== "ERR_ABORTED") throw error;
    });
    return window;
  }

  return {
    current,
    open,
    send,
    pageReady: relay.pageReady,
    async bringToFront() {
      const window = await open();
      if (window.isMinimized()) window.restore();
      window.show();
      window.focus();
    },
    navigate: relay.deliver,
  };
}

import type { Page } from "playwright-core";
import { app, appearance } from "../application/app";
import { debuggingAddress } from "../chromium";
import type { HostEvent } from "../host-event";
import { type ComputerSettings, settings } from "../settings";
import { clipboard } from "../system/clipboard";
import { openBoxes } from "../system/dialog";
import { autoUpdater, powerMonitor, screen } from "../system/machine";
import { Menu, type MenuItem } from "../system/menu";
import { shownNotifications } from "../system/notification";
import { openedLinks, systemBrowserPage } from "../system/system-browser";
import { Tray } from "../system/tray";
import { BrowserWindow } from "../windows/browser-window";
import { PageContents } from "../windows/page-contents";

export type MenuEntry = { label: string; type: string; enabled: boolean; checked: boolean; items?: MenuEntry[] };

/** What a test may do to a running application from outside, and what it may ask. */
export const controls = {
  debuggingAddress,

  /** The browser's names for the pages of all open windows, oldest first. */
  async windowTargets(): Promise<string[]> {
    const contents = BrowserWindow.getAllWindows().map((window) => window.webContents);
    const pages = contents.filter((content) => content instanceof PageContents).map((content) => content.page());
    // `Promise.all` keeps the order of the windows, whichever page answers first.
    return Promise.all((await Promise.all(pages)).map(targetOf));
  },

  async systemBrowserTarget(): Promise<string | null> {
    const page = await systemBrowserPage();
    // Null until a link has opened the system's browser.
    return page && targetOf(page);
  },

  applicationMenu: (): MenuEntry[] => describe(Menu.getApplicationMenu()),
  contextMenu: (): MenuEntry[] => describe(Menu.popup),
  trayMenu: (): MenuEntry[] => describe(Tray.current?.menu),
  dockMenu: (): MenuEntry[] => describe(appearance.dockMenu as unknown as Menu | null),

  /** Chooses an item by the labels that lead to it. */
  chooseMenuItem: (...labels: string[]): void => find(Menu.getApplicationMenu(), labels).click(),
  chooseContextMenuItem: (...labels: string[]): void => find(Menu.popup, labels).click(),
  chooseTrayItem: (...labels: string[]): void => find(Tray.current?.menu, labels).click(),

  messageBoxes: (): Electron.MessageBoxOptions[] => openBoxes.map(({ options }) => options),

  /** Presses a button of the oldest open message box. */
  answerMessageBox(response: number, checkboxChecked?: boolean): void {
    if (!openBoxes[0]) throw new Error("No message box is open");
    // The box takes itself off the list when answered, so a second call reaches the next one. When
    // `checkboxChecked` is left out, the box's own initial state is used.
    openBoxes[0].answer({ response, checkboxChecked });
  },

  notifications: () => shownNotifications.map(({ title, body }) => ({ title, body })),
  // The index counts in the order of showing, from 0. An index without a notification does
  // nothing.
  clickNotification: (index: number): void => void shownNotifications[index]?.emit("click"),

  badgeCount: (): number => appearance.badgeCount,
  userTasks: (): Electron.Task[] => appearance.userTasks,
  clipboardText: (): Promise<string> => clipboard.readText(),
  openedLinks: (): string[] => openedLinks,
  updaterCalls: () => ({
    checks: autoUpdater.checks,
    installs: autoUpdater.installs,
    feedUrl: autoUpdater.getFeedURL(),
  }),

  // Writes into the shared object instead of replacing it, so every module that imported it reads
  // the new values next time. A list such as `displays` is replaced as a whole. No event is
  // raised; a test that needs one calls `emit` as well.
  changeSettings: (changed: Partial<ComputerSettings>): void => void Object.assign(settings, changed),

  /** Raises an event that only a real computer would. */
  emit(
    source: "app" | "autoUpdater" | "powerMonitor" | "screen" | "webContents" | "window",
    event: string,
    ...args: unknown[]
  ) {
    const window = BrowserWindow.getAllWindows()[0];
    const sources = { app, autoUpdater, powerMonitor, screen, webContents: window?.webContents, window };
    // Without an open window, events for `window` and `webContents` go nowhere and raise no error.
    sources[source]?.emit(event, ...args);
  },

  /** What a click with the right button tells the host. */
  openContextMenu(parameters: Partial<Electron.ContextMenuParams>): void {
    const defaults = {
      x: 0,
      y: 0,
      linkURL: "",
      mediaType: "none",
      selectionText: "",
      misspelledWord: "",
      isEditable: false,
    };
    const editFlags = { canCut: false, canCopy: false, canPaste: false, canSelectAll: false };
    const event = { preventDefault() {} };
    // The test's parameters come last and win over the defaults. They are not merged in depth:
    // whoever passes `editFlags` must pass all four.
    const details = { ...defaults, hasImageContents: false, dictionarySuggestions: [], editFlags, ...parameters };
    BrowserWindow.getAllWindows()[0]?.webContents.emit("context-menu", event, details);
  },

  /** Nobody is left who could answer for a page that has something unsaved, so every page goes. */
  quit(): void {
    // The listeners have to be in place before `app.quit` below, which may make the pages unload.
    for (const { webContents } of BrowserWindow.getAllWindows()) {
      webContents.on("will-prevent-unload", (event: HostEvent) => event.preventDefault());
    }
    app.quit();
  },
};

export type Controls = typeof controls;
export type ControlCall = { id: number; name: keyof Controls; args: unknown[] };
/** Number 0 says that the application listens: what is sent earlier gets lost. */
export type ControlAnswer = { id: number; value?: unknown; error?: string };

/** Lets the test that started this process use the controls. */
export function obeyTest(): void {
  // Calls may overlap, as a slow one does not hold up the next. Answers can thus arrive in another
  // order, and the number is what matches them to their calls.
  process.on("message", async ({ id, name, args }: ControlCall) => {
    const call = controls[name] as (...given: unknown[]) => unknown;
    const answer: ControlAnswer = { id };
    try {
      // Waiting here serves plain and asynchronous controls alike, and turns a rejected promise
      // into an error answer too.
      answer.value = await call.apply(controls, args);
    } catch (error) {
      answer.error = String(error);
    }
    // The test may have gone while the control ran, and then there is nobody to send to.
    if (process.connected) process.send?.(answer);
  });
  // The test should not use 0 for a call of its own, or it could not tell that answer from this
  // message.
  process.send?.({ id: 0 } satisfies ControlAnswer);
}

/**
 * Asks over a short-lived DevTools session, which is detached again once the target has named
 * itself.
 */
async function targetOf(page: Page): Promise<string> {
  const devtools = await page.context().newCDPSession(page);
  const { targetInfo } = await devtools.send("Target.getTargetInfo");
  await devtools.detach();
  return targetInfo.targetId;
}

/**
 * Hidden items are left out at each level, and a missing menu gives an empty list. `items` is
 * present only on an entry with a submenu, even if that is empty.
 */
function describe(menu: Menu | null | undefined): MenuEntry[] {
  return (menu?.items ?? [])
    .filter(({ visible }) => visible)
    .map(({ label, type, enabled, checked, submenu }) => ({
      label,
      type,
      enabled,
      checked,
      ...(submenu && { items: describe(submenu) }),
    }));
}

/**
 * Follows one label for each level: `["File", "Open"]` finds `File` here, then looks for `Open` in
 * its submenu. If `File` has no submenu, the error names `Open`. Hidden items are passed over, and
 * the first of several equal labels is taken. Disabled items are found too; it is `click` that
 * refuses them.
 */
function find(menu: Menu | null | undefined, [label, ...rest]: string[]): MenuItem {
  const item = menu?.items.find((candidate) => candidate.visible && candidate.label === label);
  if (!item) throw new Error(`No menu item "${label}"`);
  return rest.length > 0 ? find(item.submenu, rest) : item;
}

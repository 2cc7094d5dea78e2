/*
 * Creates the main window and ties its page to the rest of the shell. Permissions, navigation, the
 * context menu and crash recovery are all attached before the window is returned, so they are in
 * place before a caller can load a page. Loading is left to that caller, and the window appears
 * once the page is ready to be drawn.
 */
import { app, BrowserWindow, clipboard, dialog, Menu, shell } from "electron";
import { PHONE_CHALLENGE_ORIGIN_ARGUMENT } from "#sdk/bridge";
import type { NormalizeExternalUrl } from "#shell/external";
import type { HostTexts } from "#shell/texts";
import { buildContextMenuTemplate, type ContextMenuActions } from "./context-menu";
import { attachCrashRecovery } from "./crash-recovery";
import { guardNavigation } from "./navigation";
import { limitPermissions } from "./permissions";
import { MINIMUM_WINDOW_SIZE, type WindowPlacement } from "./placement";

type MainWindowOptions = {
  /**
   * Reaches the preload script as a process argument of the renderer, joined to a fixed prefix.
   */
  apiOrigin: string;
  rendererOrigins: ReadonlySet<string>;
  bridgeScriptPath: string;
  texts: HostTexts;
  normalizeExternalUrl: NormalizeExternalUrl;
  /**
   * Gets path and query without the origin, such as "/orders?page=2", and only for pages from the
   * renderer origins.
   */
  onRouteChange: (route: string) => void;
  placement: WindowPlacement;
};

/** On macOS the page draws its own title strip and leaves room for the three buttons. */
const titleBar =
  process.platform === "darwin"
    ? ({ titleBarStyle: "hidden", trafficLightPosition: { x: 18, y: 17 } } as const)
    : undefined;

/** Creates the dashboard's window, still hidden: a page without any access to this machine but the bridge. */
export function createMainWindow(options: MainWindowOptions): BrowserWindow {
  const { apiOrigin, normalizeExternalUrl, onRouteChange, placement, rendererOrigins, texts } = options;
  const window = new BrowserWindow({
    ...placement.bounds,
    ...titleBar,
    backgroundColor: "#f4f6f8",
    minWidth: MINIMUM_WINDOW_SIZE.width,
    minHeight: MINIMUM_WINDOW_SIZE.height,
    show: false,
    title: app.name,
    webPreferences: {
      additionalArguments: [PHONE_CHALLENGE_ORIGIN_ARGUMENT + apiOrigin],
      allowRunningInsecureContent: false,
      contextIsolation: true,
      devTools: !app.isPackaged,
      // A middle click must not open windows. Newer engines ignore this; there the bridge script sees to it.
      disableBlinkFeatures: "Auxclick",
      nodeIntegration: false,
      preload: options.bridgeScriptPath,
      sandbox: true,
      spellcheck: true,
      webSecurity: true,
    },
  });
  const contents = window.webContents;

  // Turns a throw from the normalizer into null, so callers have a single way to see that an
  // address is refused.
  function normalizeLink(url: string): string | null {
    try {
      return normalizeExternalUrl(url);
    } catch {
      return null;
    }
  }
  // Normalizes even what the context menu has already normalized, because navigation hands over
  // raw addresses through this same function. A refused address is dropped silently, as is a
  // failure of the system to open it.
  function openOutside(url: string): void {
    const allowed = normalizeLink(url);
    if (allowed) shell.openExternal(allowed, { activate: true }).catch(() => undefined);
  }

  // Handlers are set on the session, so they also hear requests from other contents that share it;
  // passing these contents lets them refuse those.
  limitPermissions(contents.session, contents, { rendererOrigins, development: !app.isPackaged });
  guardNavigation(contents, { rendererOrigins, openOutside, onRouteChange });
  // A second barrier beside the devTools setting: tools that open in a packaged application are
  // closed again.
  if (app.isPackaged) contents.on("devtools-opened", () => contents.closeDevTools());
  attachContextMenu(window, texts, { normalizeLink, openLink: openOutside });
  attachCrashRecovery({ window, texts, app, dialog });

  // Listens once, so the saved state is applied to the first appearance and does not override what
  // the user does later.
  window.once("ready-to-show", () => {
    if (placement.maximized) window.maximize();
    window.show();
    // Full screen comes last, on a window that is already visible.
    if (placement.fullScreen) window.setFullScreen(true);
  });
  return window;
}

function attachContextMenu(
  window: BrowserWindow,
  texts: HostTexts,
  links: Pick<ContextMenuActions, "normalizeLink" | "openLink">,
): void {
  const contents = window.webContents;
  contents.on("context-menu", (_event, target) => {
    const template = buildContextMenuTemplate(target, texts, {
      ...links,
      replaceMisspelling: (word) => contents.replaceMisspelling(word),
      // The dictionary belongs to the session, so the word is known to every window that shares
      // it.
      addToDictionary: (word) => contents.session.addWordToSpellCheckerDictionary(word),
      copyLink: (url) => clipboard.writeText(url),
      // Uses the point of the click that opened the menu, not where the pointer is when the item
      // is chosen.
      copyImage: () => contents.copyImageAt(target.x, target.y),
    });
    // With nothing to offer, no empty menu pops up.
    if (template.length === 0) return;
    Menu.buildFromTemplate(template).popup({ window, ...(target.frame ? { frame: target.frame } : {}) });
  });
}

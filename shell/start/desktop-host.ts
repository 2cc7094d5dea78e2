import { join } from "node:path";
import type { BrowserWindow } from "electron";
import type { DesktopNavigationTarget, DesktopSection, SessionIdentity, SessionTransitionReason } from "#sdk/bridge";
import { createSessionChanges, findAuthCallbackLink, parseAuthCallbackLink, type SessionChanges } from "#shell/auth";
import { findNavigationTarget, parseDesktopDeepLink } from "#shell/links";
import { buildDockMenuItems } from "#shell/menus";
import { toSavedRoute } from "#shell/preferences";
import { createSessionEpoch } from "#shell/session";
import { fillTemplate } from "#shell/texts";
import { computeWindowPlacement, createMainWindow, trackWindowState } from "#shell/windows";
import { installApplicationMenus } from "./application-menus";
import { type BackgroundKeeper, createBackgroundKeeper } from "./background-keeper";
import { createDashboardWindow } from "./dashboard-window";
import type { HostElectron } from "./host-electron";
import { type HostFolders, type HostServices, openHostServices } from "./host-services";
import { attachPageHandlers, type PageHandlers } from "./page-handlers";

export type DesktopHost = {
  /** Opens the window and everything that serves it, then follows the link that this start carried. */
  begin(commandLine: readonly string[]): Promise<void>;
  bringToFront(): Promise<void>;
  /** Follows a link of the application: a sign-in that comes back, or a place in the dashboard. */
  openLink(link: string): Promise<void>;
  /** Follows the link among a start's arguments. False when there is none. */
  openCommandLine(commandLine: readonly string[]): Promise<boolean>;
  /** Somebody quits: the window is about to close for good, unless he keeps what he has not saved. */
  prepareQuit(): void;
  /** The last window is gone. */
  goOnWithoutWindow(): void;
  dispose(): void;
};

type Running = { services: HostServices; sessionChanges: SessionChanges; keeper: BackgroundKeeper };

/** The host from the moment when this process is the only one: what it holds, and how its pieces act on each other. */
export function createDesktopHost(electron: HostElectron, folders: HostFolders): DesktopHost {
  const { app, powerMonitor, screen } = electron;
  let running: Running | null = null;
  let pageHandlers: PageHandlers | null = null;
  /** What somebody has begun that closes the window for good. It follows when the window is gone. */
  let ending: (() => void) | null = null;
  /** A sign-in that came back before anything could complete it. */
  let waitingSignIn: string | null = null;

  const sessionEpoch = createSessionEpoch({ onTransitionBegin: () => pageHandlers?.cutSession() });

  const dashboard = createDashboardWindow({
    create: createWindow,
    startRoute: () => {
      const { preferences, language } = requireRunning().services;
      return preferences.get().lastRoute ?? `/${language}`;
    },
    staysOnClose: () => !ending && runsInBackground(),
    onHidden: () => running?.keeper.giveHint(),
    mayDiscard,
    onKept: () => {
      ending = null;
    },
  });

  function requireRunning(): Running {
    if (!running) throw new Error("Desktop runtime is not ready");
    return running;
  }

  const runsInBackground = () => running?.keeper.isActive() ?? false;

  function createWindow(): { window: BrowserWindow; detach: () => void } {
    const { services, sessionChanges } = requireRunning();
    const { config, normalizeExternalUrl, preferences, texts } = services;
    const window = createMainWindow({
      apiOrigin: config.apiBaseUrl.origin,
      rendererOrigins: config.rendererOrigins,
      bridgeScriptPath: join(folders.scripts, "bridge.cjs"),
      texts,
      normalizeExternalUrl,
      onRouteChange: saveRoute,
      placement: computeWindowPlacement(
        preferences.get().window,
        screen.getAllDisplays().map(({ workArea }) => workArea),
        screen.getPrimaryDisplay().workArea,
      ),
    });
    trackWindowState(window, (state) => preferences.update({ window: state }));
    const handlers = attachPageHandlers({
      electron,
      folders,
      services,
      sessionChanges,
      sessionEpoch,
      window,
      dashboard,
      openTarget,
      bringToFront,
    });
    pageHandlers = handlers;
    return {
      window,
      detach() {
        handlers.dispose();
        if (pageHandlers === handlers) pageHandlers = null;
      },
    };
  }

  /** In the words of the page's own question. */
  async function mayDiscard(window: BrowserWindow): Promise<boolean> {
    const { texts } = requireRunning().services;
    // Whoever quits from the tray does not see the window.
    await bringToFront();
    const { response } = await electron.dialog.showMessageBox(window, {
      type: "question",
      message: texts.discardMessage,
      detail: texts.discardDetail,
      buttons: [texts.keepEditing, texts.discard],
      defaultId: 0,
      cancelId: 0,
    });
    return response === 1;
  }

  function closeAndInstall(install: () => void): void {
    const window = dashboard.current();
    ending = install;
    // The facility would close the window itself, and install with the next close if this one is called off.
    if (window) window.close();
    else install();
  }

  function saveRoute(route: string): void {
    const { preferences } = requireRunning().services;
    const lastRoute = toSavedRoute(route);
    if (lastRoute && lastRoute !== preferences.get().lastRoute) preferences.update({ lastRoute });
  }

  /** Nothing that the host keeps of one person or organization stays for the next. */
  function followSession(
    { preferences, store }: HostServices,
    [before, after]: [SessionIdentity | null, SessionIdentity | null],
    reason: SessionTransitionReason,
  ): void {
    if (reason === "signed-out") {
      pageHandlers?.showBadge(0);
      preferences.update({ lastRoute: null });
      store.clearAll();
    } else {
      store.transition(before, after);
    }
  }

  async function begin(commandLine: readonly string[]): Promise<void> {
    const services = await openHostServices({ electron, folders, closeAndInstall });
    // The application is being moved, and starts again from its new place.
    if (!services) return;
    services.auth.readAhead();
    const { preferences, texts, updates } = services;
    const navigate = (section: DesktopSection) => openTarget({ type: "section", section });
    const keeper = createBackgroundKeeper({
      electron,
      preferences,
      texts,
      menuItems: () => [
        ...buildDockMenuItems(texts, navigate),
        { type: "separator" },
        { label: fillTemplate(texts.quit.other, { appName: app.name }), role: "quit" },
      ],
      onOpen: bringToFront,
    });
    const sessionChanges = createSessionChanges({
      auth: services.auth,
      sessionEpoch,
      onSessionTransition: (before, after, reason) => followSession(services, [before, after], reason),
      onSessionChanged: (event) => dashboard.send("authSessionChanged", event),
    });
    running = { services, sessionChanges, keeper };

    const showMenus = installApplicationMenus({
      electron,
      language: services.language,
      texts,
      preferences,
      updates,
      navigate,
      goThroughHistory(direction) {
        const history = dashboard.current()?.webContents.navigationHistory;
        if (direction === "back") history?.goBack();
        else history?.goForward();
      },
      onKeepRunningChanged: keeper.refresh,
    });
    updates.onStatusChanged(showMenus);
    powerMonitor.on("resume", updates.handleResume);
    showMenus();

    await dashboard.open();
    keeper.refresh();
    const signIn = waitingSignIn ?? findAuthCallbackLink(commandLine);
    const target = findNavigationTarget(commandLine);
    if (target) dashboard.navigate(target);
    if (signIn) await completeSignIn(signIn);
  }

  async function bringToFront(): Promise<void> {
    // Nothing can be brought forward before the start is through, and a window that fails to open says so itself.
    await dashboard.bringToFront().catch(() => undefined);
  }

  async function openTarget(target: DesktopNavigationTarget): Promise<void> {
    dashboard.navigate(target);
    await bringToFront();
  }

  async function completeSignIn(link: string): Promise<void> {
    if (!running) {
      waitingSignIn ??= link;
      return;
    }
    try {
      await running.sessionChanges.completeSignIn(link);
    } catch (error) {
      console.error("Desktop sign-in failed:", error instanceof Error ? error.message : "");
    }
    await bringToFront();
  }

  return {
    begin,
    bringToFront,

    async openLink(link) {
      const target = parseDesktopDeepLink(link);
      if (parseAuthCallbackLink(link)) await completeSignIn(link);
      else if (target) await openTarget(target);
    },

    async openCommandLine(commandLine) {
      const signIn = findAuthCallbackLink(commandLine);
      const target = findNavigationTarget(commandLine);
      if (signIn) await completeSignIn(signIn);
      else if (target) await openTarget(target);
      return Boolean(signIn || target);
    },

    prepareQuit() {
      ending = () => app.quit();
    },

    goOnWithoutWindow() {
      const next = ending;
      ending = null;
      if (next) next();
      else if (process.platform !== "darwin" && !runsInBackground()) app.quit();
    },

    dispose() {
      running?.services.updates.dispose();
    },
  };
}

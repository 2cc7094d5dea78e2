/*
 * Connects the page of one window to the services of the host. All parts share one set of channels
 * and one sender check, which are built first and spread into every registration. The parts form
 * two groups: traffic, whose bridges hold open work and can be reset, and removers, plain
 * functions that undo a registration. A change of session touches only the first group, while
 * closing the window ends both.
 */
import { join } from "node:path";
import type { BrowserWindow } from "electron";
import type { DesktopNavigationTarget } from "#sdk/bridge";
import { readStorageIdentity, registerAuthHandlers, type SessionChanges } from "#shell/auth";
import { createHostChannels, createSenderCheck } from "#shell/channels";
import { registerClipboardHandler } from "#shell/clipboard";
import { registerExternalHandler } from "#shell/external";
import { createFileTransferBridge } from "#shell/files";
import { createGatewayProxy, createGatewaySocketFactory } from "#shell/gateway";
import { createNotificationPresenter, registerNativeBridgeHandlers, setBadgeCount } from "#shell/native";
import { createNetworkBridge } from "#shell/network";
import type { SessionEpoch } from "#shell/session";
import { registerStorageHandlers } from "#shell/storage";
import { registerUpdateBridgeHandlers } from "#shell/updates";
import type { DashboardWindow } from "./dashboard-window";
import type { HostElectron } from "./host-electron";
import type { HostFolders, HostServices } from "./host-services";

type PageHandlersOptions = {
  electron: HostElectron;
  folders: HostFolders;
  services: HostServices;
  sessionChanges: SessionChanges;
  /**
   * The gateway proxy, the network bridge and the storage handlers get this same object, so that
   * all three go by one epoch.
   */
  sessionEpoch: SessionEpoch;
  window: BrowserWindow;
  dashboard: Pick<DashboardWindow, "pageReady" | "send">;
  openTarget: (target: DesktopNavigationTarget) => void;
  bringToFront: () => void;
};

export type PageHandlers = {
  /** Ends every request, transfer and connection that the page has open: its session is about to change. */
  cutSession(): void;
  /**
   * Sets the badge from the host's side, by the same function that serves the page's own requests.
   */
  showBadge(count: number): void;
  /**
   * Has to run before another window is attached to the same ipcMain, since Electron refuses a
   * second handler for a channel that still has one.
   */
  dispose(): void;
};

/** Serves the page of one window: everything that the bridge object offers. */
export function attachPageHandlers(options: PageHandlersOptions): PageHandlers {
  const { electron, folders, services, sessionChanges, sessionEpoch, window, dashboard } = options;
  const { app, clipboard, ipcMain, nativeImage, Notification, shell } = electron;
  const { auth, config, network, normalizeExternalUrl, store, updates } = services;
  const { apiBaseUrl, gatewayUrl } = config;
  const ipc = createHostChannels(ipcMain);
  // Bound to this window and the configured origins, so another window needs a check of its own.
  const assertSender = createSenderCheck({ window, rendererOrigins: config.rendererOrigins });
  const page = { ipc, assertSender };

  const showBadge = (count: number) => setBadgeCount(count, { app, nativeImage, platform: process.platform, window });

  // Each bridge gets its own fetch from the network service. File transfers get storage origins in
  // place of the sign-in and the session epoch.
  const traffic = [
    createGatewayProxy({
      ...page,
      apiBaseUrl,
      gatewayUrl,
      auth,
      createGatewaySocket: createGatewaySocketFactory({
        electron,
        script: join(folders.scripts, "gateway-worker.cjs"),
      }),
      fetchImpl: network.controlFetch,
      sessionEpoch,
    }),
    createNetworkBridge({
      ...page,
      apiBaseUrl,
      auth,
      fetchImpl: network.rendererFetch,
      sessionEpoch,
      onAuthoritativeSessionLoss: sessionChanges.endLostSession,
    }),
    createFileTransferBridge({
      ...page,
      fetchImpl: network.transferFetch,
      storageOrigins: services.storageOrigins,
      development: !app.isPackaged,
    }),
  ];
  // Registration happens while this array is built, and each call returns the function that takes
  // it back. A new handler belongs in this list, or it would outlive the window.
  const removers = [
    registerAuthHandlers({ ...page, auth, sessionChanges }),
    registerClipboardHandler({ ...page, clipboard }),
    registerExternalHandler({ ...page, shell, normalizeExternalUrl }),
    registerNativeBridgeHandlers({
      ...page,
      onNavigationReady: dashboard.pageReady,
      setBadgeCount: showBadge,
      showNotification: createNotificationPresenter(Notification, ({ target }) =>
        target ? options.openTarget(target) : options.bringToFront(),
      ),
    }),
    registerStorageHandlers({
      ...page,
      auth: { getSessionIdentity: () => readStorageIdentity(auth) },
      sessionEpoch,
      store,
    }),
    registerUpdateBridgeHandlers({
      ...page,
      controller: updates,
      // Runs the other way round from the rest: the host sends to the page whenever the update
      // controller has a new status.
      sendStatus: (status) => dashboard.send("updateStatusChanged", status),
    }),
  ];

  return {
    showBadge,
    // Uses reset and not dispose, and leaves the removers alone, because the page stays and still
    // needs its handlers under the next session.
    cutSession() {
      for (const bridge of traffic) bridge.reset();
    },
    dispose() {
      for (const bridge of traffic) bridge.dispose();
      for (const remove of removers) remove();
    },
  };
}

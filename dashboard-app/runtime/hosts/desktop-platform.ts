/*
 * Builds the platform object for desktop pages out of the host's bridge, and keeps the page in
 * step with the host's session. A session event from the host drops the cached snapshot and enters
 * the transition queue, which closes storage, aborts requests, cleans up and then tells the
 * listeners. Calls that change the session wait for that queue before they return, so a caller
 * that goes on sees the new session. If a transition fails, storage and network stay closed and
 * the page is reloaded, unless a newer session is already on its way.
 */
import { assertDesktopAuthLocale } from "#sdk/auth";
import type { DesktopBridge } from "#sdk/bridge";
import { createDesktopNetwork } from "../network/desktop-network";
import { createDesktopFileTransfer } from "../network/presigned-files";
import { DESKTOP_CAPABILITIES } from "../platform/capabilities";
import type { DashboardPlatform } from "../platform/dashboard-platform";
import { createSessionBoundStorage } from "../session-state/session-bound-storage";
import { clearSessionDraftStores, invalidateSessionCaches } from "../session-state/session-clean-up";
import { createSessionSnapshotCache } from "../session-state/session-snapshot-cache";
import {
  createSessionTransitionQueue,
  SessionTransitionSupersededError,
} from "../session-state/session-transition-queue";
import { createDesktopGatewaySocketTransport, DESKTOP_GATEWAY_URL } from "./desktop-gateway-socket";
import { createListenerSet } from "./listener-set";
import { windowLifecycle } from "./window-lifecycle";

export type DesktopPlatformOptions = {
  bridge: DesktopBridge;
  /** Cards can be paid in the page: a publishable key is configured. */
  embeddedStripe: boolean;
  /** Begins the page anew, when it could not leave the old session behind. */
  reloadPage: () => void;
};

type DesktopStorage = ReturnType<typeof createSessionBoundStorage>;

/** The platform object of the desktop's pages, around the bridge to the host. */
export function createDesktopPlatform({
  bridge,
  embeddedStripe,
  reloadPage,
}: DesktopPlatformOptions): DashboardPlatform & { readonly storage: DesktopStorage } {
  const storage = createSessionBoundStorage(bridge.storage);
  const retiring = createListenerSet();
  const changed = createListenerSet();
  // Replaced at each transition. Take the signal from here when it is needed; a kept one belongs
  // to a session that may be over.
  let session = new AbortController();
  // Set by signOut and used up by the next signed-out event, since the host's event does not say
  // who asked for it.
  let ownsSignOutNavigation = false;

  const transitions = createSessionTransitionQueue({
    begin(epoch) {
      storage.beginSessionTransition(epoch);
      // Aborting ends the requests that hold the old signal. The new controller must follow at
      // once, or requests of the next session would start out aborted.
      session.abort(new Error("Desktop network session changed"));
      session = new AbortController();
    },
    cleanup: (epoch) => clearSessionDraftStores(bridge.storage, epoch),
    invalidate: invalidateSessionCaches,
    retire: retiring.call,
    complete: storage.completeSessionTransition,
    notify: changed.call,
  });
  const snapshots = createSessionSnapshotCache(bridge.auth, Date.now, transitions.waitUntilReady);

  /** Storage and network stay closed, so that nothing of the old session can show. A fresh page opens them again. */
  async function recover(error: unknown, epoch: number): Promise<void> {
    // A newer change has overtaken this one and does the cleaning up, so there is nothing to
    // recover.
    if (error instanceof SessionTransitionSupersededError) return;
    // If the host can't tell its epoch, the failed one counts as current and the page reloads.
    // Example: the change to epoch 2 fails. If the host says 3, nothing happens here; if it says 2
    // or refuses, the page begins anew.
    const current = await bridge.storage.captureSessionEpoch().catch(() => epoch);
    // Otherwise the news of the next session is on its way, and cleans up for both.
    if (current === epoch) reloadPage();
  }

  const stopFollowing = bridge.auth.onSessionChanged((hostEvent) => {
    // Done at once and ahead of the queue, so that the cached user and identity of the old session
    // are not kept while the transition waits.
    snapshots.invalidate();
    // Read before the next line clears the flag. Events with other reasons leave the flag alone,
    // so a sign-out still under way keeps its mark.
    const isOwned = hostEvent.reason === "signed-out" && ownsSignOutNavigation;
    if (hostEvent.reason === "signed-out") ownsSignOutNavigation = false;
    const event = isOwned ? { ...hostEvent, navigationOwnedByCaller: true } : hostEvent;
    transitions.enqueue(event).catch((error) => recover(error, event.epoch));
  });
  // An event can't go over the bridge.
  globalThis.window?.addEventListener("pagehide", () => stopFollowing(), { once: true });
  // The first request then finds the session known.
  storage.observeSessionEpoch().catch(() => {});

  /** Whoever changes the session goes on only when the page has followed. */
  async function andFollow<Result>(call: Promise<Result>): Promise<Result> {
    try {
      return await call;
    } finally {
      // Waits after a failed call too, as the session may have changed all the same. If the wait
      // itself fails, its error replaces the result or the error of the call.
      await transitions.waitUntilReady();
    }
  }

  return {
    surface: "desktop",
    auth: {
      executeOperation: (operation) => andFollow(bridge.auth.executeOperation(operation)),
      ...(bridge.auth.phoneOtpChallengeOrigin && { phoneOtpChallengeOrigin: bridge.auth.phoneOtpChallengeOrigin }),
      // Reads the same snapshot as getUser.
      getSessionIdentity: async () => (await snapshots.read()).identity,
      getUser: async () => (await snapshots.read()).user,
      hostedSignInUrl: () => null,
      onSessionChanged: changed.add,
      onSessionRetiring: retiring.add,
      async requestSignIn(locale) {
        await bridge.auth.request(assertDesktopAuthLocale(locale));
      },
      async signOut({ navigationOwnedByCaller = false } = {}) {
        // Set before the host is called, because its event can arrive before the call returns.
        if (navigationOwnedByCaller) ownsSignOutNavigation = true;
        const signOut = bridge.auth.signOut().catch((error) => {
          // A failed sign-out may bring no event. A flag left standing would then mark a later
          // sign-out that the caller did not ask for.
          ownsSignOutNavigation = false;
          throw error;
        });
        await andFollow(signOut);
      },
      switchOrganization: (organizationId) => andFollow(bridge.auth.switchOrganization(organizationId)),
    },
    capabilities: embeddedStripe ? Object.freeze({ ...DESKTOP_CAPABILITIES, embeddedStripe }) : DESKTOP_CAPABILITIES,
    clipboard: { writeText: (text) => bridge.clipboard.writeText(text) },
    files: createDesktopFileTransfer(bridge.files),
    gatewayUrl: DESKTOP_GATEWAY_URL,
    gatewaySocketTransport: createDesktopGatewaySocketTransport(bridge.gateway),
    lifecycle: windowLifecycle,
    native: {
      setBadgeCount: (count) => bridge.native.setBadgeCount(count),
      showNotification: (notification) => bridge.native.showNotification(notification),
    },
    network: createDesktopNetwork({
      host: bridge.network,
      observeSessionEpoch: storage.observeSessionEpoch,
      // A function and not the signal itself, because begin() puts a new controller in place at
      // each transition.
      sessionSignal: () => session.signal,
    }),
    // The bridge takes the address as a string, so the URL object is turned into one here.
    openExternal: (url) => bridge.shell.openExternal(url.href),
    storage,
    telemetry: { captureError() {}, track() {} },
    updates: bridge.updates,
  };
}

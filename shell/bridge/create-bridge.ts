/*
 * Builds the page's API on top of three injected primitives: invoke for questions with one answer,
 * openPort for streams and the gateway, and subscribe for events from the host. Questions pass
 * through one helper that unwraps the host's answer or throws its message. Since Electron comes in
 * only through these primitives, the same code runs under test with fakes.
 */
import { parseDesktopAuthOperation } from "#sdk/auth";
import {
  assertBadgeCount,
  assertClipboardText,
  assertSessionEpoch,
  assertStorageKey,
  assertStorageValue,
  assertUpdateStatus,
  type BridgeAnswer,
  DESKTOP_IPC_CHANNELS as CHANNELS,
  type DesktopBridge,
  PHONE_CHALLENGE_ORIGIN_ARGUMENT,
  type SessionChangedEvent,
  validateDesktopNotification,
  validateNavigationTarget,
} from "#sdk/bridge";
import { createGatewayHandle, createStreamHandle, type PagePort } from "./port-handles";

/** What the bridge script reaches the host by. */
export type BridgeLink = {
  invoke(channel: string, ...args: unknown[]): Promise<unknown>;
  /** Sends a request with one end of a new message channel and returns the other. */
  openPort(channel: string, request: unknown): PagePort;
  /** Listens to the host's events on a channel. Returns the function that ends it. */
  subscribe(channel: string, listener: (payload: unknown) => void): () => void;
  /**
   * Searched for the argument that carries the phone challenge origin.
   */
  processArguments: readonly string[];
  platform: string;
};

/** The object by which a page reaches the host. It checks every value before it leaves the page. */
export function createDesktopBridge({
  invoke,
  openPort,
  subscribe,
  processArguments,
  platform,
}: BridgeLink): DesktopBridge {
  // The host reports failure as a value with a message, which becomes a plain Error here. The type
  // parameter is only a cast: an answer whose shape matters has to be checked by the caller, as
  // getStatus does.
  async function ask<Answer>(channel: string, ...args: unknown[]): Promise<Answer> {
    const answer = (await invoke(channel, ...args)) as BridgeAnswer;
    if (!answer.ok) throw new Error(answer.message);
    return answer.value as Answer;
  }

  // Without the argument this is undefined, and with nothing after the prefix it is an empty
  // string; in both cases the auth object gets no phoneOtpChallengeOrigin key.
  const challengeOrigin = processArguments
    .find((argument) => argument.startsWith(PHONE_CHALLENGE_ORIGIN_ARGUMENT))
    ?.slice(PHONE_CHALLENGE_ORIGIN_ARGUMENT.length);

  return {
    auth: {
      // Marked async so that an operation the parser refuses rejects the promise instead of
      // throwing at the caller. The other methods that check their arguments do the same.
      executeOperation: async (operation) => ask(CHANNELS.authExecuteOperation, parseDesktopAuthOperation(operation)),
      getUser: () => ask(CHANNELS.authGetUser),
      getSessionIdentity: () => ask(CHANNELS.authGetSessionIdentity),
      ...(challengeOrigin ? { phoneOtpChallengeOrigin: challengeOrigin } : {}),
      onSessionChanged: (listener) =>
        subscribe(CHANNELS.authSessionChanged, (event) => listener(event as SessionChangedEvent)),
      request: (locale) => ask(CHANNELS.authRequest, locale),
      signOut: () => ask(CHANNELS.authSignOut),
      switchOrganization: (organizationId) => ask(CHANNELS.authSwitchOrganization, organizationId),
    },
    clipboard: {
      writeText: async (text) => ask(CHANNELS.clipboardWriteText, assertClipboardText(text)),
    },
    files: {
      open: async (request) => createStreamHandle(openPort(CHANNELS.filesOpen, request)),
    },
    gateway: {
      open: async (request) => createGatewayHandle(openPort(CHANNELS.gatewayOpen, request)),
    },
    network: {
      open: async (request) => createStreamHandle(openPort(CHANNELS.networkOpen, request)),
    },
    native: {
      async navigationReady(listener) {
        // Subscribing comes before telling the host that the page is ready, because a target sent
        // straight after that would otherwise find no listener.
        const unsubscribe = subscribe(CHANNELS.nativeNavigationRequested, (target) =>
          listener(validateNavigationTarget(target)),
        );
        try {
          await ask(CHANNELS.nativeNavigationReady);
        } catch (error) {
          // On failure the caller never receives the unsubscribe function, so the listener has to
          // be removed here.
          unsubscribe();
          throw error;
        }
        return unsubscribe;
      },
      setBadgeCount: async (count) => ask(CHANNELS.nativeSetBadgeCount, assertBadgeCount(count)),
      showNotification: async (notification) =>
        ask(CHANNELS.nativeShowNotification, validateDesktopNotification(notification)),
    },
    platform: platform === "darwin" || platform === "win32" ? platform : "linux",
    shell: {
      openExternal: (url) => ask(CHANNELS.shellOpenExternal, url),
    },
    storage: {
      captureSessionEpoch: () => ask(CHANNELS.storageCaptureSessionEpoch),
      get: async (key, epoch) => ask(CHANNELS.storageGet, assertStorageKey(key), assertSessionEpoch(epoch)),
      remove: async (key, epoch) => ask(CHANNELS.storageRemove, assertStorageKey(key), assertSessionEpoch(epoch)),
      set: async (key, value, epoch) =>
        ask(CHANNELS.storageSet, assertStorageKey(key), assertStorageValue(value), assertSessionEpoch(epoch)),
    },
    updates: {
      checkForUpdates: () => ask(CHANNELS.updateCheck),
      // Checked on the way in, unlike most answers, with the same assertion that guards pushed
      // statuses.
      getStatus: async () => assertUpdateStatus(await ask(CHANNELS.updateGetStatus)),
      install: () => ask(CHANNELS.updateInstall),
      onStatusChanged: (listener) =>
        subscribe(CHANNELS.updateStatusChanged, (status) => listener(assertUpdateStatus(status))),
    },
  };
}

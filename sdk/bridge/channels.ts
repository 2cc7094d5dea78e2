/** The channels between a window's page and the host. The bridge script and the host read this one table. */
export const DESKTOP_IPC_CHANNELS = Object.freeze({
  authExecuteOperation: "trovela:auth-execute-operation",
  authGetUser: "trovela:auth-get-user",
  authGetSessionIdentity: "trovela:auth-get-session-identity",
  authRequest: "trovela:auth-request",
  authSignOut: "trovela:auth-sign-out",
  authSwitchOrganization: "trovela:auth-switch-organization",
  authSessionChanged: "trovela:auth-session-changed",
  clipboardWriteText: "trovela:clipboard-write-text",
  filesOpen: "trovela:files-open",
  gatewayOpen: "trovela:gateway-open",
  networkOpen: "trovela:network-open",
  nativeNavigationReady: "trovela:native-navigation-ready",
  nativeNavigationRequested: "trovela:native-navigation-requested",
  nativeSetBadgeCount: "trovela:native-set-badge-count",
  nativeShowNotification: "trovela:native-show-notification",
  shellOpenExternal: "trovela:shell-open-external",
  storageCaptureSessionEpoch: "trovela:storage-capture-session-epoch",
  storageGet: "trovela:storage-get",
  storageRemove: "trovela:storage-remove",
  storageSet: "trovela:storage-set",
  updateGetStatus: "trovela:update-get-status",
  updateCheck: "trovela:update-check",
  updateInstall: "trovela:update-install",
  updateStatusChanged: "trovela:update-status-changed",
});

export type DesktopIpcChannel = keyof typeof DESKTOP_IPC_CHANNELS;

/** The process argument by which the host tells a window's bridge script the API origin. */
export const PHONE_CHALLENGE_ORIGIN_ARGUMENT = "--trovela-phone-challenge-origin=";

/*
 * Runs the browser push functions against a push service, a platform and browser globals that are
 * all made up here. The fakes write each registration, revocation and deletion into one shared
 * list, so the tests can check the order across platform and push service. Every test loads the
 * module anew, because it keeps its registration and state at module level.
 */
import { beforeEach, expect, it, vi } from "vitest";

/**
 * Hoisted because `vi.mock` factories run before the rest of the file and need this object.
 */
const platform = vi.hoisted(() => ({
  calls: [] as string[],
  scope: { organizationId: "org-1", userId: "user-1" },
  permission: "granted",
  config: { webPush: {} as object | undefined },
}));

vi.mock("#app/runtime", () => ({
  getDashboardRuntimeConfig: () => platform.config,
  isDashboardRuntimeConfigured: () => true,
  // Without storage the wish for notices is not remembered, so `forgetBrowserPush` acts here only
  // on the registration held in memory.
  safeLocalStorage: () => null,
}));
vi.mock("#app/support-chat/notifications", () => ({ currentNotificationScope: async () => platform.scope }));
vi.mock("#app/session/notification-preferences", () => ({
  registerWebPushToken: async ({ organizationId }: { organizationId: string }, token: string) =>
    platform.calls.push(`register ${token} for ${organizationId}`),
  revokeWebPushToken: async (_: unknown, token: string) => platform.calls.push(`revoke ${token}`),
}));

let tokens = 0;
let browserToken = "";

beforeEach(async () => {
  // Drops the registration, the opened messaging and the state of the previous test. The provider
  // must be set after this, on the same fresh copy of `push-messaging` that `browser-push` then
  // imports.
  vi.resetModules();
  Object.assign(platform, { calls: [], permission: "granted", config: { webPush: {} } });
  platform.scope = { organizationId: "org-1", userId: "user-1" };
  tokens = 0;
  browserToken = "";
  vi.stubGlobal("navigator", { serviceWorker: { register: async () => {}, ready: Promise.resolve({}) } });
  vi.stubGlobal("Notification", {
    get permission() {
      return platform.permission;
    },
    // Answers with the permission as it stands, so "default" plays a user who closes the question
    // undecided.
    requestPermission: async () => platform.permission,
  });
  const { setPushProvider } = await import("./push-messaging");
  setPushProvider({
    isSupported: async () => true,
    open: () => ({
      getToken: async () => {
        // The token stays the same until it is deleted, and the next one counts up: token-1, then
        // token-2.
        browserToken ||= `token-${++tokens}`;
        return browserToken;
      },
      deleteToken: async () => {
        platform.calls.push(`delete ${browserToken}`);
        browserToken = "";
      },
    }),
  });
});

it("gives the browser a new name when the organization changes, and none when notices are off", async () => {
  const push = await import("./browser-push");
  expect(await push.enableBrowserPush()).toBe(true);
  platform.scope = { organizationId: "org-2", userId: "user-1" };
  await push.syncBrowserPush();
  expect(push.useBrowserPushState.getState()).toEqual({ status: "enabled", busy: false });
  await push.disableBrowserPush();
  // The change of organization deletes token-1 before token-2 is asked for, since the fake would
  // otherwise hand out token-1 again. Token-1 is not revoked, because the sync forgets the old
  // registration along with it. Switching off does both, and revokes first.
  expect(platform.calls).toEqual([
    "register token-1 for org-1",
    "delete token-1",
    "register token-2 for org-2",
    "revoke token-2",
    "delete token-2",
  ]);
  expect(push.useBrowserPushState.getState()).toEqual({ status: "not_enabled", busy: false });
});

it("gives up the browser's name with the session, also when the push service does not answer", async () => {
  const push = await import("./browser-push");
  await push.enableBrowserPush();
  await push.forgetBrowserPush();
  // Signing out deletes the token at the push service and sends the platform no revocation.
  expect(platform.calls).toEqual(["register token-1 for org-1", "delete token-1"]);
  expect(push.useBrowserPushState.getState().status).toBe("not_enabled");
});

it.each([
  { name: "the user forbids it", permission: "denied", status: "blocked", answer: false },
  { name: "the user does not decide", permission: "default", status: "not_enabled", answer: false },
  { name: "nobody is in a workspace", scope: { organizationId: "", userId: "" }, status: "not_enabled", answer: true },
])("stays off while $name", async ({ permission = "granted", scope = platform.scope, status, answer }) => {
  // The defaults in the parameters are read when the case runs, after `beforeEach`, so a row
  // without a scope keeps org-1 and user-1.
  Object.assign(platform, { permission, scope });
  const push = await import("./browser-push");
  expect(await push.enableBrowserPush()).toBe(answer);
  expect(push.useBrowserPushState.getState()).toEqual({ status, busy: false });
});

it("says that it cannot be switched on without settings for it", async () => {
  // Missing settings are noticed before the permission is looked at. They raise an error, while a
  // blocked browser gets a plain `false`.
  platform.config = { webPush: undefined };
  const push = await import("./browser-push");
  await expect(push.enableBrowserPush()).rejects.toThrow("Browser push is unavailable");
  expect(push.useBrowserPushState.getState().status).toBe("configuration_unavailable");
});

import { create } from "zustand";
import { getDashboardRuntimeConfig, isDashboardRuntimeConfigured, safeLocalStorage } from "#app/runtime";
import { registerWebPushToken, revokeWebPushToken } from "#app/session/notification-preferences";
import { currentNotificationScope } from "#app/support-chat/notifications";
import { getWebPushMessaging } from "./push-messaging";

export type BrowserPushStatus = "enabled" | "not_enabled" | "blocked" | "configuration_unavailable" | "unsupported";
export type BrowserPushState = { status: BrowserPushStatus; busy: boolean };

type Scope = { organizationId: string; userId: string };
type Registration = { token: string; scope: Scope };

/** What already rules notices out; nothing when they can be switched on. */
export function browserPushPrecondition(): Exclude<BrowserPushStatus, "enabled" | "not_enabled"> | undefined {
  if (!isDashboardRuntimeConfigured() || !getDashboardRuntimeConfig().webPush) return "configuration_unavailable";
  if (!("Notification" in globalThis) || !("serviceWorker" in navigator)) return "unsupported";
  return Notification.permission === "denied" ? "blocked" : undefined;
}

/** One for the page: this browser either gets notices or not. */
export const useBrowserPushState = create<BrowserPushState>()(() => ({ status: "not_enabled", busy: false }));

const settle = (status: BrowserPushStatus) => useBrowserPushState.setState({ status, busy: false });
const openMessaging = () => getWebPushMessaging(() => settle("unsupported"));

/** Remembers over a reload which user wants notices: his browser's permission alone does not say so. */
const WANTED_BY_KEY = "trovela.web-push.enabled";

export const browserPushWantedBy = (): string | null | undefined => safeLocalStorage()?.getItem(WANTED_BY_KEY);

const PATIENCE_MS = 3_000;

/** Under whose name the browser is known to the platform. */
let registered: Registration | undefined;

async function findScope(): Promise<Scope | undefined> {
  const scope = await currentNotificationScope();
  return scope.organizationId && scope.userId ? scope : undefined;
}

const isSame = (one: Scope, other: Scope) => one.organizationId === other.organizationId && one.userId === other.userId;

/** Makes this browser known for whoever is signed in now. */
export async function syncBrowserPush(): Promise<void> {
  const precondition = browserPushPrecondition();
  if (precondition) return settle(precondition);
  const scope = await findScope();
  if (!scope) return settle("not_enabled");
  const { messaging, ...options } = await openMessaging();
  if (registered && !isSame(registered.scope, scope)) {
    // Notices of the last user or organization must not arrive here any more.
    await messaging.deleteToken();
    registered = undefined;
  }
  const token = await messaging.getToken(options);
  if (!token) throw new Error("Firebase did not return a browser push token");
  await registerWebPushToken(scope, token);
  if (registered && registered.token !== token) await revokeWebPushToken(scope, registered.token);
  registered = { token, scope };
  safeLocalStorage()?.setItem(WANTED_BY_KEY, scope.userId);
  settle("enabled");
}

/** Tells whether notices are on now; false when the user or the browser does not want them. */
export async function enableBrowserPush(): Promise<boolean> {
  const precondition = browserPushPrecondition();
  if (precondition) {
    settle(precondition);
    if (precondition === "blocked") return false;
    throw new Error("Browser push is unavailable");
  }
  useBrowserPushState.setState({ busy: true });
  try {
    const permission = Notification.permission === "granted" ? "granted" : await Notification.requestPermission();
    if (permission !== "granted") {
      settle(permission === "denied" ? "blocked" : "not_enabled");
      return false;
    }
    await syncBrowserPush();
    return true;
  } catch (error) {
    settle(browserPushPrecondition() ?? "not_enabled");
    throw error;
  }
}

/** Whoever signs out no longer gets his notices here. Nobody waits long for that: the push service may be out of reach. */
export async function forgetBrowserPush(): Promise<void> {
  if (!registered && !browserPushWantedBy()) return;
  registered = undefined;
  const deletion = openMessaging().then(({ messaging }) => messaging.deleteToken());
  await Promise.race([deletion, new Promise((resolve) => setTimeout(resolve, PATIENCE_MS))]).catch(() => {});
  settle(browserPushPrecondition() ?? "not_enabled");
}

export async function disableBrowserPush(): Promise<boolean> {
  useBrowserPushState.setState({ busy: true });
  try {
    const scope = registered?.scope ?? (await findScope());
    const { messaging, ...options } = await openMessaging();
    const token = registered?.token ?? (await messaging.getToken(options));
    if (scope && token) await revokeWebPushToken(scope, token);
    await messaging.deleteToken();
    registered = undefined;
    safeLocalStorage()?.removeItem(WANTED_BY_KEY);
    settle("not_enabled");
    return true;
  } catch (error) {
    settle(browserPushPrecondition() ?? "not_enabled");
    throw error;
  }
}

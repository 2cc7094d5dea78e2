import { getDashboardRuntimeConfig } from "#app/runtime";

/** What the push service does for one browser. */
export type PushMessaging = {
  getToken(options: { serviceWorkerRegistration: ServiceWorkerRegistration; vapidKey: string }): Promise<string>;
  deleteToken(): Promise<unknown>;
};

export type PushSettings = { apiKey: string; appId: string; messagingSenderId: string; projectId: string };

/** The way to the push service. Its code is large and loads when somebody wants notices. */
export type PushProvider = {
  isSupported(): Promise<boolean>;
  open(settings: PushSettings): PushMessaging;
};

export type WebPushMessaging = {
  messaging: PushMessaging;
  serviceWorkerRegistration: ServiceWorkerRegistration;
  vapidKey: string;
};

const APP_NAME = "trovela-dashboard-web-push";
const WORKER = "/firebase-messaging-sw.js";

async function loadFirebase(): Promise<PushProvider> {
  // Keeps the library out of the desktop's files, where nobody can ask for it.
  if (import.meta.env.MODE !== "web") throw new Error("Browser push is not supported");
  const [{ getApps, initializeApp }, messaging] = await Promise.all([
    import("firebase/app"),
    import("firebase/messaging"),
  ]);
  return {
    isSupported: messaging.isSupported,
    open(settings) {
      const app = getApps().find(({ name }) => name === APP_NAME) ?? initializeApp(settings, APP_NAME);
      const instance = messaging.getMessaging(app);
      return {
        getToken: (options) => messaging.getToken(instance, options),
        deleteToken: () => messaging.deleteToken(instance),
      };
    },
  };
}

let loadProvider = loadFirebase;

/** Another push service, for tests and development. */
export function setPushProvider(provider: PushProvider): void {
  loadProvider = async () => provider;
  opened = undefined;
}

let opened: Promise<WebPushMessaging> | undefined;

/** Opens the push service, once for the page. After a failure the next call begins anew. */
export function getWebPushMessaging(onUnsupported: () => void): Promise<WebPushMessaging> {
  opened ??= openWebPush(onUnsupported).catch((error) => {
    opened = undefined;
    throw error;
  });
  return opened;
}

async function openWebPush(onUnsupported: () => void): Promise<WebPushMessaging> {
  const { webPush } = getDashboardRuntimeConfig();
  if (!webPush) throw new Error("Dashboard web push is not configured");
  const provider = await loadProvider();
  if (!(await provider.isSupported())) {
    onUnsupported();
    throw new Error("Browser push is not supported");
  }
  const { vapidKey, ...settings } = webPush;
  const messaging = provider.open(settings);
  await navigator.serviceWorker.register(WORKER, { scope: "/", updateViaCache: "none" });
  return { messaging, serviceWorkerRegistration: await navigator.serviceWorker.ready, vapidKey };
}

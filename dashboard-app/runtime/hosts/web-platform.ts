import type { SessionIdentity } from "#sdk/bridge";
import { endAuthSession, readAuthSession, setActiveOrganization } from "../auth/auth-state";
import { noteSessionEnd } from "../auth/ended-session";
import { buildHostedLoginUrl } from "../auth/hosted-auth-urls";
import { getDashboardAccessIdentity } from "../auth/service-tokens";
import { getDashboardRuntimeConfig } from "../config/dashboard-runtime-config";
import { readDownloadBlob } from "../network/presigned-files";
import { WEB_CAPABILITIES } from "../platform/capabilities";
import type { DashboardPlatform, DashboardSessionEvent } from "../platform/dashboard-platform";
import { reloadPage } from "../platform/page-end";
import { sendChange } from "../queries/send-change";
import { invalidateSessionCaches } from "../session-state/session-clean-up";
import { listenToPlatformClock } from "../time/platform-clock";
import { createListenerSet } from "./listener-set";
import { windowLifecycle } from "./window-lifecycle";

const SIGN_OUT_TIMEOUT_MS = 5_000;

/** Whose session it is, and for which organization. Somebody new has none. */
type Holder = Pick<SessionIdentity, "subject"> & Partial<SessionIdentity>;

/** What tabs tell each other: that the session has changed, or for whom one has just opened. */
type NewsOfTab = Pick<DashboardSessionEvent, "reason"> | { holder: Holder };

/** The platform object of pages in a browser: they talk to the platform themselves, on one origin. */
export function createWebPlatform(): DashboardPlatform {
  const { apiBaseUrl, gatewayUrl } = getDashboardRuntimeConfig();
  const retiring = createListenerSet();
  const changed = createListenerSet();
  const otherTabs = new BroadcastChannel("trovela-session");

  /** Who has opened this page, and for which organization. After a switch, that is open until somebody asks. */
  let shownFor: Partial<Holder> = {};

  async function follow(event: DashboardSessionEvent): Promise<void> {
    await invalidateSessionCaches();
    shownFor = event.reason === "signed-out" ? {} : { subject: shownFor.subject };
    await retiring.call(event);
    await changed.call(event);
  }
  async function announce(event: DashboardSessionEvent): Promise<void> {
    otherTabs.postMessage({ reason: event.reason });
    await follow(event);
  }
  const isOther = (name: "subject" | "organizationId", holder: Holder) =>
    Boolean(shownFor[name] && holder[name]) && shownFor[name] !== holder[name];

  /** All tabs share one session. When it has run out, somebody else may have signed in: the page then begins anew. */
  async function noteHolder(holder: Holder, askedFor: typeof shownFor): Promise<void> {
    // What was asked before a change may still tell of the old session.
    if (askedFor !== shownFor) return;
    if (isOther("subject", holder)) {
      reloadPage();
      // Until then, nothing is done in his name.
      await new Promise(() => {});
    }
    if (shownFor.organizationId || (shownFor.subject && !holder.organizationId)) return;
    Object.assign(shownFor, holder);
    otherTabs.postMessage({ holder });
  }
  otherTabs.addEventListener("message", ({ data }: MessageEvent<NewsOfTab>) => {
    if ("reason" in data) follow({ reason: data.reason, fromAnotherTab: true });
    else if (isOther("subject", data.holder)) reloadPage();
    else if (isOther("organizationId", data.holder)) {
      follow({ reason: "organization-switched", fromAnotherTab: true });
    }
  });

  const signInUrl = (returnTo: string, locale: string) =>
    buildHostedLoginUrl(new URL(returnTo, window.location.href).href, { locale, app: "dashboard" });

  return {
    surface: "web",
    auth: {
      async getSessionIdentity() {
        const askedFor = shownFor;
        const identity = await getDashboardAccessIdentity();
        if (identity) await noteHolder(identity, askedFor);
        return identity;
      },
      async getUser() {
        const askedFor = shownFor;
        const { data, error } = await readAuthSession();
        if (error) throw new Error("The session could not be read", { cause: error });
        if (!data) return null;
        const { id, email, emailVerified, name, firstName, lastName, phoneNumber, phoneNumberVerified } = data.user;
        await noteHolder({ subject: id }, askedFor);
        return {
          id,
          email,
          emailVerified,
          name,
          ...(firstName && { firstName }),
          ...(lastName && { lastName }),
          phoneNumber: phoneNumber ?? null,
          phoneNumberVerified: phoneNumberVerified ?? false,
        };
      },
      hostedSignInUrl: signInUrl,
      onSessionChanged: changed.add,
      onSessionRetiring: retiring.add,
      async requestSignIn(locale, returnTo = "/") {
        window.location.assign(signInUrl(returnTo, locale));
      },
      async signOut({ navigationOwnedByCaller } = {}) {
        noteSessionEnd();
        try {
          const { error } = await endAuthSession(AbortSignal.timeout(SIGN_OUT_TIMEOUT_MS));
          if (error) throw new Error(error.message ?? "Signing out failed", { cause: error });
        } finally {
          // The session has ended here, whatever the service has heard of it.
          await announce({ reason: "signed-out", ...(navigationOwnedByCaller && { navigationOwnedByCaller }) });
        }
      },
      async switchOrganization(organizationId) {
        await sendChange(
          async () => {
            const { error } = await setActiveOrganization(organizationId);
            if (error) throw new Error(error.message ?? "Switching the workspace failed", { cause: error });
          },
          async () => (await readAuthSession()).data?.session.activeOrganizationId === organizationId || undefined,
        );
        await announce({ reason: "organization-switched" });
      },
      followOrganization: () => announce({ reason: "organization-switched" }),
    },
    capabilities: WEB_CAPABILITIES,
    clipboard: { writeText: (text) => navigator.clipboard.writeText(text) },
    files: {
      async download({ url, maxBytes, signal }) {
        return readDownloadBlob(await fetch(url, { credentials: "omit", signal }), maxBytes);
      },
      async upload({ url, body, headers, signal }) {
        const { status } = await fetch(url, { method: "PUT", credentials: "omit", body, headers, signal });
        return { status };
      },
    },
    gatewayUrl,
    lifecycle: windowLifecycle,
    native: {
      // Browsers have neither for a page that is not installed.
      setBadgeCount: async () => {},
      showNotification: async () => {},
    },
    network: {
      request: ({ method, path, headers, body, signal }) =>
        // An answer out of the browser's cache would tell the time of long ago.
        listenToPlatformClock(() =>
          fetch(apiBaseUrl + path, {
            ...{ method, headers, body, signal },
            credentials: "include",
            redirect: "error",
            cache: "no-store",
          }),
        ),
    },
    async openExternal(url) {
      window.open(url, "_blank", "noopener");
    },
    storage: {
      get: async (key) => localStorage.getItem(key),
      set: async (key, value) => localStorage.setItem(key, value),
      remove: async (key) => localStorage.removeItem(key),
    },
    telemetry: {
      captureError: (error, { operation }) => console.error(`[dashboard] ${operation}`, error),
      track() {},
    },
  };
}

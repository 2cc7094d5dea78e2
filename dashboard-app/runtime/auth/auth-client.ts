import { passkeyClient } from "@better-auth/passkey/client";
import {
  emailOTPClient,
  inferAdditionalFields,
  inferOrgAdditionalFields,
  organizationClient,
  phoneNumberClient,
} from "better-auth/client/plugins";
import { createAuthClient } from "better-auth/react";
import { accessControl, ORGANIZATION_ROLES } from "#auth-config";
import { DESKTOP_SENTINELS } from "#sdk/addresses";
import { getDashboardRuntimeConfig } from "../config/dashboard-runtime-config";
import { resolveDocumentLocale, setLocaleHeaders } from "../locale/resolve-locale";
import { getDashboardPlatform } from "../platform/platform-registry";
import { getCorrelationId } from "../session-state/correlation";
import { registerSessionCache } from "../session-state/session-clean-up";
import { resolveDashboardBrowserAuthUrl } from "./dashboard-destination";
import { createDesktopAuthFetch } from "./desktop-auth-fetch";
import { phoneOtpChallengeHandler, runRegisteredPhoneChallenge } from "./phone-challenge";

/** The page's way to the authentication service: who is signed in, organizations, members, ways to sign in. */
export const authClient = createAuthClient({
  // Only a name: every request goes through the fetch below.
  baseURL: DESKTOP_SENTINELS.auth,
  sessionOptions: { refetchOnWindowFocus: false },
  fetchOptions: { credentials: "include", customFetchImpl: fetchAuth },
  plugins: [
    organizationClient({
      ac: accessControl,
      roles: ORGANIZATION_ROLES,
      schema: inferOrgAdditionalFields({ organization: { additionalFields: { type: { type: "string" } } } }),
    }),
    passkeyClient(),
    emailOTPClient(),
    phoneNumberClient(),
    inferAdditionalFields({
      user: {
        locale: { type: "string", required: false },
        firstName: { type: "string", required: false },
        lastName: { type: "string", required: false },
      },
    }),
  ],
});

export const { useSession } = authClient;

async function fetchAuth(input: RequestInfo | URL, init: RequestInit = {}): Promise<Response> {
  const request = input instanceof Request ? input : undefined;
  const headers = new Headers(request?.headers);
  new Headers(init.headers).forEach((value, name) => {
    headers.set(name, value);
  });
  setLocaleHeaders(headers, resolveDocumentLocale());
  headers.set("X-Correlation-Id", getCorrelationId());

  const { auth, surface } = getDashboardPlatform();
  if (surface === "web") {
    const target = resolveDashboardBrowserAuthUrl(input, getDashboardRuntimeConfig().authBaseUrl);
    const { method = "GET", signal } = request ?? {};
    const body = method === "GET" || method === "HEAD" ? undefined : await request?.blob();
    return phoneOtpChallengeHandler((checked) => fetch(checked), runRegisteredPhoneChallenge)(target, {
      method,
      signal,
      body,
      ...init,
      credentials: "include",
      headers,
      redirect: "error",
      referrerPolicy: "no-referrer",
    });
  }

  const { executeOperation, phoneOtpChallengeOrigin: challengeOrigin, signOut, switchOrganization } = auth;
  if (!executeOperation) throw new Error("The desktop authentication operation bridge is unavailable");
  const desktopFetch = createDesktopAuthFetch({ executeOperation, signOut: () => signOut(), switchOrganization });
  const send = challengeOrigin
    ? phoneOtpChallengeHandler(desktopFetch, runRegisteredPhoneChallenge, { challengeOrigin })
    : desktopFetch;
  return send(input, { ...init, headers });
}

type StoreValue = { data?: unknown; error?: unknown; refetch?: (query?: { query?: object }) => Promise<unknown> };
type ClientStore = { get(): StoreValue };

function readStore(name: string): ClientStore {
  const store = authClient.$store.atoms[name];
  if (!store) throw new Error(`The auth client has no store ${name}`);
  return store as ClientStore;
}

/** Makes the client ask anew who is signed in. */
export function invalidateDashboardAuthSession(): void {
  readStore("$sessionSignal");
  authClient.$store.notify("$sessionSignal");
}

export function getDashboardAuthSessionSignal(): ClientStore {
  return readStore("$sessionSignal");
}

export function getDashboardAuthRecoveryError(storeName: string): unknown {
  return readStore(storeName).get().error ?? null;
}

export function readDashboardActiveOrganization(): { id: string; type: string } | null {
  return (readStore("activeOrganization").get().data as { id: string; type: string } | undefined) ?? null;
}

type WorkspaceStores = { session?: ClientStore; activeOrganization?: ClientStore };

/** Reads the session and its organization afresh, for whoever must not go on with older ones. */
export async function refreshDashboardWorkspaceAuth(
  { session, activeOrganization }: WorkspaceStores = authClient.$store.atoms as WorkspaceStores,
): Promise<void> {
  if (!session || !activeOrganization) throw new Error("The auth client's workspace stores are unavailable");
  await session.get().refetch?.({ query: { disableCookieCache: true } });
  const sessionError = session.get().error;
  if (sessionError) throw new Error("Unable to refresh the workspace session", { cause: sessionError });
  await activeOrganization.get().refetch?.();
  const organizationError = activeOrganization.get().error;
  if (organizationError) throw new Error("Unable to refresh the active workspace", { cause: organizationError });
}

registerSessionCache(invalidateDashboardAuthSession);

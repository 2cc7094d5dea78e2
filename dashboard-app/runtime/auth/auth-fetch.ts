/*
 * Sends the auth client's requests and adds locale and correlation headers to them on the way. On
 * the web surface the placeholder address is exchanged for the configured one and the request goes
 * out by `fetch`; elsewhere it is handed to the host as an operation. Reading the session on the
 * web has a further step: `readUnlessEnded` may answer null for a session that ended here, and
 * then `fetchAuth` calls itself to sign out again.
 */
import { DESKTOP_SENTINELS } from "#sdk/addresses";
import { getDashboardRuntimeConfig } from "../config/dashboard-runtime-config";
import { resolveDocumentLocale, setLocaleHeaders } from "../locale/resolve-locale";
import { getDashboardPlatform } from "../platform/platform-registry";
import { getCorrelationId } from "../session-state/correlation";
import { resolveDashboardBrowserAuthUrl } from "./dashboard-destination";
import { createDesktopAuthFetch } from "./desktop-auth-fetch";
import { readUnlessEnded } from "./ended-session";
import { phoneOtpChallengeHandler, runRegisteredPhoneChallenge } from "./phone-challenge";

/** A broken line is an answer too, as it is on the desktop: its caller then finds out whether the request has arrived. */
const fetchOrUnavailable = (request: Request): Promise<Response> =>
  fetch(request).catch((error: unknown) => {
    // An abort is the caller's own wish and stays a rejection. Other failures become a 503, which
    // `createAuthReading` retries while it has no data.
    if (request.signal.aborted) throw error;
    const body = { code: "AUTH_SERVICE_UNAVAILABLE", message: "The authentication service is unavailable." };
    return Response.json(body, { status: 503, statusText: "Service Unavailable" });
  });

/** After these, the session stands in the new organization. */
const OPENS_ORGANIZATION = /\/organization\/(create|accept-invitation)$/;

/** Every request to the auth service: on the desktop the host sends it, which holds the session. */
export async function fetchAuth(input: RequestInfo | URL, init: RequestInit = {}): Promise<Response> {
  const request = input instanceof Request ? input : undefined;
  const headers = new Headers(request?.headers);
  // Merged name by name, so `init` wins over the `Request` but does not drop its other headers, as
  // plain `fetch` would.
  new Headers(init.headers).forEach((value, name) => {
    headers.set(name, value);
  });
  setLocaleHeaders(headers, resolveDocumentLocale());
  headers.set("X-Correlation-Id", getCorrelationId());

  const { auth, surface } = getDashboardPlatform();
  if (surface === "web") {
    const target = resolveDashboardBrowserAuthUrl(input, getDashboardRuntimeConfig().authBaseUrl);
    const { method = "GET", signal } = request ?? {};
    // The parts of a `Request` are taken out one by one because its own URL is the placeholder.
    // `fetch` throws if a GET or HEAD has a body.
    const body = method === "GET" || method === "HEAD" ? undefined : await request?.blob();
    const send = () =>
      phoneOtpChallengeHandler(fetchOrUnavailable, runRegisteredPhoneChallenge)(target, {
        method,
        signal,
        body,
        ...init,
        credentials: "include",
        headers,
        redirect: "error",
        referrerPolicy: "no-referrer",
      });
    const { pathname } = new URL(target);
    if (pathname.endsWith("/get-session")) {
      // The path `/sign-out` misses this branch, so the inner call cannot come round again.
      return readUnlessEnded(send, () => fetchAuth(`${DESKTOP_SENTINELS.auth}/sign-out`, { method: "POST" }));
    }
    const answer = await send();
    // Awaited before the answer is returned, so the caller goes on only after the platform has
    // followed.
    if (answer.ok && OPENS_ORGANIZATION.test(pathname)) await auth.followOrganization?.();
    return answer;
  }

  const { executeOperation, phoneOtpChallengeOrigin: challengeOrigin, signOut, switchOrganization } = auth;
  if (!executeOperation) throw new Error("The desktop authentication operation bridge is unavailable");
  const desktopFetch = createDesktopAuthFetch({ executeOperation, signOut: () => signOut(), switchOrganization });
  const send = challengeOrigin
    ? phoneOtpChallengeHandler(desktopFetch, runRegisteredPhoneChallenge, { challengeOrigin })
    : desktopFetch;
  return send(input, { ...init, headers });
}

import { PUBLIC_BASE_DOMAIN } from "#sdk/addresses";

/** Whether the user lets us count what is used: "accepted" or "rejected". */
export const CONSENT_COOKIE_NAME = "trovela_cookie_consent";

const THIRTY_DAYS_S = 2_592_000;

/** The platform's own sites share the choice; on any other host it stays there. */
function sharedCookieDomain(host: string): string | undefined {
  return host === PUBLIC_BASE_DOMAIN || host.endsWith(`.${PUBLIC_BASE_DOMAIN}`) ? PUBLIC_BASE_DOMAIN : undefined;
}

/** Keeps the user's choice, or forgets it with null. */
export function writeConsentCookie(value: string | null): void {
  if (typeof document === "undefined") return;
  const domain = sharedCookieDomain(location.hostname);
  // biome-ignore lint/suspicious/noDocumentCookie: the cookie store is asynchronous, and missing in some browsers.
  document.cookie = [
    `${CONSENT_COOKIE_NAME}=${value ?? ""}`,
    "Path=/",
    `Max-Age=${value === null ? 0 : THIRTY_DAYS_S}`,
    "SameSite=Lax",
    ...(location.protocol === "https:" ? ["Secure"] : []),
    ...(domain ? [`Domain=${domain}`] : []),
  ].join("; ");
}

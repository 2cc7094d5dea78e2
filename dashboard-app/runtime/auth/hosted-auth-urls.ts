import { isDashboardRuntimeConfigured } from "../config/dashboard-runtime-config";
import { resolveAuthOrigin } from "../links/public-origins";

type LoginOptions = {
  locale?: string;
  app?: string;
  extraParams?: Record<string, string | number | boolean | null | undefined>;
};

/** The platform's own sign-in page, which leads back to where the user was. */
export function buildHostedLoginUrl(
  returnTo: string | null | undefined,
  { locale, app, extraParams = {} }: LoginOptions = {},
): string {
  const query = toQuery({ returnTo: returnTo || undefined, app: app || undefined, ...extraParams });
  // Before the page is set up it only knows its own addresses.
  if (!isDashboardRuntimeConfigured()) return `${locale ? `/${locale}` : ""}/sign-in${query}`;
  return `${resolveAuthOrigin()}${locale ? `/${locale}` : ""}/login${query}`;
}

/** Where a fleet gets its account. */
export function buildHostedSignupUrl(returnTo: string, locale: string): string {
  if (!isDashboardRuntimeConfigured()) {
    return buildHostedLoginUrl(returnTo, { locale, extraParams: { type: "fleet" } });
  }
  return `${resolveAuthOrigin()}/${locale}/signup${toQuery({ returnTo, type: "fleet" })}`;
}

export function buildReauthenticateUrl(returnTo: string, locale: string): string {
  return buildHostedLoginUrl(returnTo, { locale, app: "dashboard", extraParams: { intent: "reauthenticate" } });
}

function toQuery(params: NonNullable<LoginOptions["extraParams"]>): string {
  const query = new URLSearchParams();
  for (const [name, value] of Object.entries(params)) {
    if (value !== undefined && value !== null) query.set(name, String(value));
  }
  return query.size > 0 ? `?${query}` : "";
}

/** Where the link in a password mail leads: the page for a new password, and from there back to the dashboard. */
export function buildPasswordResetRedirect(returnTo: string, locale: string): string {
  const language = locale === "de" ? "de" : "en";
  return `${resolveAuthOrigin()}/${language}/reset-password${toQuery({ app: "dashboard", returnTo })}`;
}

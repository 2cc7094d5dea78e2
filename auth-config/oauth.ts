/** The platform's clients at its authorization server. */
export const OAUTH_CLIENT_IDS = Object.freeze({
  admin: "trovela-admin",
  adminOps: "trovela-admin-ops",
  apiBff: "trovela-api-bff",
  dashboard: "trovela-dashboard",
  demoSeeder: "trovela-demo-seeder",
  desktopDashboard: "trovela-desktop-dashboard",
  mobileCustomer: "trovela-mobile-customer",
  mobileDriver: "trovela-mobile-driver",
  mobileDriverTracking: "trovela-mobile-driver-tracking",
  mobileOps: "trovela-mobile-ops",
  web: "trovela-web",
});

/** The scope that every API service token must carry. */
export const API_ACCESS_SCOPE = "api:access";

/** What the dashboard asks for, in the order of the authorization request. */
export const DESKTOP_OAUTH_SCOPES = Object.freeze(["offline_access", API_ACCESS_SCOPE] as const);

/** The redirect path on the API origin. */
export const OAUTH_CALLBACK_PATH = "/auth/oauth/callback";

/** The resource of every token request, and the audience that every service token must name: the API's origin alone. */
export function toOAuthResourceOrigin(apiBaseUrl: string): string {
  const text = apiBaseUrl.trim();
  if (!text) throw new Error("Expected a non-empty API base URL for the OAuth resource.");
  const url = new URL(text);
  if (url.protocol !== "https:" && url.protocol !== "http:") {
    throw new Error("Expected an HTTP(S) API base URL for the OAuth resource.");
  }
  return url.origin;
}

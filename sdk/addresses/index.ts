export * from "./query-keys";

/** The platform's public addresses. Whoever deploys the platform changes them here and nowhere else. */
export const PUBLIC_BASE_DOMAIN = "trovela.example";

/** The same on a developer's machine, where browsers find every name below it. */
export const LOCAL_BASE_DOMAIN = "trovela.localhost";

/** Whether a name leads to the same machine, such as a developer's own server. */
export const isLoopbackHost = (name: string): boolean =>
  ["localhost", "127.0.0.1", "[::1]"].includes(name) || name.endsWith(".localhost");

const publicOrigin = (name: string) => `https://${name}.${PUBLIC_BASE_DOMAIN}`;

export const PUBLIC_ORIGINS = Object.freeze({
  api: publicOrigin("api"),
  auth: publicOrigin("auth"),
  dashboard: publicOrigin("dashboard"),
  /** Pictures that users have uploaded. */
  images: publicOrigin("images"),
  maps: publicOrigin("maps"),
  releases: publicOrigin("releases"),
  storage: publicOrigin("storage"),
  web: publicOrigin("www"),
});

/** The short host of the links by which people at a shipment's stops follow it. */
export const TRACKING_ORIGIN = `https://${PUBLIC_BASE_DOMAIN}`;

/** Where the vendor of the identity checks shows them. */
export const IDENTITY_CHECK_ORIGIN = "https://verify.didit.me";

export const PUBLIC_GATEWAY_URL = `wss://gateway.${PUBLIC_BASE_DOMAIN}/ws`;

export const SUPPORT_EMAIL = `support@${PUBLIC_BASE_DOMAIN}`;

/** Holds the conversations with the support team, whoever writes to it. */
export const SUPPORT_ORGANIZATION_ID = "trovela-ops";

/** Answers questions about plans and contracts. */
export const SUPPORT_PHONE = "+4922155500100";

/** The protocol of links into the desktop application. */
export const DESKTOP_LINK_PROTOCOL = "com.trovela.dashboard";

/** Where the sign-in page hands its one-time record back: this address, then the record as the last path segment. */
export const DESKTOP_AUTH_CALLBACK = `${DESKTOP_LINK_PROTOCOL}:/auth/callback/`;

/** The pages' own origin on the desktop, served by the host. */
export const APP_SCHEME = "trovela-dashboard";
export const APP_ORIGIN = `${APP_SCHEME}://app`;

/**
 * Addresses that never resolve. Pages of the desktop use them as if they were the platform's; every request to them goes
 * through the host, which alone knows the real ones.
 */
export const DESKTOP_SENTINELS = Object.freeze({
  api: "https://api.trovela-desktop.invalid",
  auth: "https://auth.trovela-desktop.invalid/auth/api",
  gateway: "wss://gateway.trovela-desktop.invalid",
});

import { IDENTITY_CHECK_ORIGIN, PUBLIC_ORIGINS } from "#sdk/addresses";

const cardProvider = {
  scripts: ["https://js.stripe.com", "https://*.js.stripe.com"],
  connections: ["https://api.stripe.com"],
  frames: ["https://js.stripe.com", "https://*.js.stripe.com", "https://hooks.stripe.com"],
};

/**
 * What a page of the dashboard may load. It never talks to the platform itself, so `connect-src` lacks our own origin;
 * the phone check is framed from the API, maps from their own origin.
 */
export function buildContentSecurityPolicy(apiOrigin: string): string {
  return [
    "default-src 'none'",
    `script-src 'self' ${cardProvider.scripts.join(" ")}`,
    "style-src 'self'",
    "style-src-elem 'self'",
    "style-src-attr 'unsafe-inline'",
    "font-src 'self'",
    "img-src 'self' blob: data:",
    "media-src blob:",
    `connect-src ${cardProvider.connections.join(" ")}`,
    `frame-src ${[PUBLIC_ORIGINS.maps, ...cardProvider.frames, IDENTITY_CHECK_ORIGIN, apiOrigin].join(" ")}`,
    "worker-src 'none'",
    "object-src 'none'",
    "base-uri 'none'",
    "form-action 'none'",
    "frame-ancestors 'none'",
  ].join("; ");
}

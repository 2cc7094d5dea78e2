import { classifyDashboardHost } from "#auth-config";
import { PUBLIC_BASE_DOMAIN, PUBLIC_ORIGINS } from "#sdk/addresses";

const MAX_URL_LENGTH = 8192;

const hostOf = (origin: string) => new URL(origin).hostname;

/** Sites that pages may open in the system's browser: our own, hosted checkouts, shops, maps and messages to a number. */
const allowedHosts = new Set([
  PUBLIC_BASE_DOMAIN,
  ...[PUBLIC_ORIGINS.web, PUBLIC_ORIGINS.dashboard, PUBLIC_ORIGINS.auth].map(hostOf),
  "billing.stripe.com",
  "checkout.stripe.com",
  "connect.stripe.com",
  "invoice.stripe.com",
  "pay.stripe.com",
  "www.mollie.com",
  "verify.didit.me",
  "admin.shopify.com",
  "apps.shopify.com",
  "maps.app.goo.gl",
  "api.whatsapp.com",
  "wa.me",
]);

/** Of these only the maps: some of their other pages lead on to any address. */
const mapHosts = new Set(["maps.google.com", "www.google.com"]);

const emailForm = /^[A-Za-z0-9.!#$%&'*+/=?^_`{|}~-]+@[A-Za-z0-9](?:[A-Za-z0-9.-]*[A-Za-z0-9])?\.[A-Za-z]{2,}$/;
const telephoneForm = /^\+?[0-9]{3,15}$/;

export type ExternalUrlRules = {
  storageOrigins: ReadonlySet<string>;
  /** Fails unless the text is a signed address of a stored file. */
  checkPresignedUrl: (url: string) => URL;
  /** Where the platform answers on this machine during development; none in a packaged application. */
  developmentOrigins: ReadonlySet<string>;
};

/** Checks an address that shall leave the application, and gives the text to hand to the system. Fails for all others. */
export type NormalizeExternalUrl = (text: unknown) => string;

export function createExternalUrlCheck({
  storageOrigins,
  checkPresignedUrl,
  developmentOrigins,
}: ExternalUrlRules): NormalizeExternalUrl {
  return (text) => {
    if (typeof text !== "string" || !text || text.length > MAX_URL_LENGTH) {
      throw new Error("Invalid desktop external URL");
    }
    const url = new URL(text);
    if (url.username || url.password) throw new Error("External URL credentials are forbidden");
    if (developmentOrigins.has(url.origin)) return text;
    if (url.protocol === "https:") {
      if (storageOrigins.has(url.origin)) return checkPresignedUrl(text).href;
      if (url.port || !isKnownHost(url)) throw new Error("External HTTPS host is not allowlisted");
      // Other programs read these otherwise, and could find another host in them.
      return /[\\\s]/.test(text) ? url.href : text;
    }
    if (url.protocol === "mailto:") return checkEmailLink(url, text);
    if (url.protocol === "tel:") return normalizeTelephoneLink(url);
    throw new Error("External URL protocol is not allowlisted");
  };
}

function isKnownHost({ hostname, origin, pathname }: URL): boolean {
  if (allowedHosts.has(hostname)) return true;
  if (mapHosts.has(hostname)) return /^\/maps(\/|$)/.test(pathname);
  return classifyDashboardHost(hostname, PUBLIC_BASE_DOMAIN, origin, { mode: "all" }).kind === "fleetPortal";
}

/** A message to one address, or one with subject and text for which the user names the address himself. */
function checkEmailLink(url: URL, text: string): string {
  const fields = [...url.searchParams.keys()];
  if (!url.pathname && !url.hash && fields.join() === "subject,body") return text;
  if (url.search || url.hash || !emailForm.test(decode(url.pathname))) throw new Error("Invalid desktop email link");
  return text;
}

function normalizeTelephoneLink(url: URL): string {
  const number = decode(url.pathname).replace(/[\s()-]/g, "");
  if (url.search || url.hash || !telephoneForm.test(number)) throw new Error("Invalid desktop telephone link");
  return `tel:${number}`;
}

function decode(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return "";
  }
}

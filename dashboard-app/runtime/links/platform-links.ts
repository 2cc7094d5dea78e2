import { PUBLIC_ORIGINS } from "#sdk/addresses";
import { resolveDashboardOrigin, resolveWebOrigin } from "./public-origins";

/** The two phone apps. */
export type PlatformApp = "customer" | "driver";

/** Links below these addresses open the app on phones that have it, and its download page on all others. */
const APP_BASE_URLS: Record<PlatformApp, string> = { customer: PUBLIC_ORIGINS.web, driver: PUBLIC_ORIGINS.web };
const APP_PATH_PREFIXES: Record<PlatformApp, string> = { customer: "/app/customer", driver: "/app/driver" };

export const MOBILE_APP_LINKS = Object.freeze({
  customer: { universalLink: buildAppUrl("customer", []) },
  driver: { universalLink: buildAppUrl("driver", []) },
});

export type PlatformAppLinkRequest = {
  app: PlatformApp;
  type:
    | "driver-referral"
    | "customer-referral"
    | "fleet-membership-invite"
    | "business-membership-invite"
    | "fleet-join"
    | "order-execution";
  referralCode?: string;
  programKey?: string;
  accountType?: string;
  inviteId?: string;
  token?: string;
  locale?: string;
};

function buildAppUrl(app: PlatformApp, segments: string[], query: Record<string, string | undefined> = {}): string {
  const base = new URL(APP_BASE_URLS[app]);
  const path = [APP_PATH_PREFIXES[app], ...segments.map(encodeURIComponent)].join("/");
  for (const [key, value] of Object.entries(query)) {
    if (value) base.searchParams.set(key, value);
  }
  return `${base.origin}${path}${base.search}`;
}

function required(value: string | undefined, problem: string): string {
  if (!value) throw new Error(problem);
  return value;
}

/** A link that leads into one of the phone apps: to share, to send or to show as a code for the camera. */
export function buildPlatformAppLink(request: PlatformAppLinkRequest): string {
  const { app, type, locale } = request;
  switch (type) {
    case "driver-referral":
    case "customer-referral": {
      const code = required(request.referralCode, "referralCode is required for referral links");
      return buildAppUrl(app, ["refer", code], { program: request.programKey, type: request.accountType });
    }
    case "fleet-membership-invite":
    case "business-membership-invite": {
      const inviteId = required(request.inviteId, "inviteId is required for membership invite links");
      return buildAppUrl(app, ["accept-membership-invite"], { inviteId, surface: app, lang: locale });
    }
    case "fleet-join": {
      const token = required(request.token, "token is required for fleet join links");
      return buildAppUrl(app, ["fleet-join"], { token, lang: locale });
    }
    case "order-execution": {
      const token = required(request.token, "token is required for order execution links");
      return buildAppUrl(app, ["order-execution"], { token, lang: locale });
    }
    default:
      throw new Error(`Unknown link type: ${String(type)}`);
  }
}

export type ReferralInviteRequest = {
  mode: "customer_app" | "driver_app" | "web";
  referralCode: string;
  programKey?: string;
  webOrigin?: string;
  locale?: string;
};

/** What a user sends to friends or colleagues to invite them. */
export function buildReferralInviteLink(request: ReferralInviteRequest): string {
  const { mode, referralCode, programKey, webOrigin, locale } = request;
  switch (mode) {
    case "customer_app":
      return buildPlatformAppLink({ app: "customer", type: "customer-referral", referralCode, programKey });
    case "driver_app":
      return buildPlatformAppLink({ app: "driver", type: "driver-referral", referralCode, programKey });
    case "web": {
      const origin = (webOrigin || PUBLIC_ORIGINS.web).replace(/\/+$/, "");
      const program = programKey ? `?${new URLSearchParams({ program: programKey })}` : "";
      return `${origin}/${siteLanguage(locale)}/refer/${encodeURIComponent(referralCode.trim())}${program}`;
    }
    default:
      throw new Error(`Unknown referral invite link mode: ${String(mode)}`);
  }
}

/** Opens the driver app's camera for the profile photo of a person. */
export function buildPhoneCaptureLink(userId: string): string {
  return buildAppUrl("driver", ["photo", "profile"], { user: userId });
}

/** Opens the driver app's camera for the photo of a vehicle: a fleet's, or without organization the driver's own. */
export function buildVehiclePhotoLink(vehicle: { userId: string; vehicleId: string; organizationId?: string }): string {
  const { userId, vehicleId, organizationId } = vehicle;
  return buildAppUrl("driver", ["photo", "vehicle", vehicleId], { user: userId, organization: organizationId });
}

/** The public web site speaks German and English. */
function siteLanguage(locale: string | undefined): "de" | "en" {
  return locale?.toLowerCase().startsWith("de") ? "de" : "en";
}

/** A page of the public web site in the user's language, such as "/pricing". */
export function buildPublicSiteUrl(locale: string, path: string): string {
  return `${resolveWebOrigin()}/${siteLanguage(locale)}${path}`;
}

/** An article or collection of the help centre, such as "/delivery-fleet". */
export function buildHelpCenterUrl(locale: string, path = ""): string {
  return buildPublicSiteUrl(locale, `/help${path}`);
}

/** A page of the dashboard as others open it in a browser, from its path. */
export function platformDashboardUrl(path: string): string {
  const origin = resolveDashboardOrigin();
  if (!path.startsWith("/") || !URL.canParse(path, origin) || new URL(path, origin).origin !== origin) {
    throw new Error("Platform dashboard URL requires an internal path");
  }
  return new URL(path, origin).href;
}

/*
 * Decides whether the banner for an app may show, remembers its dismissal, and picks the app for
 * an account type or onboarding path. Dismissing stores a time under a key of its own for each
 * app, and the visibility check reads it back. The window is passed in, so the rules hold no
 * state.
 */
import type { PlatformApp } from "#app/runtime";
import { platformNow } from "#app/runtime";

const DISMISS_MS = 30 * 24 * 60 * 60 * 1000;
const ATTRIBUTE = "data-mobile-app-banners";

const storageKey = (app: PlatformApp) => `trovela:mobile-app-banner:${app}:dismissed-at`;

/** Tablets show the dashboard well enough. */
const isPhoneUserAgent = (userAgent: string): boolean =>
  /\b(iPhone|iPod)\b/.test(userAgent) || (/\bAndroid\b/.test(userAgent) && /\bMobile\b/.test(userAgent));

/**
 * Blank text is turned into NaN, since Number would make it 0, a valid time. Exactly 30 days after
 * the dismissal the banner may show again.
 */
function isDismissed(stored: string | null, now: number, dismissMs = DISMISS_MS): boolean {
  const dismissedAt = stored?.trim() ? Number(stored) : Number.NaN;
  return Number.isFinite(dismissedAt) && now - dismissedAt < dismissMs;
}

type Page = Pick<Window, "localStorage" | "matchMedia"> & {
  navigator: { userAgent: string; standalone?: boolean };
  document: Document;
};

function isVisible(app: PlatformApp, page: Page, now = platformNow()): boolean {
  if (!isPhoneUserAgent(page.navigator.userAgent)) return false;
  // Safari on iOS has its own flag for a page opened from the home screen; the media query covers
  // other browsers.
  if (page.navigator.standalone || page.matchMedia("(display-mode: standalone)").matches) return false;
  try {
    return !isDismissed(page.localStorage.getItem(storageKey(app)), now);
  } catch {
    // Access to storage can throw; then no dismissal can be known.
    return true;
  }
}

function dismiss(app: PlatformApp, page: Page, now = platformNow()): void {
  const root = page.document.documentElement;
  const shown = root.getAttribute(ATTRIBUTE);
  // Takes only this app out of the list: "customer driver" without "customer" leaves "driver".
  // Without the attribute there is nothing to update.
  if (shown !== null) {
    const others = shown.split(/\s+/).filter((name) => name && name !== app);
    root.setAttribute(ATTRIBUTE, others.join(" "));
  }
  try {
    page.localStorage.setItem(storageKey(app), String(now));
  } catch {
    // It shows again at the next visit.
  }
}

/** When somebody on a phone is pointed to the phone app. */
export const mobileAppBannerRules = {
  dismissMs: DISMISS_MS,
  isPhoneUserAgent,
  storageKey,
  isDismissed,
  isVisible,
  dismiss,
};

/**
 * Unlisted types, such as business and personal, get the customer app.
 */
export const mobileAppForAccountType = (type: string): PlatformApp =>
  ["driver", "fleet", "fleet-driver"].includes(type) ? "driver" : "customer";

/** The app for what somebody is about to set up. */
export function mobileAppForOnboardingPath(localizedPath: string): PlatformApp | null {
  // The empty list stands in for a failed match, which leaves the type undefined and the result
  // null.
  const [, type] = /^\/[^/]+\/onboarding\/(business|driver|fleet|personal)(?:\/|$)/.exec(localizedPath) ?? [];
  return type ? mobileAppForAccountType(type) : null;
}

/*
 * Checks on which visits the banner shows and which app an onboarding address leads to, with a
 * fixed time and a made-up window.
 */
import { expect, it } from "vitest";
import { mobileAppBannerRules, mobileAppForOnboardingPath } from "./mobile-app-banner-rules";

const DAY_MS = 86_400_000;
/**
 * Day 100 leaves room to go back 31 days and still have a positive time.
 */
const NOW = 100 * DAY_MS;
const iPhone = "Mozilla/5.0 (iPhone; CPU iPhone OS 18_0 like Mac OS X) Mobile/15E148";

type Visit = { userAgent?: string; stored?: string; isInstalled?: boolean; isStorageClosed?: boolean };
/**
 * Holds just what the visibility rule reads; the document stays empty because that rule does not
 * touch it.
 */
const visit = ({ userAgent = iPhone, stored, isInstalled = false, isStorageClosed = false }: Visit) => ({
  navigator: { userAgent },
  document: {} as Document,
  matchMedia: () => ({ matches: isInstalled }) as MediaQueryList,
  localStorage: {
    // Throws like a browser that bars access to storage.
    getItem() {
      if (isStorageClosed) throw new Error("closed");
      return stored ?? null;
    },
  } as unknown as Storage,
});

// A dismissal lasts 30 days: 29 days after it the banner is still hidden, after 31 it is back.
// Unreadable or barred storage counts as never dismissed.
it.each<[string, Visit, boolean]>([
  ["on an iPhone", {}, true],
  ["on an Android phone", { userAgent: "Mozilla/5.0 (Linux; Android 15) Mobile Safari" }, true],
  ["on an Android tablet", { userAgent: "Mozilla/5.0 (Linux; Android 15) Safari" }, false],
  ["on an iPad", { userAgent: "Mozilla/5.0 (iPad; CPU OS 18_0 like Mac OS X) Mobile" }, false],
  ["in the installed page", { isInstalled: true }, false],
  ["29 days after it was closed", { stored: String(NOW - 29 * DAY_MS) }, false],
  ["31 days after it was closed", { stored: String(NOW - 31 * DAY_MS) }, true],
  ["after something unreadable", { stored: "yesterday" }, true],
  ["without storage", { isStorageClosed: true }, true],
])("%s it shows: %3$s", (_, page, isVisible) => {
  expect(mobileAppBannerRules.isVisible("customer", visit(page), NOW)).toBe(isVisible);
});

// "fleets" fails because a type must end at a slash or at the end of the path, and
// "/onboarding/driver" because a segment must come before "onboarding".
it.each([
  ["/de/onboarding/fleet/vehicles", "driver"],
  ["/en/onboarding/personal", "customer"],
  ["/en/onboarding/fleets", null],
  ["/onboarding/driver", null],
])("%s offers the app %s", (path, app) => {
  expect(mobileAppForOnboardingPath(path)).toBe(app);
});

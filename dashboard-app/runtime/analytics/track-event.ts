/*
 * Sends usage events to PostHog, but only with the user's consent. The first permitted event
 * starts loading the library, events wait in a short queue meanwhile, and later ones go out at
 * once. The library, the started flag and the queue are module state shared by these functions.
 * Properties are redacted before they are queued, and each event is scrubbed again just before it
 * is sent.
 */
import type { PostHog } from "posthog-js/dist/module.no-external";
import { getDashboardRuntimeConfig } from "../config/dashboard-runtime-config";
import { CONSENT_COOKIE_NAME } from "../privacy/consent-cookie";
import { safeLocalStorage } from "../privacy/safe-local-storage";
import { scrubAnalyticsEvent } from "../privacy/scrub-analytics-event";
import { getCorrelationId } from "../session-state/correlation";
import { type AnalyticsProperties, redactAnalyticsProperties } from "./redact-analytics";

const FIRST_TOUCH_COOKIE = "tr_first_touch";
const MAX_WAITING = 20;

type Event = { name: string; envelope: Record<string, unknown> };

let library: PostHog | undefined;
/**
 * Set as soon as loading begins, so that further events do not start a second load.
 */
let isStarted = false;
const waiting: Event[] = [];

/**
 * Matches the whole name with its equals sign and cuts only that off, so a value that contains "="
 * stays complete.
 */
const cookie = (name: string) =>
  document.cookie
    .split(";")
    .map((piece) => piece.trim())
    .find((piece) => piece.startsWith(`${name}=`))
    ?.slice(name.length + 1);

/** Whether the user lets us count what is used; nothing when he has not said. */
export function readAnalyticsConsent(): "accepted" | "rejected" | undefined {
  if (typeof document === "undefined") return undefined;
  const known = (value: string | null | undefined) => (["accepted", "rejected"] as const).find((one) => one === value);
  // The cookie comes first; local storage is asked only when the cookie is absent or holds neither
  // known word.
  return known(cookie(CONSENT_COOKIE_NAME)) ?? known(safeLocalStorage()?.getItem(CONSENT_COOKIE_NAME));
}

export const hasAnalyticsConsent = (): boolean => readAnalyticsConsent() === "accepted";

/** How the visitor came here the first time, as properties of events. */
export function readFirstTouchAttribution(): Record<string, string> {
  try {
    // A missing cookie is read as the text "null", which parses to null and ends in an empty
    // record. Broken encoding or JSON reaches the catch.
    const record: unknown = JSON.parse(decodeURIComponent(cookie(FIRST_TOUCH_COOKIE) ?? "null"));
    if (typeof record !== "object" || record === null || Array.isArray(record)) return {};
    // For example, utm_source "fair" becomes ft_utm_source, while captured_at, empty and non-text
    // values are left out.
    return Object.fromEntries(
      Object.entries(record)
        .filter(([key, value]) => key !== "captured_at" && typeof value === "string" && value !== "")
        .map(([key, value]) => [`ft_${key}`, value]),
    );
  } catch {
    return {};
  }
}

/** Counts that something was used, if the user allows it. Whatever goes wrong here, the screen goes on. */
export function trackEvent(
  name: string,
  properties: AnalyticsProperties = {},
  { beforeNavigate = false }: { beforeNavigate?: boolean } = {},
): void {
  try {
    const envelope = {
      app: "dashboard",
      correlation_id: getCorrelationId(),
      ...redactAnalyticsProperties(properties),
    };
    if (getDashboardRuntimeConfig().mode === "development") {
      console.debug(`[analytics:dashboard] ${name}`, JSON.stringify(envelope));
    }
    if (!hasAnalyticsConsent()) return;
    if (library) {
      // A beacon can still be delivered while the browser leaves the page.
      library.capture(name, envelope, beforeNavigate ? { transport: "sendBeacon" } : undefined);
      return;
    }
    initProductAnalytics();
    // The flag stays false when the key or the host is missing, so nothing piles up that could
    // never be sent.
    if (isStarted && waiting.length < MAX_WAITING) waiting.push({ name, envelope });
  } catch {
    // Counting is never worth an error.
  }
}

/** Loads the library the first time that something may be counted. */
function initProductAnalytics(): void {
  if (isStarted || typeof window === "undefined" || !hasAnalyticsConsent()) return;
  const { posthogHost, posthogKey } = getDashboardRuntimeConfig();
  if (!posthogHost || !posthogKey) return;
  isStarted = true;
  load(posthogKey, posthogHost).catch(() => {});
}

async function load(key: string, host: string): Promise<void> {
  const { posthog } = await import("posthog-js/dist/module.no-external");
  // Consent may have been withdrawn during the import. The queue is then dropped and the flag
  // cleared, so a later consent can start again.
  if (!hasAnalyticsConsent()) {
    waiting.length = 0;
    isStarted = false;
    return;
  }
  posthog.init(key, {
    api_host: host,
    before_send: (event) => {
      if (!event) return event;
      // The key of the project is no secret, and without it no event is taken.
      const { token } = event.properties;
      scrubAnalyticsEvent(event);
      event.properties.token = token;
      return event;
    },
    defaults: "2025-05-24",
    autocapture: false,
    capture_pageview: "history_change",
    disable_session_recording: true,
    disable_surveys: true,
    person_profiles: "identified_only",
    respect_dnt: true,
    persistence: "localStorage+cookie",
  });
  const attribution = readFirstTouchAttribution();
  // Registered before the queue is sent, so that the waiting events carry the first touch too.
  if (Object.keys(attribution).length > 0) posthog.register(attribution);
  library = posthog;
  // There is no await between setting the library and emptying the queue, so no new event can
  // overtake those that waited.
  for (const { name, envelope } of waiting.splice(0)) posthog.capture(name, envelope);
}

/*
 * Runs event tracking against a fake library, cookie and local storage, with fresh modules for
 * each test. The cases follow an event from the reading of consent through the queue to the
 * library, and check that nothing loads when consent or settings are missing.
 */
import { beforeEach, expect, it, vi } from "vitest";
import type { DashboardRuntimeConfig } from "../config/check-runtime-config";

/**
 * The mock factory is lifted above the imports, so the fakes it uses must be hoisted as well.
 */
const posthog = vi.hoisted(() => ({ init: vi.fn(), register: vi.fn(), capture: vi.fn() }));
vi.mock("posthog-js/dist/module.no-external", () => ({ posthog }));

const page = { cookie: "", stored: "" };
// Tracking gives up where no window exists, so one is supplied.
vi.stubGlobal("window", globalThis);
vi.stubGlobal("document", page);
vi.stubGlobal("localStorage", { getItem: () => page.stored, setItem: () => {}, removeItem: () => {} });

beforeEach(() => {
  // The queue and the loaded library live in module variables; without a reset they would carry
  // over into the next test.
  vi.resetModules();
  vi.clearAllMocks();
  Object.assign(page, { cookie: "", stored: "" });
});

/**
 * The configuration must be installed in the same fresh module registry that track-event then
 * reads, hence the imports inside the function.
 */
async function start(config: Partial<DashboardRuntimeConfig> = {}) {
  const { installDashboardRuntimeConfig } = await import("../config/dashboard-runtime-config");
  const settings = { mode: "production", posthogKey: "key", posthogHost: "https://events.example", ...config };
  installDashboardRuntimeConfig(settings as DashboardRuntimeConfig);
  return import("./track-event");
}

// An unknown cookie value such as "maybe" falls through to local storage, while a clear "rejected"
// wins over a stored "accepted".
it.each([
  { cookie: "a=1; trovela_cookie_consent=maybe", stored: "accepted", consent: true },
  { cookie: "trovela_cookie_consent=rejected", stored: "accepted", consent: false },
  { cookie: "trovela_cookie_consent=accepted", stored: "", consent: true },
  { cookie: "", stored: "yes", consent: false },
])("reads $cookie with $stored as consent: $consent", async ({ consent, ...kept }) => {
  Object.assign(page, kept);
  expect((await start()).hasAnalyticsConsent()).toBe(consent);
});

it("sends what waited for the library in order, twenty at most, and then at once", async () => {
  const attribution = encodeURIComponent('{"utm_source":"fair","captured_at":"2025-01-01"}');
  page.cookie = `trovela_cookie_consent=accepted; tr_first_touch=${attribution}`;
  const { trackEvent } = await start();
  // All 25 calls come before the library's import resolves, so 20 wait and the last five are
  // dropped.
  for (let index = 0; index < 25; index += 1) trackEvent(`event_${index}`);
  await vi.waitFor(() => expect(posthog.capture).toHaveBeenCalledTimes(20));
  expect(posthog.capture.mock.calls.map(([name]) => name)).toEqual(
    Array.from({ length: 20 }, (_, index) => `event_${index}`),
  );
  expect(posthog.register).toHaveBeenCalledExactlyOnceWith({ ft_utm_source: "fair" });

  trackEvent("left", { method: "copy_link" }, { beforeNavigate: true });
  const envelope = { app: "dashboard", correlation_id: expect.any(String), method: "copy_link" };
  expect(posthog.capture).toHaveBeenLastCalledWith("left", envelope, { transport: "sendBeacon" });
  // Consent is read anew for each event, so the count stays at 21: twenty queued and one sent at
  // once.
  page.cookie = "trovela_cookie_consent=rejected";
  trackEvent("unwanted");
  expect(posthog.capture).toHaveBeenCalledTimes(21);

  // The library throws away events that have lost their project's key.
  const [key, { before_send: beforeSend }] = posthog.init.mock.calls[0] ?? [];
  const sent = beforeSend({ event: "left", properties: { token: key, email: "jana@trovela.example" } });
  expect(sent.properties).toEqual({ token: "key" });
});

it("loads nothing without consent, or without a place to send to", async () => {
  (await start()).trackEvent("unwanted");
  page.stored = "accepted";
  vi.resetModules();
  (await start({ posthogKey: "" })).trackEvent("nowhere");
  // Gives a load that was wrongly started the time to reach init.
  await new Promise((resolve) => setTimeout(resolve));
  expect(posthog.init).not.toHaveBeenCalled();
});

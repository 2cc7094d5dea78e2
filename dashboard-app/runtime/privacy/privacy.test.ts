/*
 * Checks what may leave the browser and what is kept in it: scrubbed analytics events, the consent
 * cookie and local storage. The scrubber changes its event in place, so the test looks at the same
 * object afterwards. The other tests stub browser globals, which the hook removes after each test
 * so that none reaches the next.
 */
import { afterEach, describe, expect, it, vi } from "vitest";
import { writeConsentCookie } from "./consent-cookie";
import { safeLocalStorage } from "./safe-local-storage";
import { scrubAnalyticsEvent } from "./scrub-analytics-event";

afterEach(() => vi.unstubAllGlobals());

// The 26 letters in `$pathname` hold no digit and are masked for their length alone, while
// `ord_81f` is masked for its digits.
it("sends analytics events without what tells who the user is", () => {
  const event: Record<string, unknown> = {
    event: "$pageview",
    $ip: "203.0.113.7",
    properties: {
      $current_url: "https://dashboard.trovela.example/de/fleet/orders/ord_81f?token=abc#top",
      $pathname: "/en/r/abcdefghijklmnopqrstuvwxyz",
      Email: "jana@trovela.example",
      steps: [{ phone: "+4917112345678", step: 2 }],
    },
  };
  // The event contains itself, so a walk that forgot which objects it had visited would not end.
  event.self = event;
  scrubAnalyticsEvent(event);
  expect(event).toEqual({
    event: "$pageview",
    properties: {
      $current_url: "https://dashboard.trovela.example/de/fleet/orders/:id",
      $pathname: "/en/r/:id",
      steps: [{ step: 2 }],
    },
    self: event,
  });
});

describe("consent cookie", () => {
  it.each([
    [
      "https://dashboard.trovela.example",
      "accepted",
      "trovela_cookie_consent=accepted; Path=/; Max-Age=2592000; SameSite=Lax; Secure; Domain=trovela.example",
    ],
    ["http://localhost:3000", null, "trovela_cookie_consent=; Path=/; Max-Age=0; SameSite=Lax"],
  ])("on %s: %s", (origin, choice, cookie) => {
    // A plain object keeps the whole string written to it, whereas a browser's `document.cookie`
    // gives back names and values without the attributes.
    const page = { cookie: "" };
    vi.stubGlobal("document", page);
    vi.stubGlobal("location", new URL(origin));
    writeConsentCookie(choice);
    expect(page.cookie).toBe(cookie);
  });
});

it("does without local storage where it is closed", () => {
  vi.stubGlobal("localStorage", { getItem: () => 7, setItem() {}, removeItem() {} });
  expect(safeLocalStorage()?.getItem("a")).toBeNull();
  // One missing operation is enough for null, even though `getItem` is there.
  vi.stubGlobal("localStorage", { getItem() {} });
  expect(safeLocalStorage()).toBeNull();
});

/*
 * Tests the preferences store against real files and `toSavedRoute` on its own. Each test gets a
 * fresh temporary folder, removed afterwards, so no file carries over to the next. The reading
 * cases write raw text first and then open the store, because it reads its file only when opened.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, describe, expect, it } from "vitest";
import { toSavedRoute } from "./app-route";
import { openPreferencesStore } from "./preferences-store";

let folder: string;
let path: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), "preferences-"));
  path = join(folder, "desktop-preferences.json");
});
afterEach(() => rmSync(folder, { recursive: true }));

const defaults = {
  backgroundHintShown: false,
  keepRunningInBackground: false,
  lastRoute: null,
  moveToApplicationsDeclined: false,
  window: null,
};
/**
 * The negative `x` is deliberate: a position may lie left of the origin, while a width or height
 * must be above zero.
 */
const window = { bounds: { x: -20, y: 0, width: 1200, height: 800 }, maximized: true, fullScreen: false };

describe("reading", () => {
  it.each([
    { text: "[1]", held: {} },
    { text: "null", held: {} },
    { text: "{ half", held: {} },
    {
      text: JSON.stringify({ keepRunningInBackground: "yes", backgroundHintShown: true, lastRoute: "/de/orders" }),
      held: { backgroundHintShown: true, lastRoute: "/de/orders" },
    },
    { text: JSON.stringify({ window }), held: { window } },
    { text: JSON.stringify({ window: { ...window, bounds: { x: 0, y: 0, width: 0, height: 5 } } }), held: {} },
    { text: JSON.stringify({ lastRoute: "/de/files/a.pdf" }), held: {} },
    { text: JSON.stringify({ lastRoute: "https://elsewhere.example/" }), held: {} },
  ])("$text", ({ text, held }) => {
    writeFileSync(path, text);
    // `held` names only what survives. In the fourth case the text `"yes"` is no boolean and falls
    // back, while the two valid fields beside it are kept.
    expect(openPreferencesStore(path).get()).toEqual({ ...defaults, ...held });
  });
});

it("has written each change at once, for the owner's eyes alone", () => {
  const store = openPreferencesStore(path);
  store.update({ lastRoute: "/de/orders?tab=19" });
  store.update({ keepRunningInBackground: true });
  // The second update did not name the route, yet it is still in the file, since a change is
  // merged into what the store holds.
  expect(JSON.parse(readFileSync(path, "utf8"))).toEqual({
    ...defaults,
    keepRunningInBackground: true,
    lastRoute: "/de/orders?tab=19",
  });
  // The folder holds the preferences and nothing else, so replacing the file leaves no temporary
  // one behind.
  expect(readdirSync(folder)).toHaveLength(1);
  // The mask drops the file type from the mode and leaves the permissions: read and write for the
  // owner, nothing for others.
  expect(statSync(path).mode & 0o777).toBe(0o600);
});

describe("what is remembered of a route", () => {
  it.each([
    { route: "/de/fleet/orders?orderId=o1&status=active", saved: "/de/fleet/orders?orderId=o1&status=active" },
    { route: "/de/fleet/orders?q=Ost&from=2026-12-01&page=3", saved: "/de/fleet/orders?q=Ost&from=2026-12-01&page=3" },
    { route: "/de/billing?tab=wallet&payment_intent_client_secret=s", saved: "/de/billing?tab=wallet" },
    { route: "/de/register?token=secret#part", saved: "/de/register" },
    { route: "/en/partner-invite/order/secret", saved: null },
    { route: "/en/accept-invitation/id", saved: null },
    { route: "/en/report.v2", saved: null },
    { route: "/en/orders/", saved: null },
    { route: "/en/../etc", saved: null },
    { route: "", saved: null },
  ])("$route", ({ route, saved }) => {
    // An unknown query key or a fragment is cut off and the rest kept, whereas an unsuitable path
    // gives up the whole route.
    expect(toSavedRoute(route)).toBe(saved);
  });
});

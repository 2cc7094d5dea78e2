/*
 * Checks that a config can be installed once, that equal values may be given again, and that
 * refused input leaves nothing behind. The module under test keeps its config in a module
 * variable, so each test works on a freshly imported copy; the static import above its use is for
 * types only.
 */
import { beforeEach, expect, it, vi } from "vitest";
import type { DashboardRuntimeConfigInput } from "./check-runtime-config";

/**
 * Holds just the settings that have no default. The slash at the end of `apiBaseUrl` is there to
 * be stripped.
 */
const base: DashboardRuntimeConfigInput = {
  apiBaseUrl: "https://api.trovela.example/",
  authBaseUrl: "https://auth.trovela.example/auth/api",
  authOrigin: "https://auth.trovela.example",
  siteOrigin: "https://dashboard.trovela.example",
  webOrigin: "https://www.trovela.example",
  gatewayUrl: "wss://gateway.trovela.example",
  mode: "production",
  surface: "web",
  dispatchKanbanViewEnabled: false,
  fleetCalendarEnabled: false,
  fleetTelematicsEnabled: false,
  supportAiEnabled: false,
};

let module: typeof import("./dashboard-runtime-config");
beforeEach(async () => {
  // Without the reset, the import below would return the cached module with the config of the test
  // before.
  vi.resetModules();
  module = await import("./dashboard-runtime-config");
});

it("keeps the first record, whichever way the same values are written", () => {
  expect(module.isDashboardRuntimeConfigured()).toBe(false);
  expect(() => module.getDashboardRuntimeConfig()).toThrow("is not initialized");
  const first = module.configureDashboardRuntimeConfig(base);
  expect(first).toMatchObject({
    apiBaseUrl: "https://api.trovela.example",
    deploymentEnvironment: "production",
    fleetPortalBaseDomain: "trovela.example",
  });
  // Differs from `base` only in spelling: a space around an address, a blank key and a default
  // written out. All of it is gone after the check, so the JSON texts match.
  const same = {
    ...base,
    apiBaseUrl: " https://api.trovela.example ",
    posthogKey: " ",
    facilityOperationsEnabled: false,
  };
  expect(module.configureDashboardRuntimeConfig(same)).toBe(first);
  expect(() => module.configureDashboardRuntimeConfig({ ...base, supportAiEnabled: true })).toThrow(
    "Dashboard runtime config is already initialized with different values.",
  );
  // This input also differs from the first, but the check runs before the comparison, so its
  // message is the one thrown.
  expect(() => module.configureDashboardRuntimeConfig({ ...base, authOrigin: "https://a.example/auth" })).toThrow(
    "authOrigin must be an origin without a path",
  );
  expect(module.getDashboardRuntimeConfig()).toBe(first);
});

it.each([
  [{ gatewayUrl: "ws://localhost:1" }, "gatewayUrl must use wss:"],
  [{ gatewayUrl: "ws://127.0.0.2:1", mode: "test" }, "gatewayUrl must use wss: (or its loopback-only"],
  [{ apiBaseUrl: "https://a:b@api.example" }, "apiBaseUrl cannot contain credentials"],
  [
    { surface: "desktop", googleMapsBrowserKey: "k" },
    "Desktop runtime config cannot contain a Google Maps browser key",
  ],
  [{ posthogHost: "https://eu.example" }, "posthogHost requires posthogKey"],
  [{ launchPromoHint: "h" }, "launchPromoHint requires launchPromoCode"],
  [{ fleetTenantPortalRollout: { mode: "pilot", slugs: [] } }, "slugs"],
  [{ unknown: 1 }, "unknown"],
] as [object, string][])("refuses %j", (change, message) => {
  expect(() => module.configureDashboardRuntimeConfig({ ...base, ...change })).toThrow(message);
  expect(module.isDashboardRuntimeConfigured()).toBe(false);
});

it("admits plain loopback addresses while developing and merges pilot slugs", () => {
  const config = module.configureDashboardRuntimeConfig({
    ...base,
    mode: "test",
    gatewayUrl: "ws://localhost:1/ws/",
    posthogKey: "key",
    fleetTenantPortalRollout: { mode: "pilot", slugs: ["rhein-trans", " Rhein-Trans ", "lahn"] },
  });
  // The path survives because `gatewayUrl` isn't bound to a bare origin; only the last slash goes.
  expect(config.gatewayUrl).toBe("ws://localhost:1/ws");
  expect(config.fleetTenantPortalRollout).toEqual({ mode: "pilot", slugs: ["rhein-trans", "lahn"] });
  expect(config.fleetPortalBaseDomain).toBeUndefined();
  expect(config.posthogHost).toMatch(/^https:/);
});

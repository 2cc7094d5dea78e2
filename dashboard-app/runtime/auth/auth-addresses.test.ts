/*
 * Checks how addresses for signing in are built: requests of the auth client are moved to the
 * configured service, destinations may not leave their base, and links to the hosted pages carry
 * the right parameters.
 */
import { expect, it } from "vitest";
import { configureDashboardRuntimeConfig } from "../config/dashboard-runtime-config";
import { resolveDashboardBrowserAuthUrl, resolveDashboardDestination } from "./dashboard-destination";
import { buildHostedLoginUrl, buildHostedSignupUrl, buildReauthenticateUrl } from "./hosted-auth-urls";

const placeholder = "https://auth.trovela-desktop.invalid/auth/api";

it("leads the auth client's requests to the configured service, and nowhere else", () => {
  // The part after the base moves over with its query, and the trailing slash of the target is not
  // doubled.
  const url = resolveDashboardBrowserAuthUrl(`${placeholder}/get-session?a=1`, "http://localhost:1/auth/api/");
  expect(url.href).toBe("http://localhost:1/auth/api/get-session?a=1");
  // The first address has the right host but the wrong path, the second the right path but the
  // wrong host.
  for (const address of ["https://auth.trovela-desktop.invalid/other", "https://elsewhere.example/auth/api/x"]) {
    expect(() => resolveDashboardBrowserAuthUrl(address, placeholder)).toThrow("escaped its fixed URL boundary");
  }
  // A base must have no query. A path starting with two slashes would be read as a host, and
  // "/../d" would climb out of /b.
  expect(() => resolveDashboardDestination("https://a.example/b?c", "/d")).toThrow("not a fixed URL base");
  expect(() => resolveDashboardDestination("https://a.example/b", "//d")).toThrow("Invalid dashboard destination path");
  expect(() => resolveDashboardDestination("https://a.example/b", "/../d")).toThrow(
    "escaped its configured destination",
  );
});

it("leads to the hosted pages once it knows them", () => {
  // This must run before the configuration below, because without one the link leads to the local
  // sign-in path.
  expect(buildHostedLoginUrl("/de/orders", { locale: "de" })).toBe("/de/sign-in?returnTo=%2Fde%2Forders");
  configureDashboardRuntimeConfig({
    apiBaseUrl: "https://api.trovela.example",
    authBaseUrl: "https://auth.trovela.example/auth/api",
    authOrigin: "https://auth.trovela.example",
    siteOrigin: "https://dashboard.trovela.example",
    webOrigin: "https://www.trovela.example",
    gatewayUrl: "wss://gateway.trovela.example",
    mode: "production",
    surface: "desktop",
    dispatchKanbanViewEnabled: false,
    fleetCalendarEnabled: false,
    fleetTelematicsEnabled: false,
    supportAiEnabled: false,
  });
  const origin = "https://auth.trovela.example";
  // The null parameter is left out, and the number 1 becomes text.
  expect(buildHostedLoginUrl("/de/orders", { locale: "de", app: "dashboard", extraParams: { x: null, y: 1 } })).toBe(
    `${origin}/de/login?returnTo=%2Fde%2Forders&app=dashboard&y=1`,
  );
  expect(buildHostedSignupUrl("/en", "en")).toBe(`${origin}/en/signup?returnTo=%2Fen&type=fleet`);
  expect(buildReauthenticateUrl("/en", "en")).toBe(
    `${origin}/en/login?returnTo=%2Fen&app=dashboard&intent=reauthenticate`,
  );
});

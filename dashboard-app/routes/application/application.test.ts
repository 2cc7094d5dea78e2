/*
 * Checks how the dashboard reacts to failed requests, to the host it runs on, to a page still on
 * its way and to a window coming back to the front. Most cases are tables of plain inputs;
 * `window`, the platform and the router state are faked only as far as the tested functions read
 * them. The last test mounts a real query client and drives it through the platform's foreground
 * callback.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { QueryObserver } from "@tanstack/react-query";
import type { ParsedLocation, RouterState } from "@tanstack/react-router";
import { afterEach, expect, it, vi } from "vitest";
import { DashboardAuthRecoveryError, type DashboardPlatform } from "#app/runtime";
import { applyAuthFailureNavigation, resolveAuthFailureAction } from "./auth-failure";
import { resolveHostContext } from "./host-context";
import { shownLocation } from "./navigation-host";
import { createApplicationQueryClient } from "./query-client";

afterEach(() => vi.unstubAllGlobals());

const absent = new DashboardAuthRecoveryError("session-absent");
const unselected = new DashboardAuthRecoveryError("missing-active-organization");

// The whole address is encoded into `returnTo`, so `/de/fleet/orders?a=1` keeps its own query as
// `%3Fa%3D1`. An undefined target means that the user already stands on the page he would be led
// to, and a move there would only nest one return address in another.
it.each([
  [absent, "/de/fleet/orders", "?a=1", "/de/sign-in?returnTo=%2Fde%2Ffleet%2Forders%3Fa%3D1"],
  [absent, "/de/sign-in", "?returnTo=%2Fde", undefined],
  [unselected, "/de/fleet/orders", "", "/de/account-select?returnTo=%2Fde%2Ffleet%2Forders"],
  [unselected, "/de/account-select", "", undefined],
])("leads away from a failure: %s", (error, pathname, search, target) => {
  vi.stubGlobal("window", { location: { pathname, search, hash: "" } });
  const replaceLocation = vi.fn();
  const platform = { telemetry: { captureError() {}, track() {} } };
  // As a transport passes it on.
  const failure = ConnectError.from(error);
  // The result is true even where no move is made, since the failure needs no notice there.
  // `replaceLocation` is called before the first await, so its calls can be read at once.
  expect(applyAuthFailureNavigation(resolveAuthFailureAction(failure), { platform, replaceLocation })).toBe(true);
  expect(replaceLocation.mock.calls).toEqual(target ? [[target]] : []);
});

it.each([
  [new DashboardAuthRecoveryError("token-unavailable"), "notify", "session-problem"],
  [new ConnectError("no", Code.PermissionDenied), "notify", "permission-problem"],
  [new ConnectError("no", Code.NotFound), "fallback", undefined],
])("gives one notice for %s", (error, kind, toastId) => {
  const action = resolveAuthFailureAction(error, "de");
  expect(action.kind).toBe(kind);
  expect("toastId" in action ? action.toastId : undefined).toBe(toastId);
});

// Capitals and a trailing dot don't matter. Two labels before the base domain, the label `api` or
// a foreign domain beginning with the same word give no portal.
it.each([
  ["dashboard.trovela.example", "platform"],
  ["127.0.0.1", "platform"],
  ["Rhein.trovela.example.", "fleetPortal"],
  ["a.rhein.trovela.example", "invalid"],
  ["api.trovela.example", "invalid"],
  ["trovela.evil.example", "invalid"],
])("takes the host %s for %s", (hostname, kind) => {
  // Handing in the rules keeps the runtime configuration from being read. With the surface
  // `desktop`, every host would count as `platform`.
  const rules = {
    fleetPortalBaseDomain: "trovela.example",
    fleetTenantPortalRollout: { mode: "all" },
    surface: "web",
  } as const;
  expect(resolveHostContext({ hostname, origin: "" }, rules).kind).toBe(kind);
});

const page = (pathname: string) => ({ pathname }) as ParsedLocation;

it.each([
  { name: "another page on its way", status: "pending", shown: "/en/business/", at: "/en/business" },
  { name: "another page in its place", status: "pending", shown: "/en/business/orders", at: "/en/business/orders" },
  { name: "an address without a page", status: "idle", shown: "/en", at: "/en/business/orders" },
] as const)("takes the address of the page that is shown: $name", ({ status, shown, at }) => {
  // Only the last match is compared with the location. `/en/business/` differs from
  // `/en/business/orders`, so the resolved `/en/business` is kept; once idle, the location counts
  // whatever matched.
  const matches = [{ pathname: "/" }, { pathname: shown }] as RouterState["matches"];
  const location = page("/en/business/orders");
  expect(shownLocation({ status, matches, location, resolvedLocation: page("/en/business") }).pathname).toBe(at);
});

it("reads anew when the user comes back to a window that was never hidden", async () => {
  let comeBack = () => {};
  const lifecycle = {
    onForeground(callback: () => void) {
      comeBack = callback;
      return () => {};
    },
  };
  const platform = { lifecycle } as unknown as DashboardPlatform;
  const client = createApplicationQueryClient({ platform, replaceLocation() {} });
  // Only a mounted client listens to the focus manager; without this, `comeBack` would refetch
  // nothing.
  client.mount();
  const queryFn = vi.fn(() => 1);
  const stop = new QueryObserver(client, { queryKey: ["list"], queryFn, refetchOnWindowFocus: "always" }).subscribe(
    () => {},
  );
  // The first read has to end before the window comes back, or the refetch would join it and the
  // count would stay at 1.
  await vi.waitFor(() => expect(client.getQueryData(["list"])).toBe(1));
  comeBack();
  await vi.waitFor(() => expect(queryFn).toHaveBeenCalledTimes(2));
  stop();
  client.unmount();
});

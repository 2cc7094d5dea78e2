/*
 * Checks that calls of the auth client reach the desktop host as named operations and that its
 * answers come back in the client's form of data and error. Each test installs a desktop platform
 * over a fake host. Switching the organization and signing out take their own way through the
 * bridge, and unreadable request bodies are refused before any operation.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { DesktopAuthResult } from "#sdk/auth";
import { createDesktopPlatform } from "../hosts/desktop-platform";
import { installDashboardPlatform } from "../platform/platform-registry";
import { createFakeHost } from "../testing/fake-host";
import { authClient } from "./auth-client";
import { readDesktopAuthJsonBody } from "./desktop-auth-fetch";

const executeOperation = vi.fn(async (): Promise<DesktopAuthResult> => ({ ok: true, data: { id: "1" } }));
let host: ReturnType<typeof createFakeHost>;
let uninstall = () => {};

beforeEach(() => {
  host = createFakeHost();
  // Only the general operation is replaced; the fake host's other auth methods stay, and later
  // tests rely on them.
  Object.assign(host.bridge.auth, { executeOperation });
  const platform = createDesktopPlatform({ bridge: host.bridge, embeddedStripe: false, reloadPage: () => {} });
  uninstall = installDashboardPlatform(platform);
});
afterEach(() => {
  // The platform is registered globally, so it must be removed before the next test installs its
  // own.
  uninstall();
  vi.clearAllMocks();
});

it.each([
  {
    name: "the session, past any cache",
    // The cache option does not appear in the operation that the host receives.
    call: () => authClient.getSession({ query: { disableCookieCache: true } }),
    operation: { operation: "session.get" },
  },
  {
    name: "members, counted",
    // The limit must arrive as the number 10, not as text.
    call: () => authClient.organization.listMembers({ query: { limit: 10, organizationId: "org-1" } }),
    operation: { operation: "organization.listMembers", limit: 10, organizationId: "org-1" },
  },
  {
    name: "a phone code over a chosen channel",
    // Both headers become fields of the operation: the channel is "sms", and "de-AT,de;q=0.9" is
    // reduced to "de".
    call: () =>
      authClient.phoneNumber.sendOtp({
        phoneNumber: "+49221555010",
        fetchOptions: { headers: { "X-Phone-OTP-Channel": "sms", "Accept-Language": "de-AT,de;q=0.9" } },
      }),
    operation: { operation: "phone.sendOtp", phoneNumber: "+49221555010", channel: "sms", locale: "de" },
  },
])("asks the host for $name", async ({ call, operation }) => {
  expect(await call()).toMatchObject({ data: { id: "1" }, error: null });
  // The case is spread last, so its own locale replaces the default "en".
  expect(executeOperation).toHaveBeenCalledWith({ locale: "en", ...operation });
});

it("leaves the session's own changes to the platform", async () => {
  const platformSwitch = vi.spyOn(host.bridge.auth, "switchOrganization");
  expect((await authClient.organization.setActive({ organizationId: "org-2" })).error).toBeNull();
  expect(platformSwitch).toHaveBeenCalledWith("org-2");
  expect((await authClient.signOut()).error).toBeNull();
  expect(await host.bridge.auth.getUser()).toBeNull();
});

it("shows refusals as the service gave them, and what the desktop does not offer", async () => {
  // Applies to one call only, so the next call can fail in another way.
  executeOperation.mockResolvedValueOnce({
    ok: false,
    error: { code: "NOT_A_MEMBER", message: "No", status: 403, statusText: "Forbidden" },
  });
  expect((await authClient.listAccounts()).error).toMatchObject({ code: "NOT_A_MEMBER", status: 403 });
  // A bridge that throws must still give the caller an error object instead of a rejection.
  executeOperation.mockRejectedValueOnce(new Error("gone"));
  expect((await authClient.listAccounts()).error).toMatchObject({ code: "DESKTOP_AUTH_BRIDGE_UNAVAILABLE" });
  // An operation that the desktop does not offer answers with 501, the status for not implemented.
  expect((await authClient.revokeOtherSessions()).error).toMatchObject({ status: 501 });
});

// The first body is one character over 262,144. It is not valid JSON either, so its message shows
// that the size is checked first. "null" parses, but is no object.
it.each([
  ["x".repeat(262_145), "Desktop auth request body is too large"],
  ["{", "Desktop auth request body is not valid JSON"],
  ["null", "Desktop auth request body must be an object"],
  [new URLSearchParams("a=1"), "Desktop auth requires JSON request bodies"],
])("refuses the body %.20s", async (body, message) => {
  await expect(readDesktopAuthJsonBody("https://a.example", { body })).rejects.toThrow(message);
});

/*
 * Follows a fake desktop session and records which organization is signed in whenever the routes
 * are run again. The scope under test is held in module state, so a test has to call stop before
 * the next one begins.
 */
import { QueryClient } from "@tanstack/react-query";
import { expect, it } from "vitest";
import { createDesktopPlatform } from "#app/runtime";
import { createFakeHost, fakeSession } from "#app/runtime/testing";
import { followSessionScope, switchForScreen } from "./session-scope";

/**
 * The route reruns are started without being awaited, so a test must give them time before it
 * looks.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve, 20));

function followFakeHost() {
  const host = createFakeHost();
  const platform = createDesktopPlatform({ bridge: host.bridge, embeddedStripe: false, reloadPage() {} });
  const queryClient = new QueryClient();
  const guardedFor: (string | undefined)[] = [];
  const stop = followSessionScope({
    platform,
    queryClient,
    // With a workspace open, a switch made by a screen is left to that screen; with false the
    // routes would run again.
    showsWorkspace: () => true,
    openActiveWorkspace: async () => {},
    // Like the guards, which ask who is signed in.
    async rerunRoutes() {
      guardedFor.push((await platform.auth.getSessionIdentity())?.organizationId);
    },
    routesSettled: async () => {},
  });
  return { host, platform, queryClient, guardedFor, stop };
}

it("lets the guards decide anew when the organization changes without the open screen", async () => {
  const { host, queryClient, guardedFor, stop } = followFakeHost();
  queryClient.setQueryData(["orders"], ["of the first organization"]);
  // Both changes start together; what counts is that the last rerun sees org-3.
  await Promise.all([
    host.changeSession(fakeSession("user-1", "org-2"), "organization-switched"),
    host.changeSession(fakeSession("user-1", "org-3"), "organization-switched"),
  ]);
  await settled();
  expect(guardedFor.at(-1)).toBe("org-3");
  // The cache is emptied as the old session retires, so orders of the first organization cannot
  // show in another.
  expect(queryClient.getQueryData(["orders"])).toBeUndefined();
  stop();
});

it("leaves the way to the screen that switches, unless the switch fails", async () => {
  const { platform, guardedFor, stop } = followFakeHost();
  await switchForScreen(() => platform.auth.switchOrganization("org-2"));
  await settled();
  expect(guardedFor).toEqual([]);

  // The organization has already changed when this throws. The listener stayed quiet during the
  // switch, so the single rerun comes from the failure and finds org-3.
  const failing = switchForScreen(async () => {
    await platform.auth.switchOrganization("org-3");
    throw new Error("Selected workspace does not match this account type.");
  });
  await expect(failing).rejects.toThrow("does not match");
  await settled();
  expect(guardedFor).toEqual(["org-3"]);
  stop();
});

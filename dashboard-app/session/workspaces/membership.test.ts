/*
 * Sends membership calls through a fake host and looks at the paths that it received.
 */
import { afterEach, expect, it } from "vitest";
import { createDesktopPlatform, installDashboardPlatform } from "#app/runtime";
import { createFakeHost } from "#app/runtime/testing";
import { type AccessDecision, acceptMembershipInvitation, decideAccessRequest } from "./membership";

/**
 * Does nothing until a test installs a platform and puts its removal here, for afterEach to call.
 */
let uninstall = () => {};
afterEach(() => uninstall());

it("puts nothing into an address but what belongs there", async () => {
  const { bridge, requests } = createFakeHost();
  uninstall = installDashboardPlatform(createDesktopPlatform({ bridge, embeddedStripe: false, reloadPage: () => {} }));
  await decideAccessRequest("r/1", "approve");
  // The cast gets a value past the type, so that the check at run time is what refuses it.
  await expect(decideAccessRequest("r1", "../r2/approve" as AccessDecision)).rejects.toThrow("Invalid access request");
  await expect(acceptMembershipInvitation({ source: "", id: "i1" })).rejects.toThrow("Invalid dashboard identifier");
  expect(requests.map(({ path }) => path)).toEqual(["/api/membership/access-requests/r%2F1/approve"]);
});

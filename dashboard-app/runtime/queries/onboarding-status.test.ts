/*
 * Reads the onboarding status through a desktop platform with a fake host, so request and
 * validation run together without a server. Each test installs a platform that gives one fixed
 * answer, and the hook uninstalls it, since the registry is shared between tests.
 */
import { afterEach, expect, it } from "vitest";
import { createDesktopPlatform } from "../hosts/desktop-platform";
import { installDashboardPlatform } from "../platform/platform-registry";
import { createFakeHost } from "../testing/fake-host";
import { fetchOnboardingStatus } from "./onboarding-status";

let uninstall = () => {};
afterEach(() => uninstall());

function answerWith(answer: unknown) {
  const { bridge } = createFakeHost({ answer: async () => Response.json(answer) });
  uninstall = installDashboardPlatform(createDesktopPlatform({ bridge, embeddedStripe: false, reloadPage: () => {} }));
}

// Only the fields named in `status` are compared. Absent lists become empty ones, and an unknown
// intent type passes, as any text is accepted there.
it.each([
  { answer: {}, status: { organizations: [], missingOrgTypes: [] } },
  {
    answer: { organizations: [{ id: "o", role: "owner,driver" }], startupIntent: { type: "something-newer" } },
    status: { organizations: [{ id: "o", role: "owner,driver" }], startupIntent: { type: "something-newer" } },
  },
  {
    answer: { organizationEntitlements: [{ module: "payments", enabled: null }, { module: "ai_agent" }] },
    status: { organizationEntitlements: [{ module: "payments", enabled: null }, { module: "ai_agent" }] },
  },
])("reads $answer", async ({ answer, status }) => {
  answerWith(answer);
  expect(await fetchOnboardingStatus()).toMatchObject(status);
});

// Spreading null over the defaults would give a valid empty status, so null is refused only
// because the answer itself is checked too. The other answers each break one field: a missing `id`
// or `type`, a role that is no text, a module that is no record.
it.each([
  null,
  { organizations: [{ name: "without an id" }] },
  { organizations: [{ id: "o", role: ["owner"] }] },
  { startupIntent: {} },
  { organizationEntitlements: ["payments"] },
])("refuses %j", async (answer) => {
  answerWith(answer);
  await expect(fetchOnboardingStatus()).rejects.toThrow("invalid");
});

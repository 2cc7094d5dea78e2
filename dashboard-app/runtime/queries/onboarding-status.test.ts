import { afterEach, expect, it } from "vitest";
import { createDesktopPlatform } from "../platform/desktop-platform";
import { installDashboardPlatform } from "../platform/platform-registry";
import { createFakeHost } from "../testing/fake-host";
import { fetchOnboardingStatus } from "./onboarding-status";

let uninstall = () => {};
afterEach(() => uninstall());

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
  const { bridge } = createFakeHost({ answer: async () => Response.json(answer) });
  uninstall = installDashboardPlatform(createDesktopPlatform({ bridge, embeddedStripe: false, reloadPage: () => {} }));
  expect(await fetchOnboardingStatus()).toMatchObject(status);
});

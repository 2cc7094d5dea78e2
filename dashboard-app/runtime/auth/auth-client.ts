import { passkeyClient } from "@better-auth/passkey/client";
import {
  emailOTPClient,
  inferAdditionalFields,
  inferOrgAdditionalFields,
  organizationClient,
  phoneNumberClient,
} from "better-auth/client/plugins";
import { createAuthClient } from "better-auth/react";
import { accessControl, ORGANIZATION_ROLES } from "#auth-config";
import { DESKTOP_SENTINELS } from "#sdk/addresses";
import { fetchAuth } from "./auth-fetch";
import { invalidateDashboardAuthSession } from "./auth-state";

const client = createAuthClient({
  // Only a name: every request goes through the fetch below.
  baseURL: DESKTOP_SENTINELS.auth,
  sessionOptions: { refetchOnWindowFocus: false },
  fetchOptions: { credentials: "include", customFetchImpl: fetchAuth },
  plugins: [
    organizationClient({
      ac: accessControl,
      roles: ORGANIZATION_ROLES,
      schema: inferOrgAdditionalFields({ organization: { additionalFields: { type: { type: "string" } } } }),
    }),
    passkeyClient(),
    emailOTPClient(),
    phoneNumberClient(),
    inferAdditionalFields({
      user: {
        locale: { type: "string", required: false },
        firstName: { type: "string", required: false },
        lastName: { type: "string", required: false },
      },
    }),
  ],
});

type StateHook = Extract<keyof typeof client, `use${string}`>;

/**
 * The page's way to the authentication service: members, invitations, passwords, ways to sign in. It is large, so pages that
 * open first only read through `auth-state`, which also has the hooks.
 */
export const authClient: Omit<typeof client, StateHook> = client;

// The client tells what its own calls have changed.
const { $sessionSignal, $activeOrgSignal, $listOrg } = client.$store.atoms;
$sessionSignal?.listen(() => invalidateDashboardAuthSession());
$activeOrgSignal?.listen(() => invalidateDashboardAuthSession("activeOrganization"));
$listOrg?.listen(() => invalidateDashboardAuthSession("listOrganizations"));

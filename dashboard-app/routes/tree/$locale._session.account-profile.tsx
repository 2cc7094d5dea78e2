/*
 * Shows the profile settings within the account profile page, below the session branch that
 * requires a signed-in user.
 */
import { createFileRoute } from "@tanstack/react-router";
import { AccountProfilePage } from "#app/onboarding";
import { ProfileSettings } from "#app/settings/profile";

export const Route = createFileRoute("/$locale/_session/account-profile")({ component: AccountProfile });

function AccountProfile() {
  return (
    <AccountProfilePage>
      <ProfileSettings />
    </AccountProfilePage>
  );
}

import { useDashboardLocation, useDashboardRouter, useRefreshOnboardingStatus } from "#app/runtime";
import { driveInOwnFleet } from "#app/session";
import type { OrganizationType } from "#auth-config";

export const registrationPath = (type: OrganizationType, returnTo: string | null): string =>
  `/onboarding/${type}${returnTo ? `?${new URLSearchParams({ returnTo })}` : ""}`;

/** Where the dialog for a further workspace leads. `returnTo` is what somebody came for; it waits behind the registration. */
export function useAddWorkspace(returnTo: string | null = null) {
  const { locale } = useDashboardLocation();
  const router = useDashboardRouter();
  const refreshOnboardingStatus = useRefreshOnboardingStatus();
  return {
    onSelect: (type: OrganizationType) => void router.push(registrationPath(type, returnTo)),
    async onDriveInFleet(organizationId: string) {
      await driveInOwnFleet({ organizationId });
      await refreshOnboardingStatus();
      await router.replace(`/${locale}/fleet/driver/assignments`);
    },
  };
}

import { useDashboardLocation, useDashboardRouter, useRefreshOnboardingStatus } from "#app/runtime";
import { driveInOwnFleet } from "#app/session";
import type { OrganizationType } from "#auth-config";

/** Where the dialog for a further workspace leads. */
export function useAddWorkspace() {
  const { locale } = useDashboardLocation();
  const router = useDashboardRouter();
  const refreshOnboardingStatus = useRefreshOnboardingStatus();
  return {
    onSelect: (type: OrganizationType) => void router.push(`/onboarding/${type}`),
    async onDriveInFleet(organizationId: string) {
      await driveInOwnFleet({ organizationId });
      await refreshOnboardingStatus();
      await router.replace(`/${locale}/fleet/driver/assignments`);
    },
  };
}

import { useQuery, useQueryClient } from "@tanstack/react-query";
import {
  FLEET_PLATFORM_FEATURES_QUERY_KEY,
  getFleetPlatformFeatures,
  updateFleetPlatformFeatures,
} from "#app/fleet/settings";
import { QUERY_GC_TIMES, QUERY_STALE_TIMES, useRefreshOnboardingStatus } from "#app/runtime";
import { useChange } from "#app/runtime/changes";

/** The fleet's part in the marketplace, and the way to change it. */
export function useFleetPlatformFeatures() {
  const queryClient = useQueryClient();
  const refreshStatus = useRefreshOnboardingStatus();
  const query = useQuery({
    queryKey: FLEET_PLATFORM_FEATURES_QUERY_KEY,
    queryFn: ({ signal }) => getFleetPlatformFeatures(signal),
    staleTime: QUERY_STALE_TIMES.DYNAMIC,
    gcTime: QUERY_GC_TIMES.DYNAMIC,
    meta: { silent: true },
  });
  const { mutateAsync, isPending } = useChange({
    send: (isEnabled: boolean) => updateFleetPlatformFeatures(isEnabled),
    ifUnanswered: async (isEnabled) => {
      const now = await getFleetPlatformFeatures();
      return now.enabled === isEnabled ? now : undefined;
    },
    onSuccess: async (features) => {
      queryClient.setQueryData(FLEET_PLATFORM_FEATURES_QUERY_KEY, features);
      // What the organization has switched on follows the choice, and with it the tabs.
      await refreshStatus();
    },
  });
  return { query, update: mutateAsync, isUpdating: isPending };
}

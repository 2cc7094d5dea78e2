import { type QueryKey, useQuery, useQueryClient } from "@tanstack/react-query";
import { WorkspaceContextError } from "#app/runtime";
import { shows, useChange } from "#app/runtime/changes";
import type { DriverOnboardingPatch } from "../rules/driver-onboarding-draft";
import type { DriverOnboardingSession } from "../rules/driver-onboarding-session";
import { driverOnboardingClient } from "./driver-onboarding-client";

const MAX_RETRIES = 2;

type DriverOnboardingDraftQuery = {
  api?: {
    fetch: (signal?: AbortSignal) => Promise<DriverOnboardingSession>;
    update: (patch: DriverOnboardingPatch) => Promise<DriverOnboardingSession>;
  };
  enabled?: boolean;
  queryKey?: QueryKey;
  /** For screens that wait for somebody else, such as a fleet's offer. */
  refetchIntervalMs?: number;
};

const client = { fetch: driverOnboardingClient.getSession, update: driverOnboardingClient.saveDraft };

/** A driver's application as the platform last answered it, and the way to save a piece of it. */
export function useDriverOnboardingDraftQuery({
  api = client,
  enabled = true,
  queryKey = ["driver-onboarding-draft"],
  refetchIntervalMs,
}: DriverOnboardingDraftQuery = {}) {
  const queryClient = useQueryClient();
  const { data, status, isLoading, isFetching, error, refetch } = useQuery({
    queryKey,
    queryFn: ({ signal }) => api.fetch(signal),
    enabled,
    // A session that has just begun or changed refuses its first requests.
    retry: (failureCount, error) => failureCount < MAX_RETRIES && !(error instanceof WorkspaceContextError),
    refetchInterval: refetchIntervalMs ?? false,
    meta: { silent: true },
  });
  const saving = useChange({
    send: api.update,
    async ifUnanswered({ _clearSmartInvalidation, ...fields }) {
      const session = await api.fetch();
      return shows(session.draft, fields) ? session : undefined;
    },
    async onSuccess(session) {
      // An answer from before the save would take somebody a step back.
      await queryClient.cancelQueries({ queryKey });
      queryClient.setQueryData(queryKey, session);
    },
    onError: () => queryClient.invalidateQueries({ queryKey }),
  });
  return {
    data,
    status,
    isLoading,
    isFetching,
    error,
    refetch,
    update: saving.mutateAsync,
    updateStatus: saving.status,
    isUpdating: saving.isPending,
    reset: () => queryClient.removeQueries({ queryKey }),
  };
}

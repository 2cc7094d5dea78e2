import { queryOptions, useQuery, useQueryClient } from "@tanstack/react-query";
import { useCallback } from "react";
import * as z from "zod/mini";
import { useSession } from "../auth/auth-client";
import { requestDashboardJson } from "../network/dashboard-json";
import { QUERY_GC_TIMES } from "./query-defaults";

const ONBOARDING_STALE_MS = 30_000;

const text = z.nullish(z.string());

const organizationSchema = z.looseObject({
  id: z.string(),
  /** Some records have it as `accountType` in their metadata. */
  type: text,
  name: text,
  slug: text,
  /** One or more roles, separated by commas. */
  role: text,
  metadata: z.optional(z.unknown()),
});

const onboardingStatusSchema = z.looseObject({
  organizations: z._default(z.array(organizationSchema), []),
  activeOrganizationId: text,
  missingOrgTypes: z._default(z.array(z.string()), []),
  startupIntent: z.nullish(
    z.looseObject({ type: z.string(), organizationId: text, workspaceType: text, onboardingType: text }),
  ),
  driverOperationalState: z.nullish(z.looseObject({ organizationId: text, level: text })),
  organizationEntitlements: z.nullish(z.array(z.looseObject({ module: z.string(), enabled: z.nullish(z.boolean()) }))),
});

/** Where a user stands: the workspaces, the roles in them, what is missing, and what opens first. */
export type OnboardingStatus = z.output<typeof onboardingStatusSchema>;

export const ONBOARDING_STATUS_QUERY_KEY = ["dashboard", "onboarding-status"] as const;

/** What the route guards look up before a page opens. */
export const routeBootstrapKeys = {
  all: ["route-bootstrap"] as const,
  session: ["route-bootstrap", "session"] as const,
  organization: (organizationId: string) => ["route-bootstrap", "organization", organizationId] as const,
  onboardingStatus: (userId: string, organizationId?: string | null) =>
    ["route-bootstrap", "onboarding-status", userId, organizationId ?? "no-organization"] as const,
  businessMember: (organizationId: string) => ["route-bootstrap", "business-member", organizationId] as const,
  fleetMember: (organizationId: string) => ["route-bootstrap", "fleet-member", organizationId] as const,
};

export function fetchOnboardingStatus(signal?: AbortSignal): Promise<OnboardingStatus> {
  return requestDashboardJson({
    method: "GET",
    path: "/api/users/me/onboarding",
    responseSchema: onboardingStatusSchema,
    signal,
  });
}

export const onboardingStatusQueryOptions = queryOptions({
  queryKey: ONBOARDING_STATUS_QUERY_KEY,
  queryFn: ({ signal }) => fetchOnboardingStatus(signal),
  staleTime: ONBOARDING_STALE_MS,
  gcTime: QUERY_GC_TIMES.DYNAMIC,
  retry: 1,
});

type OnboardingStatusOptions = { enabled?: boolean; refetchIntervalMs?: number };

export function useOnboardingStatus(options: OnboardingStatusOptions = {}) {
  const { data, isPending } = useSession();
  return useOnboardingStatusFor({ ...options, sessionPending: isPending, sessionUserId: data?.user?.id });
}

/** The same for a caller that already knows the session. */
export function useOnboardingStatusFor({
  enabled = true,
  refetchIntervalMs,
  sessionPending,
  sessionUserId,
}: OnboardingStatusOptions & { sessionPending: boolean; sessionUserId: string | null | undefined }) {
  return useQuery({
    ...onboardingStatusQueryOptions,
    enabled: enabled && !sessionPending && Boolean(sessionUserId),
    refetchInterval: refetchIntervalMs ?? false,
  });
}

/** Reads the status at once, for whoever has just changed it. It never fails; without an answer it gives nothing. */
export function useRefreshOnboardingStatus(): () => Promise<OnboardingStatus | undefined> {
  const queryClient = useQueryClient();
  return useCallback(async () => {
    try {
      const status = await fetchOnboardingStatus();
      queryClient.setQueryData(onboardingStatusQueryOptions.queryKey, status);
      return status;
    } catch {
      await queryClient.invalidateQueries({ queryKey: ONBOARDING_STATUS_QUERY_KEY });
      return undefined;
    }
  }, [queryClient]);
}

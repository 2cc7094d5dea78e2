import { queryOptions, useQuery, useQueryClient } from "@tanstack/react-query";
import { useCallback } from "react";
import { useSession } from "../auth/auth-state";
import { requestDashboardJson } from "../network/dashboard-json";
import { isRecord } from "../transports/common-values";
import { QUERY_GC_TIMES } from "./query-defaults";

const ONBOARDING_STALE_MS = 30_000;

type Text = string | null | undefined;

/** Where a user stands: the workspaces, the roles in them, what is missing, and what opens first. */
export type OnboardingStatus = {
  organizations: {
    id: string;
    /** Some records have it as `accountType` in their metadata. */
    type?: Text;
    name?: Text;
    slug?: Text;
    /** One or more roles, separated by commas. */
    role?: Text;
    logo?: Text;
    metadata?: unknown;
  }[];
  activeOrganizationId?: Text;
  missingOrgTypes: string[];
  startupIntent?: { type: string; organizationId?: Text; workspaceType?: Text; onboardingType?: Text } | null;
  driverOperationalState?: { organizationId?: Text; level?: Text } | null;
  organizationEntitlements?: { module: string; enabled?: boolean | null }[] | null;
};

const isText = (value: unknown) => typeof value === "string";
const holds = (value: unknown, needed: string[], optional: string[]) =>
  isRecord(value) &&
  needed.every((name) => isText(value[name])) &&
  optional.every((name) => value[name] == null || isText(value[name]));
const isListOf = (value: unknown, isEntry: (entry: unknown) => boolean) => Array.isArray(value) && value.every(isEntry);
const isModule = (value: unknown) => {
  const { enabled = null } = (value ?? {}) as { enabled?: unknown };
  return holds(value, ["module"], []) && (enabled === null || typeof enabled === "boolean");
};

/** Every start waits for this answer, so it is read without the schema library, which would have to load first. */
function readOnboardingStatus(answer: unknown): OnboardingStatus {
  const status = { organizations: [], missingOrgTypes: [], ...(answer as Partial<OnboardingStatus>) };
  const { startupIntent: intent, driverOperationalState: driver, organizationEntitlements: modules } = status;
  const isValid =
    holds(answer, [], ["activeOrganizationId"]) &&
    isListOf(status.organizations, (entry) => holds(entry, ["id"], ["type", "name", "slug", "role"])) &&
    isListOf(status.missingOrgTypes, isText) &&
    (intent == null || holds(intent, ["type"], ["organizationId", "workspaceType", "onboardingType"])) &&
    (driver == null || holds(driver, [], ["organizationId", "level"])) &&
    (modules == null || isListOf(modules, isModule));
  if (!isValid) throw new Error("The onboarding status is invalid");
  return status;
}

export const ONBOARDING_STATUS_QUERY_KEY = ["dashboard", "onboarding-status"] as const;

/** What the route guards look up before a page opens. */
export const routeBootstrapKeys = {
  all: ["route-bootstrap"] as const,
  session: ["route-bootstrap", "session"] as const,
  activeOrganization: ["route-bootstrap", "active-organization"] as const,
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
    responseSchema: { parse: readOnboardingStatus },
    signal,
  });
}

export const onboardingStatusQueryOptions = queryOptions({
  queryKey: ONBOARDING_STATUS_QUERY_KEY,
  queryFn: ({ signal }) => fetchOnboardingStatus(signal),
  staleTime: ONBOARDING_STALE_MS,
  gcTime: QUERY_GC_TIMES.DYNAMIC,
  retry: 1,
  // Who waits for it says so himself.
  meta: { silent: true },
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

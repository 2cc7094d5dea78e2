/*
 * Fetches how far a fleet has come, checks the answer by hand and offers it as query options,
 * along with the request that dismisses the guide. Both requests pass their reader as the parse
 * function, so an answer of the wrong shape throws instead of reaching the rules. isGuideActive
 * then reads the checked status: it is false while there is no status, after a dismissal, and from
 * the first order or claim on.
 */
import { queryOptions } from "@tanstack/react-query";
import { isPlainObject, QUERY_GC_TIMES, QUERY_STALE_TIMES, requestDashboardJson } from "#app/runtime";
import { fleetGettingStartedQueryKey } from "#app/runtime/queries";

/**
 * The type and the check at run time both come from this list, so a name added here becomes
 * required in each answer.
 */
const SIGNALS = [
  "driverMemberCount",
  "dispatcherMemberCount",
  "marketplaceClaimCount",
  "orderCount",
  "pendingInvitationCount",
  "podDestinationCount",
] as const;

/**
 * An action has to be listed here to get through readGettingStarted; others turn into null.
 */
const NEXT_ACTIONS = [
  "invite_driver",
  "review_invitation",
  "setup_billing",
  "setup_payouts",
  "create_order",
  "use_platform",
  "review_verification",
] as const;

export type GettingStartedSignals = Record<(typeof SIGNALS)[number], number>;
export type FleetNextAction = (typeof NEXT_ACTIONS)[number];

/** How far a new fleet has come, as the platform sees it. */
export type FleetGettingStarted = {
  dismissedAt: string | null;
  signals: GettingStartedSignals;
  /** What the platform would do next. */
  nextAction: FleetNextAction | null;
  canCreateOrder?: boolean | undefined;
  canUseMarketplace?: boolean | undefined;
  activeVehicleCount?: number | null | undefined;
  missingVehicleTypeIds?: string[] | undefined;
};

/**
 * Lets null through as well as undefined.
 */
const isMissingOr = (type: "boolean" | "number", value: unknown) => value == null || typeof value === type;

/** The first page of a fleet reads this, so it does without the schema library. */
export function readGettingStarted(answer: unknown): FleetGettingStarted {
  // Anything but a plain object is read as an empty one, so it fails the success check and ends in
  // the same error as other bad answers.
  const { success, dismissedAt, signals, nextAction, ...rest } = isPlainObject(answer) ? answer : {};
  const { canCreateOrder, canUseMarketplace, activeVehicleCount, missingVehicleTypeIds } = rest;
  const isValid =
    success === true &&
    (dismissedAt === null || typeof dismissedAt === "string") &&
    isPlainObject(signals) &&
    SIGNALS.every((name) => typeof signals[name] === "number") &&
    isMissingOr("boolean", canCreateOrder) &&
    isMissingOr("boolean", canUseMarketplace) &&
    isMissingOr("number", activeVehicleCount) &&
    (missingVehicleTypeIds === undefined || Array.isArray(missingVehicleTypeIds));
  if (!isValid) throw new Error("The getting-started status is invalid");
  // Built field by field, so further fields of the answer are not passed on. An unknown nextAction
  // becomes null and does not throw: the guide can then choose a step itself, even if the platform
  // names an action this list lacks.
  return {
    dismissedAt,
    signals: signals as GettingStartedSignals,
    nextAction: NEXT_ACTIONS.find((known) => known === nextAction) ?? null,
    canCreateOrder: canCreateOrder as boolean | undefined,
    canUseMarketplace: canUseMarketplace as boolean | undefined,
    activeVehicleCount: activeVehicleCount as number | null | undefined,
    missingVehicleTypeIds: missingVehicleTypeIds as string[] | undefined,
  };
}

export const fetchFleetGettingStarted = (signal?: AbortSignal): Promise<FleetGettingStarted> =>
  requestDashboardJson({
    method: "GET",
    path: "/api/fleet/getting-started",
    responseSchema: { parse: readGettingStarted },
    signal,
  });

/**
 * Stricter than the status reader, which accepts null: a dismissal counts as confirmed only if a
 * time comes back as a string.
 */
function readDismissal(answer: unknown): { dismissedAt: string } {
  const { success, dismissedAt } = isPlainObject(answer) ? answer : {};
  if (success !== true || typeof dismissedAt !== "string") throw new Error("The dismissal was not confirmed");
  return { dismissedAt };
}

/** Puts the guide away for everybody in the fleet. */
export const dismissFleetGettingStarted = () =>
  requestDashboardJson({
    method: "POST",
    path: "/api/fleet/getting-started/dismiss",
    responseSchema: { parse: readDismissal },
  });

/**
 * The organization id goes into the key but not into the request, so the cache keeps fleets apart
 * while the path stays the same. Nothing is fetched without an id or when isAllowed is false, and
 * a failed request is tried once more.
 */
export const fleetGettingStartedQueryOptions = (organizationId: string | null, isAllowed: boolean) =>
  queryOptions({
    queryKey: fleetGettingStartedQueryKey(organizationId),
    // Passing the signal on lets the query library cancel a request that is no longer needed.
    queryFn: ({ signal }) => fetchFleetGettingStarted(signal),
    enabled: organizationId !== null && isAllowed,
    staleTime: QUERY_STALE_TIMES.DYNAMIC,
    gcTime: QUERY_GC_TIMES.DYNAMIC,
    retry: 1,
    meta: { silent: true },
  });

/** It leads until there is a first order or a first claim on the marketplace. */
export const isGuideActive = (status: FleetGettingStarted | undefined): boolean =>
  status !== undefined &&
  status.dismissedAt === null &&
  status.signals.orderCount === 0 &&
  status.signals.marketplaceClaimCount === 0;

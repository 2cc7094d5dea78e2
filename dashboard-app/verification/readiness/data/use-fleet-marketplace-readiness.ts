import { queryOptions, useQuery, useQueryClient } from "@tanstack/react-query";
import { useCallback } from "react";
import { QUERY_GC_TIMES, QUERY_STALE_TIMES } from "#app/runtime";
import { canManageFleetPlatformAccessFromRoles, useActiveMemberRoles } from "#app/session";
import { isDocumentReadingPending } from "#app/verification/identity";
import type { FleetMarketplaceReadiness, ReadinessItem } from "../rules/readiness-record";
import { type FleetVerificationCase, verificationDocumentStatus } from "../rules/verification-case";
import { fetchFleetMarketplaceReadiness, fetchFleetVerificationCase } from "./readiness-client";
import {
  FLEET_MARKETPLACE_READINESS_QUERY_KEY,
  fleetMarketplaceReadinessQueryKey,
  fleetVerificationCaseQueryKey,
} from "./readiness-queries";
import { useActiveFleetOrganizationId } from "./use-active-fleet";

const READING_INTERVAL_MS = 2_000;
const SCAN_INTERVAL_MS = 5_000;
const REVIEW_INTERVAL_MS = 15_000;

/** When to look again: soon, while a file is being scanned, and now and then while something is in review. */
export function readinessRefetchInterval(readiness: FleetMarketplaceReadiness | undefined): number | false {
  if (!readiness) return false;
  const { items, submission } = readiness;
  const has = (wanted: ReadinessItem["status"]) => items.some(({ status }) => status === wanted);
  if (has("scanning")) return SCAN_INTERVAL_MS;
  // What an approved fleet hands in needs no further submission.
  const isInReview = submission.state === "in_review" || (submission.state === "approved" && has("ready"));
  return isInReview && REVIEW_INTERVAL_MS;
}

/** When to look again: soon, while a paper is being read or scanned, and now and then while one is in review. */
export function caseRefetchInterval(verificationCase: FleetVerificationCase | undefined): number | false {
  if (!verificationCase) return false;
  const { status, documents } = verificationCase;
  if (documents.some(({ reading }) => reading && isDocumentReadingPending(reading))) return READING_INTERVAL_MS;
  const handedIn = documents.filter(({ completedAt }) => completedAt);
  if (handedIn.some(({ scanStatus }) => scanStatus === "pending")) return SCAN_INTERVAL_MS;
  const isInReview = status === "pending_review" || status === "approved";
  return isInReview && handedIn.some((paper) => verificationDocumentStatus(paper) === "uploaded") && REVIEW_INTERVAL_MS;
}

const readinessQueryOptions = (organizationId: string | null) =>
  queryOptions({
    queryKey: fleetMarketplaceReadinessQueryKey(organizationId),
    queryFn: ({ signal }) => fetchFleetMarketplaceReadiness(organizationId, signal),
    staleTime: QUERY_STALE_TIMES.DYNAMIC,
    gcTime: QUERY_GC_TIMES.DYNAMIC,
    retry: 1,
    refetchInterval: ({ state }) => readinessRefetchInterval(state.data),
    meta: { silent: true },
  });

const caseQueryOptions = (organizationId: string | null) =>
  queryOptions({
    queryKey: fleetVerificationCaseQueryKey(organizationId),
    queryFn: ({ signal }) => fetchFleetVerificationCase(signal),
    refetchInterval: ({ state }) => caseRefetchInterval(state.data),
    meta: { silent: true },
  });

/** Whether the open fleet may take orders of the marketplace, and whether the member may change what it lacks. */
export function useFleetMarketplaceReadiness({ enabled = true }: { enabled?: boolean } = {}) {
  const organizationId = useActiveFleetOrganizationId();
  const { roles } = useActiveMemberRoles(Boolean(organizationId));
  const query = useQuery({ ...readinessQueryOptions(organizationId), enabled: enabled && Boolean(organizationId) });
  return { ...query, canManage: canManageFleetPlatformAccessFromRoles(roles) };
}

/** The platform's review of the open fleet, with the papers for it. */
export function useFleetVerificationCase({ enabled }: { enabled: boolean }) {
  const organizationId = useActiveFleetOrganizationId();
  return useQuery({ ...caseQueryOptions(organizationId), enabled: enabled && Boolean(organizationId) });
}

/**
 * Reads readiness and review anew. To be called after whatever changes them. The company's details carry the version of the
 * review too, and could not be saved with the old one.
 */
export function useInvalidateFleetMarketplaceReadiness(): () => Promise<void> {
  const queryClient = useQueryClient();
  return useCallback(async () => {
    await Promise.all(
      [FLEET_MARKETPLACE_READINESS_QUERY_KEY, ["business-profile"]].map((queryKey) =>
        queryClient.invalidateQueries({ queryKey }),
      ),
    );
  }, [queryClient]);
}

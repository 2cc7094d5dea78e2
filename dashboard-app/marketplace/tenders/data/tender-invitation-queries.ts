import { createClient } from "@connectrpc/connect";
import { type QueryClient, queryOptions, useQuery } from "@tanstack/react-query";
import type { ReactNode } from "react";
import { createServiceTransport, organizationCallOptions, QUERY_STALE_TIMES, useNow } from "#app/runtime";
import { type TenderInvitation, TenderInvitationScope, TenderInvitationService } from "#sdk/gen/orders/v1/tender_pb";
import { isAwaitingAnswer } from "../rules/invitation-status";

export const tenderClient = createClient(TenderInvitationService, createServiceTransport("order", { withAuth: true }));

type OrganizationId = string | null | undefined;

export const tenderInvitationKeys = {
  all: (organizationId: OrganizationId) => ["tender-invitations", organizationId ?? null] as const,
  lists: (organizationId: OrganizationId) => [...tenderInvitationKeys.all(organizationId), "list"] as const,
  list: (organizationId: OrganizationId, scope: TenderInvitationScope) =>
    [...tenderInvitationKeys.lists(organizationId), scope] as const,
  detail: (organizationId: OrganizationId, tenderId: string) =>
    [...tenderInvitationKeys.all(organizationId), "detail", tenderId] as const,
};

const REFRESH_MS = 60_000;

/** The tenders to which a carrier is invited: those that run, or those that are over. */
export const tenderInvitationsQueryOptions = (
  organizationId: OrganizationId,
  scope: TenderInvitationScope,
  enabled = true,
) =>
  queryOptions({
    queryKey: tenderInvitationKeys.list(organizationId, scope),
    queryFn: async ({ signal }): Promise<TenderInvitation[]> => {
      const id = organizationId ?? "";
      const request = { organizationId: id, scope };
      return (await tenderClient.listTenderInvitations(request, { signal, ...organizationCallOptions(id) }))
        .invitations;
    },
    enabled: enabled && Boolean(organizationId),
    staleTime: QUERY_STALE_TIMES.REALTIME,
    refetchInterval: REFRESH_MS,
    meta: { silent: true },
  });

export const tenderInvitationDetailQueryOptions = (
  organizationId: OrganizationId,
  tenderId: string | null | undefined,
) =>
  queryOptions({
    queryKey: tenderInvitationKeys.detail(organizationId, tenderId ?? ""),
    queryFn: async ({ signal }): Promise<TenderInvitation | null> => {
      const id = organizationId ?? "";
      const request = { organizationId: id, tenderId: tenderId ?? "" };
      const answer = await tenderClient.getTenderInvitation(request, { signal, ...organizationCallOptions(id) });
      return answer.invitation ?? null;
    },
    enabled: Boolean(organizationId && tenderId),
    staleTime: QUERY_STALE_TIMES.REALTIME,
    meta: { silent: true },
  });

export const invalidateTenderInvitations = (queryClient: QueryClient, organizationId: OrganizationId): Promise<void> =>
  queryClient.invalidateQueries({ queryKey: tenderInvitationKeys.all(organizationId) });

/**
 * Reads the tenders anew when a notice speaks of one. Tells whether it did. For whoever hears notices while tenders are
 * open.
 * @public
 */
export function invalidateTenderInvitationsForNotification(
  queryClient: QueryClient,
  payload: unknown,
  organizationId: OrganizationId,
): boolean {
  const kind = typeof payload === "object" && payload !== null && "kind" in payload ? payload.kind : undefined;
  if (typeof kind !== "string" || !kind.startsWith("tender.")) return false;
  invalidateTenderInvitations(queryClient, organizationId);
  return true;
}

/** How many tenders wait for this carrier. */
export function useTenderInvitationsAwaitingCount(organizationId: OrganizationId): number {
  const nowMs = useNow();
  // biome-ignore lint/plugin: a menu shows the number once it is known
  const { data = [] } = useQuery(tenderInvitationsQueryOptions(organizationId, TenderInvitationScope.OPEN));
  return data.filter((invitation) => isAwaitingAnswer(invitation, nowMs)).length;
}

/** The same for places that show it only under conditions. For menus that show the number beside an entry. @public */
export function TenderInvitationsAwaitingCount({
  organizationId,
  children,
}: {
  organizationId: OrganizationId;
  children: (count: number) => ReactNode;
}) {
  return children(useTenderInvitationsAwaitingCount(organizationId));
}

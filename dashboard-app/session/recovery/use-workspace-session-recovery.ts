/*
 * Runs three independent watches for a signed-in page. Returning to the foreground or the network
 * refreshes the session, the organizations and the member roles through one refresh chain. A
 * switch between driver and fleet within the same organization leads to the other workspace's
 * entry. A session that vanishes unannounced makes the router refresh. Each watch keeps what it
 * last saw in a ref, so updating it causes no render.
 */
import { useQueryClient } from "@tanstack/react-query";
import { useEffect, useRef } from "react";
import {
  accountTypeAlias,
  classifyClientError,
  getDashboardAuthRecoveryError,
  useActiveOrganization,
  useDashboardLocation,
  useDashboardPlatform,
  useDashboardRouter,
  useListOrganizations,
  useSession,
} from "#app/runtime";
import { workspaceKeys } from "../access/workspace-keys";
import { switchActiveOrganization } from "../scope/switch-active-organization";
import { workspaceEntryPath } from "../scope/workspace-entry";
import { isSessionLoss } from "./session-loss";
import { createWorkspaceRefreshChain } from "./workspace-refresh-chain";

/** Keeps a signed-in page true to the session: after a pause, after a change of the organization's mode, after its end. */
export function useWorkspaceSessionRecovery(): void {
  useForegroundRecovery();
  useSupplyModeChange();
  useSessionLoss();
}

function useForegroundRecovery(): void {
  const { lifecycle, telemetry } = useDashboardPlatform();
  const queryClient = useQueryClient();
  const refetchers = {
    session: useSession().refetch,
    activeOrganization: useActiveOrganization().refetch,
    listOrganizations: useListOrganizations().refetch,
  };
  const latest = useRef(refetchers);
  // Runs after every render, so the long-lived chain below calls the newest refetch functions
  // without being rebuilt.
  useEffect(() => {
    latest.current = refetchers;
  });

  useEffect(() => {
    const refetch = (store: keyof typeof refetchers) => async () => {
      await latest.current[store]?.();
      // The chain takes a returned value as the failure, so the store's error is read once its
      // refetch has ended.
      return getDashboardAuthRecoveryError(store);
    };
    // Both signals share this chain, and with it the running refresh and the pause after a
    // success. Rebuilding it would forget both.
    const refresh = createWorkspaceRefreshChain({
      steps: {
        session: refetch("session"),
        "active-organization": refetch("activeOrganization"),
        "organization-list": refetch("listOrganizations"),
        "active-member-roles": () => queryClient.invalidateQueries({ queryKey: workspaceKeys.allActiveMemberRoles }),
      },
      reportError(error, step) {
        // Only defects go to telemetry; the chain still counts the other errors as failures and
        // tries again at the next signal.
        if (classifyClientError(error) !== "defect") return;
        telemetry.captureError(error, { operation: `auth-foreground-recovery:${step}` });
      },
    });
    const stops = [lifecycle.onForeground(refresh), lifecycle.onNetworkAvailable(refresh)];
    return () => {
      for (const stop of stops) stop();
    };
  }, [lifecycle, telemetry, queryClient]);
}

type SupplyWorkspace = { id: string; type: "driver" | "fleet" };

/** A driver who becomes a fleet, or the other way round, keeps the organization and gets its other workspace. */
function useSupplyModeChange(): void {
  const { telemetry } = useDashboardPlatform();
  const queryClient = useQueryClient();
  const router = useDashboardRouter();
  const { locale } = useDashboardLocation();
  const { data: organization } = useActiveOrganization();
  const last = useRef<SupplyWorkspace | null>(null);
  const id = organization?.id;
  const type = accountTypeAlias(organization?.type);

  // biome-ignore lint/correctness/useExhaustiveDependencies: only the organization's change counts.
  useEffect(() => {
    const previous = last.current;
    last.current = id && (type === "driver" || type === "fleet") ? { id, type } : null;
    // Goes on only for the same id with another type: o1 as driver, then o1 as fleet. The first
    // sighting and a move to another organization are merely remembered.
    if (!last.current || previous?.id !== id || previous?.type === type) return;
    const { id: organizationId, type: expectedType } = last.current;
    (async () => {
      // The switch comes first, so that the new workspace loads under it. The cache is then only
      // marked stale, which keeps the old page from refetching just before it is left.
      await switchActiveOrganization({ organizationId, expectedType });
      await queryClient.invalidateQueries({ refetchType: "none" });
      await router.replace(workspaceEntryPath(locale, expectedType));
    })().catch((error) => telemetry.captureError(error, { operation: "supply-workspace-mode-refresh" }));
  }, [id, type]);
}

function useSessionLoss(): void {
  const { surface } = useDashboardPlatform();
  const router = useDashboardRouter();
  const { data, isPending } = useSession();
  const sessionId = data?.session.id ?? null;
  const last = useRef({ sessionId: null as string | null, isAnnounced: false });

  useEffect(() => {
    // Leaves the ref untouched while loading, so a pending read is not taken for a lost session.
    if (isPending) return;
    const { sessionId: previousSessionId, isAnnounced } = last.current;
    const isLost = isSessionLoss({ isAnnounced, sessionId, previousSessionId, surface });
    // From "s1" to null on the web is a loss and sets isAnnounced; further nulls keep it, and a
    // new session "s2" clears it.
    last.current = { sessionId, isAnnounced: sessionId === null && (isAnnounced || isLost) };
    // The guards find no session and lead to the sign-in page.
    if (isLost) router.refresh();
  }, [isPending, sessionId, surface, router]);
}

/*
 * Joins the agent workspace to the dashboard around it: session, order board, map centre and
 * router. What the user last focused goes into the context for the agent, while the order whose
 * details are open is held apart from it. So closing the overlay leaves the focus as it was.
 * Nothing is drawn until both an organization and a user are known.
 */
import { useMemo, useState } from "react";
import { useBoardOrders } from "#app/dispatch/board/live";
import {
  useDashboardLocation,
  useDashboardRouter,
  useNow,
  useOnboardingStatus,
  useOrganizationMapCenter,
  useSession,
} from "#app/runtime";
import { canCreateOrderForPath } from "#app/session";
import type { AgentSurfaceContext } from "#sdk/agent";
import { AgentOrderOverlays } from "../surfaces/agent-order-overlays";
import { fleetAiPath } from "../surfaces/agent-page-path";
import type { FocusedEntity } from "../surfaces/surface-context";
import { useAgentWorkCounts } from "../surfaces/use-agent-work-counts";
import { AgentWorkspacePage } from "./agent-workspace-page";

/** The agent's own page in a fleet. */
export function FleetAiPage({ threadId }: { threadId: string | undefined }) {
  const { localizedPathname: path } = useDashboardLocation();
  const router = useDashboardRouter();
  const status = useOnboardingStatus().data;
  const organizationId = status?.activeOrganizationId ?? "";
  const user = useSession().data?.user;
  const board = useBoardOrders(organizationId);
  const mapCenter = useOrganizationMapCenter(organizationId).data ?? null;
  // Holds one entity at a time: focusing a driver takes the focus off an order.
  const [focused, setFocused] = useState<FocusedEntity>(null);
  const [openOrderId, setOpenOrderId] = useState<string | null>(null);
  const nowMs = useNow();
  const work = useAgentWorkCounts({ organizationId, board, nowMs, enabled: true });
  const canCreateOrder = canCreateOrderForPath(path, status?.organizationEntitlements);
  // The same object is handed down until one of the three inputs changes, so a tick of the clock
  // alone gives no new context. With order "o1" focused, selectedOrderId is "o1" and
  // selectedDriverId is null.
  const uiContext = useMemo(
    (): AgentSurfaceContext => ({
      canCreateOrder,
      selectedOrderId: focused?.kind === "order" ? focused.id : null,
      selectedDriverId: focused?.kind === "driver" ? focused.id : null,
      mapCenter,
      visibleOrderIds: [],
      visibleDriverIds: [],
    }),
    [canCreateOrder, focused, mapCenter],
  );
  // React needs the same hooks on each render, so this return has to stay below them.
  if (!organizationId || !user) return null;
  return (
    <>
      <AgentWorkspacePage
        organizationId={organizationId}
        userId={user.id}
        uiContext={uiContext}
        routeThreadId={threadId}
        onLeave={(href) => void router.push(href)}
        onShowThread={(shown) => void router.replace(fleetAiPath(shown), { scroll: false })}
        onFocusOrder={(id) => setFocused({ kind: "order", id })}
        onFocusDriver={(id) => setFocused({ kind: "driver", id })}
        onOpenOrderDetail={(id) => {
          // The focus moves too, so the context names the order whose details are shown.
          setFocused({ kind: "order", id });
          setOpenOrderId(id);
        }}
        viewerFirstName={user.name?.trim().split(/\s+/)[0]}
        counts={work.counts}
        countsLoading={work.isLoading}
      />
      <AgentOrderOverlays organizationId={organizationId} orderId={openOrderId} onClose={() => setOpenOrderId(null)} />
    </>
  );
}

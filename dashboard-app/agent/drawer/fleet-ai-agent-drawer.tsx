/*
 * Shows the agent in a drawer on the right and gathers what the chat is told about the page around
 * it. Whether the drawer is open lives in the dispatch panel store; the inner panel is mounted
 * only while it is open, so its hooks and local state start afresh at each opening. Live orders,
 * drivers, the map centre and the entity last focused flow down as one context object. Callbacks
 * from the chat flow back up and change the focus, open an order's overlay, refetch the board or
 * leave for the agent's own page.
 */
import { type ComponentProps, useMemo, useState } from "react";
import { useBoardOrders, useLiveFleetDrivers } from "#app/dispatch/board/live";
import {
  useDashboardLocation,
  useDashboardRouter,
  useIsDesktopBreakpoint,
  useNow,
  useOnboardingStatus,
  useOrganizationMapCenter,
  useSession,
} from "#app/runtime";
import { canCreateOrderForPath, useDispatchPanelStore } from "#app/session";
import { useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";
import { Drawer, DrawerTitle, SideDrawerContent } from "#ui/overlays";
import { DEFAULT_MAP_CENTER } from "#web-maps";
import { AgentOrderOverlays } from "../surfaces/agent-order-overlays";
import { fleetAiPath, isTrovelaAiPageEnabled } from "../surfaces/agent-page-path";
import { type FocusedEntity, sidePanelContext } from "../surfaces/surface-context";
import { useAgentWorkCounts } from "../surfaces/use-agent-work-counts";
import { AgentPanelResizeHandle } from "./agent-panel-resize-handle";
import { AIAgentDrawerContent } from "./ai-agent-drawer-content";

/** The agent beside the fleet's pages. It knows what the dispatcher has before him. */
export function FleetAIAgentDrawer() {
  const t = useTranslations("fleetDispatch");
  const isOpen = useDispatchPanelStore((state) => state.agentDrawerOpen);
  const close = useDispatchPanelStore((state) => state.closeAgentDrawer);
  const isDesktop = useIsDesktopBreakpoint();

  // Handles closing only; opening goes through the store. The drawer is controlled, so it stays
  // open until close() changes the store. Escape pressed on the page beside the panel is
  // cancelled, while Escape inside the message field closes the panel.
  const change: ComponentProps<typeof Drawer>["onOpenChange"] = (isWanted, details) => {
    if (isWanted) return;
    const { target } = details.event;
    // An event target need not be an element; the document, for one, has no closest(), so the type
    // is tested first.
    const isInside = target instanceof Element && target.closest("[data-agent-panel]") !== null;
    // Escape belongs to whatever the user works in.
    if (details.reason === "escape-key" && !isInside) return details.cancel();
    close();
  };
  // The page beside the drawer stays in use: the drawer is not modal, a click outside does not
  // dismiss it, and on large screens its viewport lets the pointer through.
  return (
    <Drawer open={isOpen} onOpenChange={change} modal={false} disablePointerDismissal swipeDirection="right">
      <SideDrawerContent
        side="right"
        viewportClassName="lg:pointer-events-none"
        className={cn(
          "w-full max-w-none border-0 shadow-none lg:top-(--dashboard-header-height,64px)",
          "lg:h-[calc(100dvh-var(--dashboard-header-height,64px))] lg:w-(--ai-panel-width)",
        )}
      >
        <DrawerTitle className="sr-only">{t("toolbar.aiAgent")}</DrawerTitle>
        {isDesktop && <AgentPanelResizeHandle label={t("aiAgent.resizeHandle")} />}
        {isOpen && <AgentPanel onClose={close} />}
      </SideDrawerContent>
    </Drawer>
  );
}

function AgentPanel({ onClose }: { onClose: () => void }) {
  const { localizedPathname: path } = useDashboardLocation();
  const router = useDashboardRouter();
  const status = useOnboardingStatus().data;
  // Gives the hooks below a string while the status is still loading. The early return further
  // down then keeps the chat from being drawn without an organization.
  const organizationId = status?.activeOrganizationId ?? "";
  const user = useSession().data?.user;
  const nowMs = useNow();
  const { data: drivers } = useLiveFleetDrivers(organizationId);
  const board = useBoardOrders(organizationId);
  const home = useOrganizationMapCenter(organizationId).data ?? DEFAULT_MAP_CENTER;
  // Set by the chat's callbacks and read back by uiContext, so what the user picks in one answer
  // is known to the next question.
  const [focused, setFocused] = useState<FocusedEntity>(null);
  // Kept apart from focused: closing the overlay clears this id, but the order stays in focus.
  const [openOrderId, setOpenOrderId] = useState<string | null>(null);
  // Starts as true and is then corrected by the chat through onHomeChange. The work counts are
  // enabled only while it is true.
  const [isHome, setHome] = useState(true);
  const work = useAgentWorkCounts({
    organizationId,
    board,
    nowMs,
    enabled: isHome,
  });

  // One answer serves both the context and the onOpenCreateOrder callback, so the agent is not
  // told of an ability that the panel does not offer.
  const canCreateOrder = canCreateOrderForPath(path, status?.organizationEntitlements);
  // Besides a change of data or focus, each new value of nowMs builds the context again.
  const uiContext = useMemo(
    () => sidePanelContext({ canCreateOrder, focused, orders: board.orders, drivers, home, nowMs }),
    [canCreateOrder, focused, board.orders, drivers, home, nowMs],
  );
  // Stands below all the hooks because React needs them called in the same order on every render.
  if (!organizationId || !user) return null;

  return (
    <>
      <AIAgentDrawerContent
        organizationId={organizationId}
        userId={user.id}
        uiContext={uiContext}
        onFocusOrder={(id) => setFocused({ kind: "order", id })}
        onFocusDriver={(id) => setFocused({ kind: "driver", id })}
        onOpenOrderDetail={(id) => {
          setFocused({ kind: "order", id });
          setOpenOrderId(id);
        }}
        onOpenCreateOrder={
          canCreateOrder ? () => useDispatchPanelStore.getState().openLeftPanel("create-order") : undefined
        }
        onMutationSuccess={() => void board.refetch()}
        onClose={onClose}
        onExpand={
          isTrovelaAiPageEnabled()
            ? (threadId) => {
                // The panel closes before the route changes, so the chat does not stay open beside
                // its own full page.
                onClose();
                router.push(fleetAiPath(threadId));
              }
            : undefined
        }
        viewerFirstName={user.name?.trim().split(/\s+/)[0]}
        counts={work.counts}
        countsLoading={work.isLoading}
        onHomeChange={setHome}
      />
      <AgentOrderOverlays organizationId={organizationId} orderId={openOrderId} onClose={() => setOpenOrderId(null)} />
    </>
  );
}

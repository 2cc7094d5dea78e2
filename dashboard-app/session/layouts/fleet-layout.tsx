/*
 * Draws the frame around a fleet's pages: the header, the page, and side panels for which it frees
 * padding on the left and right. The address is first turned into a description of the page; this,
 * the organization's entitlements and the panel store then decide what appears. The order panel is
 * opened through the address, while the agent drawer's state and width come from the store. As
 * long as the order panel is about to open, the page itself is held back, so that it does not jump
 * aside.
 */
import { type ComponentType, type ReactNode, useEffect } from "react";
import { useDashboardLocation, useIsDesktopBreakpoint, useOnboardingStatus } from "#app/runtime";
import { cn } from "#ui/foundation";
import { fleetModuleEnabled } from "../access/entitlements";
import { AgentDrawerHost } from "../fleet-panels/agent-drawer-host";
import { canCreateOrderForPath, isCreateOrderPanelOpen } from "../fleet-panels/create-order-address";
import { CreateOrderLeftPanel, type CreateOrderPiece } from "../fleet-panels/create-order-left-panel";
import { useDispatchPanelStore } from "../fleet-panels/dispatch-panel-store";
import { RoleDashboardHeader } from "../header/role-dashboard-header";
import { WorkspacePage } from "../scope/workspace-page";
import { describeFleetPage, type FleetDriverShellMarker } from "./fleet-page";
import { useDispatchAutoOpen } from "./use-dispatch-auto-open";
import { frameLook } from "./workspace-frame";

/** What other areas put beside the fleet's pages, loaded on demand. What is missing leaves no gap and no button. */
export type FleetLayoutPieces = {
  AgentDrawer?: ComponentType;
  createOrder?: CreateOrderPiece;
  GettingStarted?: ComponentType;
};

/** How far the owner has come in setting up the fleet. While it is active, it leads; nothing else opens by itself. */
export type FleetSetupGuide = { pending: boolean; active: boolean };

type FleetLayoutProps = {
  children: ReactNode;
  fleetDriverShell?: FleetDriverShellMarker | undefined;
  pieces?: FleetLayoutPieces;
  setupGuide?: FleetSetupGuide;
};

/**
 * In pixels, as it is added to the agent panel's width in a media query below.
 */
const ORDER_PANEL_WIDTH = 768;
/** Less than this shows nothing of a page. */
const MIN_PAGE_WIDTH = 200;

/**
 * Without a guide the order panel waits for nothing and is not held back.
 */
const NO_GUIDE: FleetSetupGuide = { pending: false, active: false };

/** Around all pages of a fleet: its header, and room for the panels beside the page. */
export function FleetLayout({ children, fleetDriverShell, pieces = {}, setupGuide = NO_GUIDE }: FleetLayoutProps) {
  const { AgentDrawer, createOrder, GettingStarted } = pieces;
  const { pathname, searchParams } = useDashboardLocation();
  const isDesktop = useIsDesktopBreakpoint();
  const { data: status, isPending: isStatusPending } = useOnboardingStatus();
  const entitlements = status?.organizationEntitlements;
  const page = describeFleetPage(pathname, fleetDriverShell);

  const isAgentEnabled = AgentDrawer !== undefined && fleetModuleEnabled(entitlements, "ai_agent");
  const { agentDrawerOpen: isAgentOpen, agentPanelWidth } = useDispatchPanelStore();
  // With an agent panel of 400 pixels the window needs 768 + 200 + 400 = 1368 for both panels and
  // a usable strip of page.
  const hasRoomBetween = useIsDesktopBreakpoint(
    `(min-width: ${ORDER_PANEL_WIDTH + MIN_PAGE_WIDTH + agentPanelWidth}px)`,
  );
  // Stands, like the other hooks, above the early return for bare pages: React needs the same
  // hooks in the same order at each render.
  useFleetPanels(pathname, isAgentEnabled);

  const mayCreate = createOrder !== undefined && canCreateOrderForPath(pathname, entitlements);
  // A pending guide counts as loading, so the decision waits for it. An active guide forbids
  // opening instead, which settles the matter for this path.
  const isAboutToOpen = useDispatchAutoOpen({
    isDispatch: page.section === "dispatch" && createOrder !== undefined,
    isDesktop,
    isLoading: isStatusPending || setupGuide.pending,
    isAllowed: mayCreate && !setupGuide.active,
  });

  if (page.isBare) return children;

  const fillsWindow = page.isSettings || page.isFullBleed;
  // Room is made already while the panel is about to open, before the address names it.
  const leavesRoomLeft =
    page.section === "dispatch" && (isAboutToOpen || (mayCreate && isCreateOrderPanelOpen(searchParams)));
  const leavesRoomRight = isAgentEnabled && isAgentOpen && !page.isDriverOnly && !page.isAgentPage;
  // While the setup guide is active, this shows only below the desktop width and outside the
  // platform section.
  const showsGettingStarted =
    page.isFullBleed &&
    !page.isSettings &&
    !page.isAgentPage &&
    (!setupGuide.active || (!isDesktop && page.section !== "platform"));
  const Main = page.isDriverOnly ? "div" : "main";

  // With both panels open and too little room between them, the left padding becomes the window's
  // width less the agent panel, and the right padding is the agent panel. Together they leave the
  // page no width at all, instead of a useless sliver.
  return (
    <AgentDrawerHost
      aiPage={page.isAgentPage}
      drawerEnabled={isAgentEnabled && !page.isDriverOnly}
      Drawer={AgentDrawer}
    >
      <div className={page.isDriverOnly ? "min-h-dvh bg-trovela-creme" : cn(frameLook)}>
        {!page.isDriverOnly && <RoleDashboardHeader activeRole="fleet" />}
        <Main
          className={cn(
            "thin-scrollbar min-w-0 transition-[padding] duration-(--motion-panel) ease-out lg:min-h-0",
            fillsWindow && !page.isDriverOnly ? "overflow-x-hidden lg:overflow-hidden" : "lg:overflow-y-auto",
            !fillsWindow && !page.isDriverOnly && "px-2 sm:px-4 lg:px-6",
            leavesRoomLeft &&
              (leavesRoomRight && !hasRoomBetween
                ? "lg:ps-[calc(100vw-var(--ai-panel-width))]"
                : "lg:ps-(--drawer-order)"),
            leavesRoomRight && "lg:pe-(--ai-panel-width)",
          )}
        >
          <WorkspacePage>{!isAboutToOpen && children}</WorkspacePage>
        </Main>
      </div>
      {!page.isDriverOnly && createOrder && (
        <CreateOrderLeftPanel
          isDesktop={isDesktop}
          isBesideAgent={leavesRoomRight}
          hasRoomBetween={hasRoomBetween}
          piece={createOrder}
        />
      )}
      {!page.isDriverOnly && showsGettingStarted && GettingStarted && <GettingStarted />}
    </AgentDrawerHost>
  );
}

/** Keeps the panels in step with the page and with what the organization has. */
function useFleetPanels(pathname: string, isAgentEnabled: boolean): void {
  const { agentDrawerOpen, agentPanelWidth } = useDispatchPanelStore();

  // The paddings above read this variable from the root, so they follow the panel's width.
  useEffect(() => {
    document.documentElement.style.setProperty("--ai-panel-width", `${agentPanelWidth}px`);
  }, [agentPanelWidth]);

  // The store may still say open when the module is gone; this closes it there too.
  useEffect(() => {
    if (!isAgentEnabled && agentDrawerOpen) useDispatchPanelStore.getState().closeAgentDrawer();
  }, [isAgentEnabled, agentDrawerOpen]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a wish for the panel does not outlast the page it was made on.
  useEffect(() => {
    // Reads the store at this moment without subscribing, so that opening the panel later on the
    // same page does not close it again. Another left panel stays open.
    const { leftPanel, closeLeftPanel } = useDispatchPanelStore.getState();
    if (leftPanel === "create-order") closeLeftPanel();
  }, [pathname]);
}

import { type ComponentType, useEffect } from "react";
import { useDashboardLocation, useDashboardRouter, useIdlePreload, useOnboardingStatus } from "#app/runtime";
import { cn, useLateCode } from "#ui/foundation";
import { loadSideDrawer, useOpenerFocus } from "#ui/overlays";
import {
  buildCreateOrderPanelHref,
  canCreateOrderForPath,
  isCreateOrderPanelOpen,
  isFullCreateOrderLayout,
  stripCreateOrderPanelParams,
  withCreateOrderLayout,
} from "./create-order-address";
import { useDispatchPanelStore } from "./dispatch-panel-store";

/** The form for a new order, with the function that loads its code ahead. */
export type CreateOrderPiece = {
  Content: ComponentType<{ onClose: () => void; full: boolean; onToggleFull?: () => void }>;
  load: () => Promise<unknown>;
};

type CreateOrderLeftPanelProps = {
  isDesktop: boolean;
  isBesideAgent: boolean;
  /** Something of the page is left between this panel and the agent's; else this one takes all the room. */
  hasRoomBetween: boolean;
  piece: CreateOrderPiece;
};

/** The panel for a new order beside any page of the fleet. The address says whether it is open. */
export function CreateOrderLeftPanel({ isDesktop, isBesideAgent, hasRoomBetween, piece }: CreateOrderLeftPanelProps) {
  const { Content, load } = piece;
  const { localizedPathname: path, searchParams } = useDashboardLocation();
  const router = useDashboardRouter();
  const { data: status, isPending } = useOnboardingStatus();
  const isRequested = useDispatchPanelStore(({ leftPanel }) => leftPanel === "create-order");
  const closeLeftPanel = useDispatchPanelStore((state) => state.closeLeftPanel);

  const isInAddress = isCreateOrderPanelOpen(searchParams);
  const isAllowed = canCreateOrderForPath(path, status?.organizationEntitlements);
  const isWanted = isRequested || isInAddress;
  const isFull = isFullCreateOrderLayout(searchParams);
  useIdlePreload(load, isAllowed);
  const late = useLateCode(loadSideDrawer, (isWanted && isAllowed) || undefined);
  const openerFocus = useOpenerFocus(isWanted && isAllowed ? "create-order" : null);

  useEffect(() => {
    if (isRequested && isInAddress) closeLeftPanel();
    else if (isRequested && isAllowed) {
      router.push(buildCreateOrderPanelHref(path, searchParams), { scroll: false });
    }
  }, [isRequested, isInAddress, isAllowed, closeLeftPanel, router, path, searchParams]);

  const close = () => {
    closeLeftPanel();
    router.replace(stripCreateOrderPanelParams(path, searchParams), { scroll: false });
  };
  const isRefused = isWanted && !isPending && !isAllowed;
  // biome-ignore lint/correctness/useExhaustiveDependencies: closes once for each refusal, with the address of that moment.
  useEffect(() => {
    if (!isRefused) return;
    // Whoever switches to a workspace without such orders is on his way there already.
    if (isCreateOrderPanelOpen(new URLSearchParams(window.location.search))) close();
    else closeLeftPanel();
  }, [isRefused]);

  if (!late) return null;
  const { Drawer, DrawerBackdrop, SideDrawerContent } = late;
  return (
    <Drawer
      open={isWanted && isAllowed}
      onOpenChange={(isOpen) => !isOpen && close()}
      swipeDirection="left"
      modal={!isDesktop}
      disablePointerDismissal={isDesktop}
    >
      {!isDesktop && <DrawerBackdrop className="bg-black/40" />}
      <SideDrawerContent
        side="left"
        // Over the map, the button makes room for the panel and comes back as another one.
        finalFocus={() => openerFocus() ?? document.querySelector<HTMLElement>("[data-create-order]")}
        id="dispatch-map-left-overlay"
        viewportClassName="lg:pointer-events-none"
        className={cn(
          "w-full border-0 bg-trovela-creme p-0 ring-0 duration-(--motion-panel)",
          "lg:top-(--dashboard-header-height,64px) lg:h-[calc(100dvh-var(--dashboard-header-height,64px))] lg:rounded-none",
          isFull ? "max-w-none" : "max-w-(--drawer-order)",
          isBesideAgent && (isFull || !hasRoomBetween) && "lg:max-w-[calc(100vw-var(--ai-panel-width))]",
        )}
      >
        {isAllowed && (
          <Content
            onClose={close}
            full={isFull}
            {...(isDesktop && {
              onToggleFull: () => router.replace(withCreateOrderLayout(path, searchParams, !isFull), { scroll: false }),
            })}
          />
        )}
      </SideDrawerContent>
    </Drawer>
  );
}

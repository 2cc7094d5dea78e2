import { type ReactNode, useDeferredValue, useState } from "react";
import { drawerModality, shouldIgnoreDrawerClose } from "#app/orders";
import { createLazyClientComponent, useIdlePreload } from "#app/runtime";
import { useSupportWidgetState } from "#app/runtime/support-widget";
import { cn, useLateCode } from "#ui/foundation";
import { DrawerComing, DrawerLoading, loadSideDrawer, useOpenerFocus } from "#ui/overlays";

const loadContent = () => import("./order-detail-sheet-content");

/** What an order's drawer shows. Its code comes when the browser has time for it. */
export const LazyOrderDetailContent = createLazyClientComponent(loadContent, { fallback: DrawerLoading });

type OrderDrawerProps = {
  open: boolean;
  /** The id of the order or tour in it. */
  shown: string | null | undefined;
  onOpenChange: (open: boolean) => void;
  children: ReactNode;
};

/** The drawer around an order. Beside an open chat it lets go of the page and stays. */
export function OrderDrawer({ open, shown, onOpenChange, children }: OrderDrawerProps) {
  const isBesideChat = useSupportWidgetState() !== "closed";
  useIdlePreload(loadContent);
  const late = useLateCode(loadSideDrawer, open || undefined);
  const finalFocus = useOpenerFocus(open ? shown : null);
  const [hasOpened, setHasOpened] = useState(open);
  if (open && !hasOpened) setHasOpened(true);
  // Drawn closed at first, it comes in the way it later goes.
  const wasOpen = useDeferredValue(open);
  if (!late && open) return <DrawerComing onClose={() => onOpenChange(false)} className="max-w-(--drawer-order)" />;
  if (!late || !hasOpened) return null;
  const { DRAWER_HEADER_OFFSET_CLASS, DRAWER_PANEL_CLASS, Drawer, SideDrawerContent } = late;
  return (
    <Drawer
      {...drawerModality(isBesideChat)}
      open={open && wasOpen}
      onOpenChange={(isOpen) => {
        if (!shouldIgnoreDrawerClose(isOpen, isBesideChat)) onOpenChange(isOpen);
      }}
    >
      <SideDrawerContent
        finalFocus={finalFocus}
        viewportClassName={DRAWER_HEADER_OFFSET_CLASS}
        className={cn("w-full max-w-(--drawer-order)", DRAWER_PANEL_CLASS)}
      >
        {open && children}
      </SideDrawerContent>
    </Drawer>
  );
}

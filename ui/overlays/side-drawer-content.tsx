import { useDirection } from "@base-ui/react/direction-provider";
import { Drawer as HeadlessDrawer } from "@base-ui/react/drawer";
import { createContext, type FocusEvent, useContext, useRef } from "react";
import { cn, type HeadlessProps } from "#ui/foundation";
import { FrameQuestion } from "./use-form-frame";
import { useReturnFocus } from "./use-return-focus";

/** Whether the surrounding drawer keeps the rest of the page from being used. */
export const DrawerModalContext = createContext(true);

/** Sides are named as on a page from left to right; on one from right to left they change places. */
export function usePageSide<Side extends string>(side: Side): Side | "left" | "right" {
  if (useDirection() !== "rtl") return side;
  return side === "left" ? "right" : side === "right" ? "left" : side;
}

const viewportSides = { right: "justify-end", left: "justify-start", bottom: "items-end justify-center" };

const popupSides = {
  right: [
    "top-0 right-0 h-dvh max-w-152 border-l [transform:translateX(var(--drawer-swipe-movement-x,0px))]",
    "data-ending-style:[transform:translateX(100%)] data-starting-style:[transform:translateX(100%)]",
  ],
  left: [
    "top-0 left-0 h-dvh max-w-152 border-r [transform:translateX(var(--drawer-swipe-movement-x,0px))]",
    "data-ending-style:[transform:translateX(-100%)] data-starting-style:[transform:translateX(-100%)]",
  ],
  bottom: [
    "inset-x-0 bottom-0 border-t [transform:translateY(var(--drawer-swipe-movement-y,0px))]",
    "data-ending-style:[transform:translateY(100%)] data-starting-style:[transform:translateY(100%)]",
  ],
};

export type SideDrawerContentProps = Omit<HeadlessProps<typeof HeadlessDrawer.Popup>, "finalFocus"> & {
  finalFocus?: () => HTMLElement | boolean | null;
  side?: "right" | "left" | "bottom";
  showBackdrop?: boolean;
  viewportClassName?: string | undefined;
};

/**
 * The controls of a drawer beside a free page are out of the keyboard's way once it leaves them. For the browser, each scrolling part
 * would then stand in for its controls, and lead the keyboard back in for ever.
 */
function letKeyboardLeave({ currentTarget: drawer, relatedTarget }: FocusEvent<HTMLElement>): void {
  if (!relatedTarget || drawer.contains(relatedTarget)) return;
  for (const part of drawer.querySelectorAll("div")) {
    if (part.hasAttribute("tabindex")) continue;
    const scrolls = part.scrollHeight > part.clientHeight || part.scrollWidth > part.clientWidth;
    if (scrolls && /auto|scroll/.test(getComputedStyle(part).overflow)) part.tabIndex = -1;
  }
}

/** The panel that slides in from an edge of the window. */
export function SideDrawerContent({
  side = "right",
  showBackdrop = false,
  viewportClassName,
  className,
  children,
  finalFocus,
  ...props
}: SideDrawerContentProps) {
  const modal = useContext(DrawerModalContext);
  const edge = usePageSide(side);
  const { ref, finalFocus: returnFocus } = useReturnFocus();
  const shownRow = useRef<HTMLElement>(null);
  const leave = (closedBy: string) => {
    const opener = (finalFocus ?? returnFocus)();
    const place = (opener === true || opener === null) && shownRow.current?.isConnected ? shownRow.current : opener;
    // Its row may have moved down the list with what was done here.
    if (closedBy === "keyboard" && place instanceof HTMLElement) place.scrollIntoView({ block: "nearest" });
    return place;
  };
  return (
    <HeadlessDrawer.Portal>
      {showBackdrop && (
        <HeadlessDrawer.Backdrop
          className={cn(
            "fixed inset-0 z-(--layer-backdrop) bg-trovela-navy/20 transition-opacity duration-(--motion-drawer)",
            "data-ending-style:opacity-0 data-starting-style:opacity-0",
          )}
        />
      )}
      <HeadlessDrawer.Viewport
        className={cn(
          "pointer-events-none fixed inset-0 z-(--layer-dialog) flex",
          viewportSides[side] ?? viewportSides.right,
          viewportClassName,
        )}
      >
        <HeadlessDrawer.Popup
          data-side-drawer=""
          aria-modal={modal || undefined}
          onBlur={modal ? undefined : letKeyboardLeave}
          // Whoever came by a link has no button to go back to, but the record's row in the list. It is marked until the drawer closes.
          onKeyDownCapture={() => {
            shownRow.current = document.querySelector<HTMLElement>("tr[aria-current]");
          }}
          ref={ref}
          {...props}
          finalFocus={leave}
          className={cn(
            "pointer-events-auto fixed z-(--layer-dialog) flex w-full flex-col border-trovela-creme bg-white",
            "text-trovela-navy shadow-panel outline-none transition-transform duration-(--motion-drawer) ease-out",
            "data-swiping:select-none data-swiping:duration-0",
            popupSides[edge] ?? popupSides.right,
            className,
          )}
        >
          <HeadlessDrawer.Content className="flex h-full min-h-0 flex-col">{children}</HeadlessDrawer.Content>
          <FrameQuestion />
        </HeadlessDrawer.Popup>
      </HeadlessDrawer.Viewport>
    </HeadlessDrawer.Portal>
  );
}

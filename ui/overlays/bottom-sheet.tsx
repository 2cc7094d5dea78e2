/*
 * Puts a titled, scrolling sheet at the lower edge by configuring the shared drawer. The caller
 * owns `open`, and requests to close come back through `onOpenChange`.
 */
import type { ReactNode } from "react";
import { cn } from "#ui/foundation";
import { Drawer, DrawerTitle } from "./drawer";
import { SideDrawerContent } from "./side-drawer-content";

export type BottomSheetProps = {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  title: ReactNode;
  children: ReactNode;
  className?: string;
};

/** What a popover or a row of filters shows in a wide window, for narrow ones. Swiping down closes it. */
export function BottomSheet({ open, onOpenChange, title, children, className }: BottomSheetProps) {
  // The bottom padding is the larger of 1rem and the screen's safe-area inset: an inset of 34px
  // gives 34px, no inset gives 1rem.
  return (
    <Drawer open={open} onOpenChange={onOpenChange} swipeDirection="down">
      <SideDrawerContent side="bottom" showBackdrop className={cn("max-h-[85dvh] rounded-t-2xl", className)}>
        <div aria-hidden="true" className="mx-auto mt-2 h-1 w-10 shrink-0 rounded-full bg-trovela-creme-dark" />
        <DrawerTitle className="px-4 pt-3 pb-4">{title}</DrawerTitle>
        <div className="thin-scrollbar min-h-0 flex-1 overflow-y-auto px-4 pb-[max(1rem,env(safe-area-inset-bottom))]">
          {children}
        </div>
      </SideDrawerContent>
    </Drawer>
  );
}

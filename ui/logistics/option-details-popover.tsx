/*
 * An info button that opens a small popover with whatever children it is given. The caller owns
 * the open state: the library asks for a change through `onOpenChange`, and nothing moves until
 * `open` comes back changed. The popover is placed against the `anchor` element, not against the
 * button, and is rendered through a portal.
 */
import { Popover } from "@base-ui/react/popover";
import { Info } from "lucide-react";
import type { ReactNode, RefObject } from "react";
import { cn } from "#ui/foundation";
import { PopoverArrowGlyph, popoverArrowPlacement, usePopupLayer } from "#ui/overlays";

type OptionDetailsPopoverProps = {
  /**
   * Names both the button and the popup for screen readers, as neither shows a title of its own.
   */
  label: string;
  anchor: RefObject<HTMLElement | null>;
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /**
   * When true, the popup's elements stay in the document while it is closed.
   */
  keepMounted: boolean;
  testId?: string | undefined;
  /**
   * Goes to the button, which is positioned absolutely and needs its corner from here; the popup
   * does not get it.
   */
  className: string;
  children: ReactNode;
};

/** The round button in a card's corner and what it tells, above the card and out of the pointer's way. */
export function OptionDetailsPopover({
  label,
  anchor,
  open,
  onOpenChange,
  keepMounted,
  testId,
  className,
  children,
}: OptionDetailsPopoverProps) {
  // Neither positioner nor popup takes pointer events, so what lies below can still be hovered and
  // pressed; a link among the children would not react to the mouse. Both focus settings are off,
  // so that opening and closing leave the keyboard's focus where it is.
  const layer = usePopupLayer("z-(--layer-popup)");
  return (
    <Popover.Root open={open} onOpenChange={onOpenChange}>
      <Popover.Trigger
        aria-label={label}
        data-testid={testId}
        className={cn(
          "absolute z-1 flex size-7 items-center justify-center rounded-full text-trovela-navy/45 outline-none transition-colors",
          "hover:bg-trovela-creme hover:text-trovela-navy focus-visible:ring-2 focus-visible:ring-trovela-navy",
          "data-popup-open:bg-trovela-creme data-popup-open:text-trovela-navy",
          className,
        )}
      >
        <Info aria-hidden="true" className="size-4" />
      </Popover.Trigger>
      <Popover.Portal keepMounted={keepMounted}>
        <Popover.Positioner
          anchor={anchor}
          side="top"
          align="center"
          sideOffset={8}
          className={cn("pointer-events-none", layer)}
        >
          <Popover.Popup
            initialFocus={false}
            finalFocus={false}
            aria-label={label}
            className={cn(
              "pointer-events-none w-60 origin-(--transform-origin) rounded-xl bg-white p-3.5 shadow-float outline-none",
              "transition-[scale,opacity] duration-(--motion-popup)",
              "data-ending-style:scale-95 data-ending-style:opacity-0 data-starting-style:scale-95 data-starting-style:opacity-0",
            )}
          >
            <Popover.Arrow className={popoverArrowPlacement}>
              <PopoverArrowGlyph />
            </Popover.Arrow>
            {children}
          </Popover.Popup>
        </Popover.Positioner>
      </Popover.Portal>
    </Popover.Root>
  );
}

/*
 * Dresses the tooltip of Base UI in the shared popup look. Root, trigger and provider pass through
 * unchanged, while `TooltipContent` nests portal, positioner, popup and arrow.
 */
import { Tooltip as HeadlessTooltip } from "@base-ui/react/tooltip";
import type { ComponentPropsWithRef } from "react";
import { cn, type HeadlessProps } from "#ui/foundation";
import { PopoverArrowGlyph, popoverArrowPlacement } from "./popover-arrow";
import { tooltipSurface } from "./surfaces";

export const Tooltip = HeadlessTooltip.Root;
export const TooltipTrigger = HeadlessTooltip.Trigger;
export const TooltipProvider = HeadlessTooltip.Provider;

/**
 * These go to the positioner, which places the popup; the remaining props go to the popup itself.
 */
type PositionProps = Pick<ComponentPropsWithRef<typeof HeadlessTooltip.Positioner>, "sideOffset" | "align" | "side">;

/** Names an icon button. It is not read out, so the button carries the name as well. */
export function TooltipContent({
  sideOffset = 8,
  align,
  side,
  className,
  children,
  ...props
}: HeadlessProps<typeof HeadlessTooltip.Popup> & PositionProps) {
  // `className` comes after the spread props and is merged, so a caller adds to the surface's
  // classes instead of replacing them all.
  return (
    <HeadlessTooltip.Portal>
      <HeadlessTooltip.Positioner sideOffset={sideOffset} align={align} side={side} className="z-(--layer-popup)">
        <HeadlessTooltip.Popup data-slot="tooltip-content" {...props} className={cn(tooltipSurface, className)}>
          <HeadlessTooltip.Arrow className={popoverArrowPlacement}>
            <PopoverArrowGlyph />
          </HeadlessTooltip.Arrow>
          {children}
        </HeadlessTooltip.Popup>
      </HeadlessTooltip.Positioner>
    </HeadlessTooltip.Portal>
  );
}

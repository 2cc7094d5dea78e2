/*
 * Wraps the Base UI popover in the look and layers of these overlays. A root, `Popover` or
 * `FormPopover`, holds the trigger and the content; the content is drawn in a portal, with an
 * optional backdrop, an arrow and a scrolling inner part. `FormPopover` also passes the state of
 * its form to `useOverlayFrame`.
 */
import { Popover as HeadlessPopover } from "@base-ui/react/popover";
import type { ComponentProps, ComponentPropsWithRef, ReactNode } from "react";
import { useTranslations } from "#ui/environment";
import { cn, type HeadlessProps } from "#ui/foundation";
import { PopoverArrowGlyph, popoverArrowPlacement } from "./popover-arrow";
import { popoverSurface } from "./surfaces";
import { type FramedForm, FrameQuestion, useOverlayFrame } from "./use-form-frame";

export const Popover = HeadlessPopover.Root;

type FormPopoverProps = ComponentProps<typeof HeadlessPopover.Root> & FramedForm & { children?: ReactNode };

/** A popover with a form in it: see `useUnsavedChanges`. */
export function FormPopover({ isChanged, isSaving, Question, ...props }: FormPopoverProps) {
  // The form's three properties are taken out so that they do not reach the root with `props`.
  // What the hook returns is spread last and wins over properties of the same name from the
  // caller, which the hook gets in its argument.
  return <HeadlessPopover.Root {...props} {...useOverlayFrame({ ...props, isChanged, isSaving, Question })} />;
}

export type PopoverTriggerProps = ComponentPropsWithRef<typeof HeadlessPopover.Trigger> & {
  /** Without effect: `render` puts another element in the button's place. */
  asChild?: boolean;
};

/**
 * `asChild` is taken out here so that it does not reach the library's trigger.
 */
export function PopoverTrigger({ asChild: _, ...props }: PopoverTriggerProps) {
  return <HeadlessPopover.Trigger data-slot="popover-trigger" {...props} />;
}

/**
 * These belong to the positioner; what else a caller gives, apart from the properties named in
 * `PopoverContent`, goes to the popup.
 */
type PositionProps = Pick<
  ComponentPropsWithRef<typeof HeadlessPopover.Positioner>,
  "sideOffset" | "align" | "alignOffset" | "side" | "anchor"
>;

export type PopoverContentProps = HeadlessProps<typeof HeadlessPopover.Popup> & PositionProps & { backdrop?: boolean };

export function PopoverContent({
  sideOffset = 8,
  align,
  alignOffset,
  side,
  anchor,
  backdrop = false,
  className,
  children,
  ...props
}: PopoverContentProps) {
  // `className` goes to the scrolling inner part, so a caller's width or padding applies there and
  // the popup keeps its own surface. The question and the close button stand outside that part.
  return (
    // What is asked from here lies over the popover.
    <HeadlessPopover.Portal className="[--layer-dialog:var(--layer-popup)]">
      {backdrop && (
        <HeadlessPopover.Backdrop
          className={cn(
            "fixed inset-0 z-(--layer-popup) bg-trovela-navy/20 transition-opacity duration-(--motion-popup)",
            "data-ending-style:opacity-0 data-starting-style:opacity-0",
          )}
        />
      )}
      <HeadlessPopover.Positioner
        sideOffset={sideOffset}
        align={align}
        alignOffset={alignOffset}
        side={side}
        anchor={anchor}
        className="z-(--layer-popup)"
      >
        <HeadlessPopover.Popup data-slot="popover-content" {...props} className={popoverSurface}>
          <HeadlessPopover.Arrow data-slot="popover-arrow" className={popoverArrowPlacement}>
            <PopoverArrowGlyph />
          </HeadlessPopover.Arrow>
          {/* Scrolls where the window is too low, and leaves the arrow outside. */}
          <div className={cn("thin-scrollbar max-h-(--available-height) w-72 overflow-y-auto p-4", className)}>
            {children}
          </div>
          <FrameQuestion />
          {backdrop && <WayOut />}
        </HeadlessPopover.Popup>
      </HeadlessPopover.Positioner>
    </HeadlessPopover.Portal>
  );
}

/** For screen readers on touch screens. Only with it does the popover keep the focus from the dimmed page. */
function WayOut() {
  // `sr-only` and `tabIndex={-1}` keep the button out of sight and out of the Tab order.
  const t = useTranslations("common");
  return (
    <HeadlessPopover.Close tabIndex={-1} className="sr-only">
      {t("close")}
    </HeadlessPopover.Close>
  );
}

export const PopoverTitle = HeadlessPopover.Title;

/*
 * Styles the parts of the Base UI select and puts them together. The root holds the value and
 * whether the list is open, and the parts reach it through context, so they have to stand inside
 * it. Most callers need the trigger with its value, and the content with its items; the content
 * builds portal, positioner, popup, list and scroll arrows by itself. The smaller parts are
 * exported for lists that are composed differently.
 */
import { Select as HeadlessSelect } from "@base-ui/react/select";
import type { VariantProps } from "class-variance-authority";
import { Check, ChevronDown, ChevronUp } from "lucide-react";
import type { ComponentPropsWithRef } from "react";
import { cn, type HeadlessProps } from "#ui/foundation";
import { menuSurface } from "#ui/overlays";
import { selectTriggerVariants } from "./select-trigger";

export const Select = HeadlessSelect.Root;
export const SelectGroup = HeadlessSelect.Group;

export type SelectTriggerProps = HeadlessProps<typeof HeadlessSelect.Trigger> &
  VariantProps<typeof selectTriggerVariants> & { icon?: boolean };

/**
 * The chevron follows the children, so the trigger's layout pushes it to the far end. Setting icon
 * to false leaves room for another one.
 */
export function SelectTrigger({ size, icon = true, className, children, ...props }: SelectTriggerProps) {
  return (
    <HeadlessSelect.Trigger {...props} className={cn(selectTriggerVariants({ size }), className)}>
      {children}
      {icon && <SelectIcon />}
    </HeadlessSelect.Trigger>
  );
}

export function SelectValue({ className, ...props }: HeadlessProps<typeof HeadlessSelect.Value>) {
  return <HeadlessSelect.Value {...props} className={cn("data-placeholder:text-muted-foreground", className)} />;
}

/**
 * One element serves all triggers, which is possible because React elements do not change.
 */
const chevron = <ChevronDown aria-hidden="true" className="size-4 shrink-0 opacity-50" />;

export function SelectIcon({ className, children = chevron, ...props }: HeadlessProps<typeof HeadlessSelect.Icon>) {
  return (
    <HeadlessSelect.Icon {...props} className={cn("inline-flex", className)}>
      {children}
    </HeadlessSelect.Icon>
  );
}

/**
 * The layer belongs here and not on the popup, since this is the element that is placed over the
 * page.
 */
export function SelectPositioner({ className, ...props }: HeadlessProps<typeof HeadlessSelect.Positioner>) {
  return (
    <HeadlessSelect.Positioner {...props} className={cn("z-(--layer-popup) select-none outline-none", className)} />
  );
}

/**
 * At least as wide as the trigger. It has no padding of its own, so the scroll arrows reach its
 * edges; the list inside brings the padding.
 */
export function SelectPopup({ className, ...props }: HeadlessProps<typeof HeadlessSelect.Popup>) {
  return (
    <HeadlessSelect.Popup
      {...props}
      className={cn(menuSurface, "relative max-h-96 min-w-(--anchor-width) p-0", className)}
    />
  );
}

/**
 * This is the part that scrolls. Its height is the smaller of 24rem and the room left on the
 * screen: with 200px left, it is 200px high. The scroll padding equals the height of the scroll
 * arrows, so an item reached by keys does not stop beneath one. Change the two together.
 */
export function SelectList({ className, ...props }: HeadlessProps<typeof HeadlessSelect.List>) {
  return (
    <HeadlessSelect.List
      {...props}
      className={cn(
        "max-h-[min(24rem,var(--available-height))] scroll-py-6 overflow-y-auto overscroll-contain p-1.5",
        className,
      )}
    />
  );
}

/**
 * Opaque, because the arrows lie over the items that scroll past.
 */
const scrollArrow = "z-1 flex h-6 w-full items-center justify-center bg-white text-trovela-grey";

export function SelectScrollUpButton({ className, ...props }: HeadlessProps<typeof HeadlessSelect.ScrollUpArrow>) {
  return (
    <HeadlessSelect.ScrollUpArrow {...props} className={cn(scrollArrow, "top-0 rounded-t-lg", className)}>
      <ChevronUp aria-hidden="true" className="size-4" />
    </HeadlessSelect.ScrollUpArrow>
  );
}

export function SelectScrollDownButton({ className, ...props }: HeadlessProps<typeof HeadlessSelect.ScrollDownArrow>) {
  return (
    <HeadlessSelect.ScrollDownArrow {...props} className={cn(scrollArrow, "bottom-0 rounded-b-lg", className)}>
      <ChevronDown aria-hidden="true" className="size-4" />
    </HeadlessSelect.ScrollDownArrow>
  );
}

export type SelectContentProps = HeadlessProps<typeof HeadlessSelect.Popup> &
  Pick<ComponentPropsWithRef<typeof HeadlessSelect.Positioner>, "sideOffset" | "align"> & {
    /** "item-aligned" lays the chosen item over the trigger, "popper" opens the list beside it. */
    position?: "item-aligned" | "popper";
  };

/**
 * Offset and alignment go to the positioner; the other properties, className among them, go to the
 * popup.
 */
export function SelectContent({ sideOffset = 4, align, position, children, ...props }: SelectContentProps) {
  // The portal takes the list out of its surroundings, so a parent that clips its overflow does
  // not cut it off. Without a position, alignItemWithTrigger is not passed and the default of Base
  // UI holds; "popper" passes false.
  return (
    <HeadlessSelect.Portal>
      <SelectPositioner
        sideOffset={sideOffset}
        align={align}
        {...(position && { alignItemWithTrigger: position === "item-aligned" })}
      >
        <SelectPopup {...props}>
          <SelectScrollUpButton />
          <SelectList>{children}</SelectList>
          <SelectScrollDownButton />
        </SelectPopup>
      </SelectPositioner>
    </HeadlessSelect.Portal>
  );
}

/**
 * Not part of an item by default, where the dark background marks the choice. An item that wants a
 * tick places this among its own children.
 */
export function SelectItemIndicator({
  children = <Check aria-hidden="true" className="size-3" />,
  ...props
}: HeadlessProps<typeof HeadlessSelect.ItemIndicator>) {
  return <HeadlessSelect.ItemIndicator {...props}>{children}</HeadlessSelect.ItemIndicator>;
}

export type SelectItemProps = HeadlessProps<typeof HeadlessSelect.Item> & {
  /**
   * Ends up as a data attribute on the item and does not change what is shown.
   */
  textValue?: string;
  /** The children bring their own `SelectItemText` and more beside it. */
  asComposed?: boolean;
};

/**
 * Marks the part of an item that is its text, as opposed to icons or notes beside it.
 */
export const SelectItemText = HeadlessSelect.ItemText;

/**
 * Plain children are wrapped as the item's text. Composed ones are left as they are, since
 * wrapping them again would nest one text in another.
 */
export function SelectItem({ textValue, asComposed, className, children, ...props }: SelectItemProps) {
  return (
    <HeadlessSelect.Item
      {...props}
      data-text-value={textValue}
      className={cn(
        "flex w-full cursor-default select-none items-center rounded-lg p-2 text-base outline-none",
        "data-highlighted:not-data-selected:bg-trovela-creme data-selected:bg-trovela-navy data-selected:text-white",
        "data-disabled:pointer-events-none data-disabled:opacity-50",
        className,
      )}
    >
      {asComposed ? children : <SelectItemText>{children}</SelectItemText>}
    </HeadlessSelect.Item>
  );
}

/**
 * Names a group for assistive technology, so it has to stand inside one.
 */
export function SelectLabel({ className, ...props }: HeadlessProps<typeof HeadlessSelect.GroupLabel>) {
  return <HeadlessSelect.GroupLabel {...props} className={cn("px-2 py-1.5 font-semibold text-base", className)} />;
}

/**
 * A plain element without a role: the line is only seen. The negative margin lets it run a little
 * past the items on both sides.
 */
export function SelectSeparator({ className, ...props }: ComponentPropsWithRef<"div">) {
  return <div {...props} className={cn("-mx-1 my-1 h-px bg-muted", className)} />;
}

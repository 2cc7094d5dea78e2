/*
 * Dresses Base UI's menu in the application's look, from plain rows to check boxes, explained
 * choices and submenus. Open state, keyboard handling and selection stay with Base UI, whose parts
 * find each other through context, so rows belong in a content part and that in a menu root. The
 * content parts add portal, positioner and popup themselves, and the rows share one set of classes
 * to look alike.
 */
import { Menu } from "@base-ui/react/menu";
import { Check, ChevronRight, type LucideIcon } from "lucide-react";
import type { ComponentPropsWithRef, ReactNode } from "react";
import { cn, type HeadlessProps } from "#ui/foundation";
import { PopoverArrowGlyph, popoverArrowPlacement } from "./popover-arrow";
import { menuSurface } from "./surfaces";

export const DropdownMenu = Menu.Root;
export const DropdownMenuTrigger = Menu.Trigger;
/**
 * Wraps one `DropdownMenuSubTrigger` and its `DropdownMenuSubContent`, and itself stands in the
 * content of the parent menu.
 */
export const DropdownMenuSub = Menu.SubmenuRoot;
/**
 * Carries the chosen value for the `DropdownMenuChoiceItem` rows in it, which are radio items and
 * depend on this group.
 */
export const DropdownMenuRadioGroup = Menu.RadioGroup;
/**
 * Required around a `DropdownMenuGroupLabel`, which Base UI links to its group as the name.
 */
export const DropdownMenuGroup = Menu.Group;

/**
 * The tint follows `data-highlighted`, which Base UI sets for pointer and arrow keys alike. Icons
 * without a `size-` class become 1rem; one that has its own, like the `size-3` mark of the
 * checkbox row, keeps it.
 */
const menuRow = [
  "flex min-h-11 cursor-pointer select-none items-center gap-2 rounded-md px-3 py-2.5 font-medium text-base",
  "text-trovela-navy outline-none transition-colors data-highlighted:bg-trovela-creme",
  "data-disabled:pointer-events-none data-disabled:opacity-50 [&_svg]:shrink-0 [&_svg:not([class*='size-'])]:size-4",
];

function MenuArrow() {
  return (
    <Menu.Arrow data-slot="dropdown-menu-arrow" className={popoverArrowPlacement}>
      <PopoverArrowGlyph />
    </Menu.Arrow>
  );
}

/**
 * These settings go to the positioner, while the remaining props of a content part go to the
 * popup.
 */
type PositionProps = Pick<ComponentPropsWithRef<typeof Menu.Positioner>, "sideOffset" | "align" | "side">;

export type DropdownMenuContentProps = HeadlessProps<typeof Menu.Popup> & PositionProps;

export function DropdownMenuContent({
  sideOffset = 8,
  align,
  side,
  className,
  children,
  style,
  ...props
}: DropdownMenuContentProps) {
  // The height limit is the smaller of the window less 16px and the room Base UI measures: 684px
  // against 400px gives 400px. An object passed as `style` is merged last and can override these
  // limits. In the scroller, negative margin and padding cancel out, so the rows keep their place
  // while the area that clips them reaches 0.5rem further on each side.
  return (
    <Menu.Portal>
      <Menu.Positioner
        sideOffset={sideOffset}
        align={align}
        side={side}
        className="z-(--layer-popup) touch-manipulation outline-none"
      >
        <Menu.Popup
          {...props}
          className={cn(menuSurface, "flex flex-col", className)}
          style={{
            boxSizing: "border-box",
            maxWidth: "calc(100vw - 16px)",
            maxHeight: "min(calc(100dvh - 16px), var(--available-height))",
            WebkitTapHighlightColor: "transparent",
            ...(typeof style === "object" && style),
          }}
        >
          <MenuArrow />
          {/* A long menu scrolls in here, since scrolling on the popup itself would cut off the arrow. */}
          <div className="thin-scrollbar -m-2 min-h-0 overflow-y-auto p-2">{children}</div>
        </Menu.Popup>
      </Menu.Positioner>
    </Menu.Portal>
  );
}

export function DropdownMenuSubContent({
  sideOffset = 8,
  align,
  side,
  className,
  children,
  ...props
}: DropdownMenuContentProps) {
  // Puts the children straight into the popup, without the scroller and the size limits of the
  // main menu; a `style` passes through with the other props.
  return (
    <Menu.Portal>
      <Menu.Positioner sideOffset={sideOffset} align={align} side={side} className="z-(--layer-popup) outline-none">
        <Menu.Popup {...props} className={cn(menuSurface, className)}>
          <MenuArrow />
          {children}
        </Menu.Popup>
      </Menu.Positioner>
    </Menu.Portal>
  );
}

export function DropdownMenuSubTrigger({
  inset = false,
  className,
  children,
  ...props
}: HeadlessProps<typeof Menu.SubmenuTrigger> & { inset?: boolean }) {
  // `data-popup-open` keeps the row tinted while its submenu is open and the highlight has moved
  // on into it. `inset` indents the text by 2rem, in line with the text of checkbox rows.
  return (
    <Menu.SubmenuTrigger
      {...props}
      className={cn(
        menuRow,
        "h-11 hover:bg-trovela-creme data-popup-open:bg-trovela-creme",
        inset && "ps-8",
        className,
      )}
    >
      {children}
      <ChevronRight aria-hidden="true" className="ms-auto" />
    </Menu.SubmenuTrigger>
  );
}

/**
 * Choosing it closes the menu by Base UI's default; pass `closeOnClick={false}` for a row that
 * should leave it open.
 */
export function DropdownMenuItem({ className, ...props }: HeadlessProps<typeof Menu.Item>) {
  return <Menu.Item {...props} className={cn(menuRow, className)} />;
}

export function DropdownMenuCheckboxItem({ className, children, ...props }: HeadlessProps<typeof Menu.CheckboxItem>) {
  // The frame is drawn in both states, and only the mark inside comes and goes. It starts at
  // 0.5rem and is 1rem wide, so the 2rem of padding leaves 0.5rem before the text. Unlike a plain
  // item, this one keeps the menu open by default.
  return (
    <Menu.CheckboxItem {...props} className={cn(menuRow, "relative h-11 ps-8 pe-3 hover:bg-trovela-creme", className)}>
      <span className="absolute start-2 flex size-4 items-center justify-center rounded-sm border border-trovela-navy/20">
        <Menu.CheckboxItemIndicator>
          <Check aria-hidden="true" className="size-3 text-trovela-navy" />
        </Menu.CheckboxItemIndicator>
      </span>
      {children}
    </Menu.CheckboxItem>
  );
}

/**
 * The HTML `title` is left out of the props because the name here means visible content, not a
 * tooltip.
 */
export type DropdownMenuChoiceItemProps = Omit<HeadlessProps<typeof Menu.RadioItem>, "title" | "children"> & {
  title: ReactNode;
  description?: ReactNode;
  icon?: LucideIcon;
};

/** One of several ways to go on, with a line that explains it. */
export function DropdownMenuChoiceItem({
  title,
  description,
  icon: Icon,
  className,
  ...props
}: DropdownMenuChoiceItemProps) {
  // The span around the indicator keeps its 1rem even when the row is not chosen, so the text does
  // not wrap differently once the mark appears.
  return (
    <Menu.RadioItem {...props} className={cn(menuRow, "items-start gap-3", className)}>
      {Icon && <Icon aria-hidden="true" className="mt-1" />}
      <span className="flex min-w-0 flex-1 flex-col">
        {title}
        {description && <span className="font-normal text-sm text-trovela-grey">{description}</span>}
      </span>
      <span className="mt-1 flex size-4 shrink-0">
        <Menu.RadioItemIndicator>
          <Check aria-hidden="true" />
        </Menu.RadioItemIndicator>
      </span>
    </Menu.RadioItem>
  );
}

/**
 * A plain `div` with no link to any rows, so unlike `DropdownMenuGroupLabel` it can stand outside
 * a group.
 */
export function DropdownMenuLabel({ className, ...props }: ComponentPropsWithRef<"div">) {
  return <div {...props} className={cn("px-3 py-2.5 font-semibold text-base text-trovela-navy", className)} />;
}

export function DropdownMenuGroupLabel({ className, ...props }: HeadlessProps<typeof Menu.GroupLabel>) {
  return (
    <Menu.GroupLabel
      {...props}
      className={cn("px-2.5 pt-1 pb-1.5 text-[13px] text-muted-foreground leading-5", className)}
    />
  );
}

export function DropdownMenuSeparator({ className, ...props }: HeadlessProps<typeof Menu.Separator>) {
  return <Menu.Separator {...props} className={cn("-mx-1 my-1.5 h-px bg-trovela-navy/10", className)} />;
}

export function DropdownMenuShortcut({ className, ...props }: ComponentPropsWithRef<"span">) {
  // Fixed to left-to-right so that a key combination keeps its order on right-to-left pages; the
  // logical margin still pushes it to the row's end.
  return (
    <span
      data-slot="dropdown-menu-shortcut"
      dir="ltr"
      {...props}
      className={cn("ms-auto text-trovela-navy/60 text-xs tracking-widest", className)}
    />
  );
}

/*
 * Adapts Base UI's drawer to the application and supplies the standard frame for editors. `Drawer`
 * guards typed changes through `useOverlayFrame` and tells its content through context whether it
 * is modal, while `SideDrawerContent` draws the panel. An editor nests `DrawerPanel` in `Drawer`
 * and puts header, body and footer into its column, where only the body scrolls. Titles,
 * descriptions and close buttons need the root around them as well.
 */
import { Drawer as HeadlessDrawer } from "@base-ui/react/drawer";
import { ArrowLeft, X } from "lucide-react";
import type { ComponentProps, ComponentPropsWithRef, ReactNode } from "react";
import { useTranslations } from "#ui/environment";
import { buttonVariants, cn, type HeadlessProps } from "#ui/foundation";
import { DrawerModalContext, SideDrawerContent, type SideDrawerContentProps, usePageSide } from "./side-drawer-content";
import { type FramedForm, useOverlayFrame } from "./use-form-frame";

/** On large screens the dashboard's header stays free. */
export const DRAWER_HEADER_OFFSET_CLASS = "lg:top-(--dashboard-header-height,64px)";

/**
 * From `lg` on, the top offset and the height use the same variable and must change together: with
 * the fallback of 64px, a window of 900px gives a panel of 836px that ends exactly at the lower
 * edge.
 */
export const DRAWER_PANEL_CLASS = [
  "overflow-hidden border-0 p-0 outline-none ring-0",
  "lg:top-(--dashboard-header-height,64px) lg:h-[calc(100dvh-var(--dashboard-header-height,64px))] lg:rounded-none",
].join(" ");

type DrawerProps = ComponentProps<typeof HeadlessDrawer.Root> & FramedForm & { children?: ReactNode };

/** Stays open while a form in it saves, and asks before typed changes go: see `useUnsavedChanges`. */
export function Drawer({
  swipeDirection = "right",
  modal = true,
  isChanged,
  isSaving,
  Question,
  ...props
}: DrawerProps) {
  // Sees the caller's remaining props but neither `swipeDirection` nor `modal`, which were taken
  // out above with their defaults.
  const frame = useOverlayFrame({ ...props, isChanged, isSaving, Question });
  // Any `modal` other than false counts as modal for the content, including Base UI's
  // `trap-focus`. `frame` is spread last, so what the hook returns replaces the caller's props of
  // the same name.
  return (
    <DrawerModalContext value={modal !== false}>
      <HeadlessDrawer.Root swipeDirection={usePageSide(swipeDirection)} modal={modal} {...props} {...frame} />
    </DrawerModalContext>
  );
}

export const DrawerTrigger = HeadlessDrawer.Trigger;
export const DrawerClose = HeadlessDrawer.Close;

/** Dims the page behind an editor; detail drawers go without. */
export function DrawerBackdrop({ className, ...props }: HeadlessProps<typeof HeadlessDrawer.Backdrop>) {
  // Brings its own portal, so it can stand beside the panel, but it still has to be inside the
  // `Drawer`. Base UI sets the starting and ending attributes while opening and closing, which
  // makes the dimming fade both ways.
  return (
    <HeadlessDrawer.Portal>
      <HeadlessDrawer.Backdrop
        {...props}
        className={cn(
          "fixed inset-0 z-(--layer-backdrop) bg-black/20 transition-opacity duration-(--motion-drawer)",
          "data-ending-style:opacity-0 data-starting-style:opacity-0",
          className,
        )}
      />
    </HeadlessDrawer.Portal>
  );
}

/** The standard panel of editors: header, scrolling body and footer stack in it. */
export function DrawerPanel({ className, viewportClassName, children, ...props }: SideDrawerContentProps) {
  // `className` styles the panel and `viewportClassName` the area around it; both header offsets
  // are needed to keep the dashboard's header free. The inner column has a bounded height, which
  // is what lets `DrawerPanelBody` scroll between header and footer.
  return (
    <SideDrawerContent
      {...props}
      viewportClassName={cn(DRAWER_HEADER_OFFSET_CLASS, viewportClassName)}
      className={cn("w-full max-w-(--drawer-editor)", DRAWER_PANEL_CLASS, className)}
    >
      <div className="flex h-full min-h-0 flex-col">{children}</div>
    </SideDrawerContent>
  );
}

/** Stands in the corner of a drawer. */
export function DrawerCloseButton({ label, disabled }: { label?: string; disabled?: boolean | undefined }) {
  // The cross alone has no name to read out, so the translated word steps in when no label is
  // given. The button is placed absolutely and needs a positioned ancestor, such as
  // `DrawerPanelHeader`.
  const t = useTranslations("common");
  return (
    <DrawerClose
      aria-label={label ?? t("close")}
      disabled={disabled}
      className={cn(buttonVariants({ variant: "ghost", size: "icon" }), "absolute end-4 top-4")}
    >
      <X aria-hidden="true" className="size-5" />
    </DrawerClose>
  );
}

export type DrawerPanelHeaderProps = {
  title: ReactNode;
  description?: ReactNode;
  closeLabel: string;
  /**
   * Disables the back button too, so that both of the header's ways out are shut together.
   */
  closeDisabled?: boolean;
  onBack?: (() => void) | undefined;
  /**
   * Shown only together with `onBack`; without that callback there is no back button to carry it.
   */
  backLabel?: ReactNode;
};

export function DrawerPanelHeader({
  title,
  description,
  closeLabel,
  closeDisabled,
  onBack,
  backLabel,
}: DrawerPanelHeaderProps) {
  // `relative` anchors the close button to this header, and the wider padding at the end keeps a
  // long title from running beneath it.
  return (
    <DrawerHeader className="relative border-trovela-creme border-b p-6 pe-14">
      {onBack && (
        <button
          type="button"
          onClick={onBack}
          disabled={closeDisabled}
          className={cn(
            "mb-1 inline-flex items-center gap-1 self-start rounded-sm font-medium text-sm text-trovela-navy/70",
            "outline-none hover:text-trovela-navy focus-visible:ring-2 focus-visible:ring-trovela-blue disabled:opacity-50",
          )}
        >
          <ArrowLeft aria-hidden="true" className="size-4" />
          {backLabel}
        </button>
      )}
      <DrawerTitle className="text-trovela-navy text-xl">{title}</DrawerTitle>
      {description && <DrawerDescription>{description}</DrawerDescription>}
      <DrawerCloseButton label={closeLabel} disabled={closeDisabled} />
    </DrawerHeader>
  );
}

/**
 * Takes the height that header and footer leave over. Without `min-h-0` a flex item may refuse to
 * shrink below its content, and a long form could push the footer out of the panel.
 */
export function DrawerPanelBody({ className, ...props }: ComponentPropsWithRef<"div">) {
  return <div {...props} className={cn("thin-scrollbar min-h-0 flex-1 overflow-y-auto px-6 py-5", className)} />;
}

export function DrawerPanelFooter({ className, ...props }: ComponentPropsWithRef<"div">) {
  // The bottom padding is at least 1.5rem and grows with the safe-area inset: 34px of inset gives
  // 34px instead of 24px.
  return (
    <div
      data-page-foot=""
      {...props}
      className={cn(
        "flex flex-col gap-3 border-trovela-creme border-t px-6 pt-6 sm:flex-row sm:flex-wrap sm:justify-start",
        "pb-[max(1.5rem,env(safe-area-inset-bottom))]",
        className,
      )}
    />
  );
}

export function DrawerHeader({ className, ...props }: ComponentPropsWithRef<"div">) {
  return <div {...props} className={cn("flex flex-col gap-1.5 text-start", className)} />;
}

/**
 * Has neither border nor padding, unlike `DrawerPanelFooter`, and reverses its column on narrow
 * screens, so the last child comes out on top there.
 */
export function DrawerFooter({ className, ...props }: ComponentPropsWithRef<"div">) {
  return <div {...props} className={cn("flex flex-col-reverse sm:flex-row sm:justify-end sm:gap-2", className)} />;
}

/**
 * Base UI takes the drawer's accessible name from this part, so content that replaces a whole
 * panel needs one of its own.
 */
export function DrawerTitle({ className, ...props }: HeadlessProps<typeof HeadlessDrawer.Title>) {
  return (
    <HeadlessDrawer.Title {...props} className={cn("font-semibold text-lg leading-none tracking-tight", className)} />
  );
}

export function DrawerDescription({ className, ...props }: HeadlessProps<typeof HeadlessDrawer.Description>) {
  return <HeadlessDrawer.Description {...props} className={cn("text-sm text-trovela-navy/70", className)} />;
}

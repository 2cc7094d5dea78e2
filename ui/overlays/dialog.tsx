/*
 * Builds modal dialogs from Base UI parts and adds the shared surface, focus handling and a guard
 * for forms. `Dialog` passes the form's flags to `useOverlayFrame` and spreads the result over the
 * root; `DialogContent` then nests backdrop, viewport and popup in a portal and puts
 * `FrameQuestion` into the popup. The other parts must stand inside a `Dialog`, because Base UI
 * shares the open state through context.
 */
import { Dialog as HeadlessDialog } from "@base-ui/react/dialog";
import { X } from "lucide-react";
import type { ComponentProps, ComponentPropsWithRef, ReactNode } from "react";
import { useTranslations } from "#ui/environment";
import { cn, type HeadlessProps } from "#ui/foundation";
import { dialogSurface, dialogViewport, overlaySurface } from "./surfaces";
import { type FramedForm, FrameQuestion, useOverlayFrame } from "./use-form-frame";
import { useReturnFocus } from "./use-return-focus";

type DialogProps = ComponentProps<typeof HeadlessDialog.Root> & FramedForm & { children?: ReactNode };

/** Stays open while a form in it saves, and asks before typed changes go: see `useUnsavedChanges`. */
export function Dialog({ isChanged, isSaving, Question, ...props }: DialogProps) {
  // The form's flags are taken out of `props`, so the Base UI root does not receive them. The
  // hook's result is spread last and therefore replaces props of the same name from the caller.
  return <HeadlessDialog.Root {...props} {...useOverlayFrame({ ...props, isChanged, isSaving, Question })} />;
}

export const DialogTrigger = HeadlessDialog.Trigger;
export const DialogClose = HeadlessDialog.Close;

/**
 * `forceRender` precedes the spread, so a caller can still switch it off for one dialog.
 */
function DialogOverlay({ className, ...props }: HeadlessProps<typeof HeadlessDialog.Backdrop>) {
  // A dialog that a drawer opens counts as nested and would get no backdrop.
  return <HeadlessDialog.Backdrop forceRender {...props} className={cn(overlaySurface, className)} />;
}

/**
 * Closes through Base UI's own part, so a press reaches the root's `onOpenChange` like other ways
 * of closing. The invisible area adds 12px on each side of the 16px cross, which makes 40px to
 * hit.
 */
function DialogCloseButton() {
  const t = useTranslations("common");
  return (
    <HeadlessDialog.Close
      className={cn(
        "absolute end-4 top-4 rounded-sm opacity-70 outline-none transition-opacity hover:opacity-100",
        // A finger or a hasty mouse needs more room than the cross takes.
        "after:absolute after:-inset-3 after:content-['']",
        "focus:ring-2 focus:ring-ring focus:ring-offset-2 focus:ring-offset-background disabled:pointer-events-none",
      )}
    >
      <X aria-hidden="true" className="size-4" />
      <span className="sr-only">{t("close")}</span>
    </HeadlessDialog.Close>
  );
}

export type DialogContentProps = HeadlessProps<typeof HeadlessDialog.Popup> & {
  overlayClassName?: string;
  /**
   * Goes on the portal's container, which holds both the backdrop and the viewport.
   */
  portalClassName?: string;
  showCloseButton?: boolean;
};

export function DialogContent({
  className,
  children,
  overlayClassName,
  portalClassName,
  showCloseButton = true,
  ...props
}: DialogContentProps) {
  // Spread before the caller's props, so a dialog can override what this hook returns. The popup
  // itself scrolls, header and footer included, once it reaches the window's height less 2rem:
  // 768px in a window of 800px.
  const returnFocus = useReturnFocus();
  return (
    <HeadlessDialog.Portal className={portalClassName}>
      <DialogOverlay className={overlayClassName} />
      <HeadlessDialog.Viewport className={dialogViewport}>
        <HeadlessDialog.Popup
          aria-modal="true"
          {...returnFocus}
          {...props}
          className={cn(dialogSurface, "flex max-h-[calc(100dvh-2rem)] flex-col gap-4 overflow-y-auto", className)}
        >
          {children}
          {showCloseButton && <DialogCloseButton />}
          <FrameQuestion />
        </HeadlessDialog.Popup>
      </HeadlessDialog.Viewport>
    </HeadlessDialog.Portal>
  );
}

export function DialogHeader({ className, ...props }: ComponentPropsWithRef<"div">) {
  return <div {...props} className={cn("flex flex-col gap-1.5 text-center sm:text-start", className)} />;
}

/**
 * On narrow screens the column is reversed, so the button written last appears on top; from `sm`
 * on the buttons form a row at the end side in their written order.
 */
export function DialogFooter({ className, ...props }: ComponentPropsWithRef<"div">) {
  return (
    <div
      data-page-foot=""
      {...props}
      className={cn("flex flex-col-reverse gap-2 sm:flex-row sm:justify-end sm:gap-2", className)}
    />
  );
}

/**
 * Base UI names the popup after this part; a plain heading in its place would leave the dialog
 * without that name.
 */
export function DialogTitle({ className, ...props }: HeadlessProps<typeof HeadlessDialog.Title>) {
  return (
    <HeadlessDialog.Title {...props} className={cn("font-semibold text-lg leading-none tracking-tight", className)} />
  );
}

/**
 * Linked to the popup as its description by Base UI, in the same way as the title is linked as its
 * name.
 */
export function DialogDescription({ className, ...props }: HeadlessProps<typeof HeadlessDialog.Description>) {
  return <HeadlessDialog.Description {...props} className={cn("text-muted-foreground text-sm", className)} />;
}

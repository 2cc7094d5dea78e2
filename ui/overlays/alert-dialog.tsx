/*
 * Wraps the headless alert dialog's parts in the app's styling and ties them to the shared form
 * frame. The root takes its final props from `useOverlayFrame`, and the content places
 * `FrameQuestion` inside the popup. Content brings its own portal, backdrop and viewport, so
 * callers nest just header, text and footer in it. In the styled parts the caller's `className`
 * comes last in `cn`.
 */
import { AlertDialog as HeadlessAlertDialog } from "@base-ui/react/alert-dialog";
import type { ComponentProps, ComponentPropsWithRef, ReactNode } from "react";
import { buttonVariants, cn, type HeadlessProps } from "#ui/foundation";
import { dialogSurface, dialogViewport, overlaySurface } from "./surfaces";
import { type FramedForm, FrameQuestion, useOverlayFrame } from "./use-form-frame";
import { useReturnFocus } from "./use-return-focus";

type AlertDialogProps = ComponentProps<typeof HeadlessAlertDialog.Root> & FramedForm & { children?: ReactNode };

/** Asks for one decision before anything goes on. */
export function AlertDialog({ isChanged, isSaving, Question, ...props }: AlertDialogProps) {
  // The frame's props are spread last, so where it returns a prop of the same name it wins over
  // the caller's. `isChanged`, `isSaving` and `Question` are taken out first because they are
  // meant for the frame and not for the headless root.
  return <HeadlessAlertDialog.Root {...props} {...useOverlayFrame({ ...props, isChanged, isSaving, Question })} />;
}

export const AlertDialogTrigger = HeadlessAlertDialog.Trigger;

function AlertDialogOverlay({ className, ...props }: HeadlessProps<typeof HeadlessAlertDialog.Backdrop>) {
  // Base UI leaves out the backdrop of a nested dialog by default; `forceRender` draws it there
  // too.
  return <HeadlessAlertDialog.Backdrop forceRender {...props} className={cn(overlaySurface, className)} />;
}

export function AlertDialogContent({ className, children, ...props }: HeadlessProps<typeof HeadlessAlertDialog.Popup>) {
  // Spread onto the popup before the caller's props, so a caller can still replace the focus
  // handling for a single dialog.
  const returnFocus = useReturnFocus();
  return (
    <HeadlessAlertDialog.Portal>
      <AlertDialogOverlay />
      <HeadlessAlertDialog.Viewport className={dialogViewport}>
        <HeadlessAlertDialog.Popup
          aria-modal="true"
          {...returnFocus}
          {...props}
          className={cn(dialogSurface, "grid gap-4", className)}
        >
          {children}
          <FrameQuestion />
        </HeadlessAlertDialog.Popup>
      </HeadlessAlertDialog.Viewport>
    </HeadlessAlertDialog.Portal>
  );
}

export function AlertDialogHeader({ className, ...props }: ComponentPropsWithRef<"div">) {
  return <div {...props} className={cn("flex flex-col gap-2 text-center sm:text-start", className)} />;
}

export function AlertDialogFooter({ className, ...props }: ComponentPropsWithRef<"div">) {
  // On narrow screens the buttons stack in reverse, so the last one in the markup, usually the
  // confirming one, stands on top. From `sm` on they form a row in markup order.
  return (
    <div {...props} className={cn("flex flex-col-reverse gap-2 sm:flex-row sm:flex-wrap sm:justify-end", className)} />
  );
}

export function AlertDialogTitle({ className, ...props }: HeadlessProps<typeof HeadlessAlertDialog.Title>) {
  return <HeadlessAlertDialog.Title {...props} className={cn("font-semibold text-lg", className)} />;
}

export function AlertDialogDescription({ className, ...props }: HeadlessProps<typeof HeadlessAlertDialog.Description>) {
  return <HeadlessAlertDialog.Description {...props} className={cn("text-muted-foreground text-sm", className)} />;
}

/**
 * Built on the headless close part, so pressing it also closes the dialog; the work itself comes
 * from the caller's `onClick`.
 */
export function AlertDialogAction({ className, ...props }: HeadlessProps<typeof HeadlessAlertDialog.Close>) {
  return <HeadlessAlertDialog.Close {...props} className={cn(buttonVariants(), className)} />;
}

/**
 * Behaves like `AlertDialogAction` and differs in its outline look alone.
 */
export function AlertDialogCancel({ className, ...props }: HeadlessProps<typeof HeadlessAlertDialog.Close>) {
  return <HeadlessAlertDialog.Close {...props} className={cn(buttonVariants({ variant: "outline" }), className)} />;
}

/*
 * Holds the frame and the small parts that dialogs about consignment notes share: footer, submit
 * button, failure text and copy button. The caller owns the state. It mounts the frame to open it
 * and passes busy to frame, footer and submit button alike, so that they lock together while a
 * request runs. Failures arrive as raw errors and are sorted into translated texts here.
 */
import { Check, Copy } from "lucide-react";
import { type ComponentProps, type ReactNode, useState } from "react";
import { useDashboardPlatform } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { Button, cn, Spinner } from "#ui/foundation";
import { Dialog, DialogClose, DialogContent, DialogFooter, DialogHeader, DialogTitle } from "#ui/overlays";
import { classifyConsignmentError } from "../rules/failures";

/** Keeps what a note says out of recordings of the screen. */
export const PRIVATE = { "data-dd-privacy": "mask", "data-ph-no-capture": "" } as const;

type ConsignmentDialogProps = Pick<ComponentProps<typeof DialogContent>, "initialFocus"> & {
  /**
   * Also the dialog's heading, so it has to be translated already.
   */
  title: string;
  /** Something is under way that must not be left. */
  busy?: boolean;
  /** Something has been typed that is not stored. */
  isChanged?: boolean;
  wide?: boolean;
  /**
   * Asks the owner to stop rendering the dialog; nothing here closes it.
   */
  onClose: () => void;
  children: ReactNode;
};

/** A dialog about a consignment note; it is open as long as it is there. */
export function ConsignmentDialog({
  title,
  busy = false,
  isChanged = false,
  wide = false,
  onClose,
  children,
  ...focus
}: ConsignmentDialogProps) {
  // The dialog is held open by a constant, so a request to close does no more than call onClose. A
  // request to open (next is true) is ignored. While busy, the close button is gone as well.
  return (
    <Dialog open onOpenChange={(next) => next || onClose()} isChanged={isChanged} isSaving={busy}>
      <DialogContent
        {...PRIVATE}
        {...focus}
        showCloseButton={!busy}
        className={cn(
          "max-h-[92dvh] scroll-pb-28 [--st-border-radius:8px] [--st-font-size:14px]",
          wide ? "max-w-3xl" : "max-w-lg",
        )}
      >
        <DialogHeader>
          <DialogTitle>{title}</DialogTitle>
        </DialogHeader>
        {children}
      </DialogContent>
    </Dialog>
  );
}

type FooterProps = { busy: boolean; children: ReactNode };

export function ConsignmentDialogFooter({ busy, children }: FooterProps) {
  const t = useTranslations("consignments");
  return (
    <DialogFooter>
      <DialogClose render={<Button variant="ghost" size="sm" className="px-4" disabled={busy} />}>
        {t("cancel")}
      </DialogClose>
      {children}
    </DialogFooter>
  );
}

type SubmitButtonProps = ComponentProps<typeof Button> & { busy: boolean };

/**
 * The disabled attribute comes after the spread props on purpose: a caller can disable the button
 * for its own reasons, but cannot enable it while busy. The type stands before them, so a caller
 * may replace "submit".
 */
export const ConsignmentSubmitButton = ({ busy, className, children, ...props }: SubmitButtonProps) => (
  <Button type="submit" size="sm" {...props} disabled={busy || props.disabled} className={cn("px-4", className)}>
    {busy && <Spinner className="size-4" />}
    {children}
  </Button>
);

/** Why an action did not work; nothing while there is nothing to say. */
export function ConsignmentFailure({ error }: { error: unknown }) {
  // Called before the early return, because a hook may not be skipped on renders without an error.
  const t = useTranslations("consignments.errors");
  if (!error) return null;
  return (
    <p role="alert" className="text-destructive text-sm">
      {t(classifyConsignmentError(error))}
    </p>
  );
}

type CopyButtonProps = { value: string; label: string; className?: string };

export function ConsignmentCopyButton({ value, label, className }: CopyButtonProps) {
  const t = useTranslations("consignments");
  const { clipboard } = useDashboardPlatform();
  // Turns true only once the clipboard has accepted the text, and back to false if a later attempt
  // is refused. No timer resets it, so "copied" stays until then or until the button is unmounted.
  const [isCopied, setCopied] = useState(false);
  const Icon = isCopied ? Check : Copy;
  return (
    <Button
      variant="outline"
      size="chat"
      className={cn("self-start", className)}
      onClick={() =>
        clipboard.writeText(value).then(
          () => setCopied(true),
          () => setCopied(false),
        )
      }
    >
      <Icon aria-hidden="true" />
      <span aria-live="polite">{isCopied ? t("copied") : label}</span>
    </Button>
  );
}

/*
 * Asks for a yes before a subscription step, and leaves the open state, the request and its
 * outcome to the parent.
 */
import { useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import {
  AlertDialog,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from "#ui/overlays";

type SubscriptionDialogProps = {
  isOpen: boolean;
  title: string;
  text: string;
  confirmLabel: string;
  isPending: boolean;
  onConfirm: () => void;
  onClose: () => void;
};

/** Stays open until the platform has agreed. */
export function SubscriptionDialog({ isOpen, title, text, confirmLabel, isPending, ...on }: SubscriptionDialogProps) {
  const t = useTranslations("common");
  // Only the parent closes the dialog, through isOpen: a wish to close is passed on to onClose,
  // and dropped while isPending, so Escape can't hide a running request. Confirming uses a plain
  // Button, which calls onConfirm and closes nothing by itself, so the dialog can stay up with a
  // spinner until the parent is done.
  return (
    <AlertDialog open={isOpen} onOpenChange={(open) => !open && !isPending && on.onClose()}>
      <AlertDialogContent>
        <AlertDialogHeader>
          <AlertDialogTitle>{title}</AlertDialogTitle>
          <AlertDialogDescription>{text}</AlertDialogDescription>
        </AlertDialogHeader>
        <AlertDialogFooter>
          <AlertDialogCancel disabled={isPending}>{t("cancel")}</AlertDialogCancel>
          <Button size="sm" disabled={isPending} onClick={on.onConfirm}>
            {isPending && <Spinner className="size-4" />}
            {confirmLabel}
          </Button>
        </AlertDialogFooter>
      </AlertDialogContent>
    </AlertDialog>
  );
}

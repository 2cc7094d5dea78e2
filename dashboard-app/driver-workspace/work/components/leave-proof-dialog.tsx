/*
 * Asks the driver to confirm before he leaves proof behind. The usual roles are swapped: leaving
 * sits in the cancel slot and calls onLeave, while staying is the main action and has no handler
 * of its own.
 */
import { useTranslations } from "#ui/environment";
import {
  AlertDialog,
  AlertDialogAction,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from "#ui/overlays";

/**
 * Only onLeave means that the driver wants to go. onOpenChange tells that the dialog opens or
 * closes and must not be taken for his answer.
 */
type LeaveProofDialogProps = { open: boolean; onOpenChange: (open: boolean) => void; onLeave: () => void };

/** Asks before photos and signatures go that the driver may not get a second time. */
export function LeaveProofDialog({ open, onOpenChange, onLeave }: LeaveProofDialogProps) {
  const t = useTranslations("fleetDriver.execution.leaveProof");
  return (
    <AlertDialog open={open} onOpenChange={onOpenChange}>
      <AlertDialogContent>
        <AlertDialogHeader>
          <AlertDialogTitle>{t("title")}</AlertDialogTitle>
          <AlertDialogDescription>{t("text")}</AlertDialogDescription>
        </AlertDialogHeader>
        <AlertDialogFooter>
          <AlertDialogCancel onClick={onLeave}>{t("leave")}</AlertDialogCancel>
          <AlertDialogAction>{t("stay")}</AlertDialogAction>
        </AlertDialogFooter>
      </AlertDialogContent>
    </AlertDialog>
  );
}

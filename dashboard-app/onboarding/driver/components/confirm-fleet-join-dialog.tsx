import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import {
  AlertDialog,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from "#ui/overlays";

type ConfirmFleetJoinDialogProps = {
  /** What is asked; null while the dialog is closed. */
  question: "declineConfirm" | "driveIndependentlyConfirm" | null;
  onConfirm: () => void;
  onCancel: () => void;
};

/** Asks before a driver lets a fleet, or all of them, go. */
export function ConfirmFleetJoinDialog({ question, onConfirm, onCancel }: ConfirmFleetJoinDialogProps) {
  const t = useTranslations("driverOnboarding.fleetJoin");
  if (!question) return null;
  return (
    <AlertDialog open onOpenChange={(isOpen) => isOpen || onCancel()}>
      <AlertDialogContent>
        <AlertDialogHeader>
          <AlertDialogTitle>{t(`${question}.title`)}</AlertDialogTitle>
          <AlertDialogDescription>{t(`${question}.message`)}</AlertDialogDescription>
        </AlertDialogHeader>
        <AlertDialogFooter>
          <Button variant="outline" size="sm" onClick={onCancel}>
            {t(`${question}.cancel`)}
          </Button>
          <Button size="sm" onClick={onConfirm}>
            {t(`${question}.confirm`)}
          </Button>
        </AlertDialogFooter>
      </AlertDialogContent>
    </AlertDialog>
  );
}

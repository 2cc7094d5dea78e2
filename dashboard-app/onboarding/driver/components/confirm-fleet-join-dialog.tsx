import { useTranslations } from "#ui/environment";
import { ConfirmDialog } from "#ui/overlays";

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
    <ConfirmDialog
      open
      title={t(`${question}.title`)}
      description={t(`${question}.message`)}
      cancelLabel={t(`${question}.cancel`)}
      confirmLabel={t(`${question}.confirm`)}
      onConfirm={onConfirm}
      onClose={onCancel}
    />
  );
}

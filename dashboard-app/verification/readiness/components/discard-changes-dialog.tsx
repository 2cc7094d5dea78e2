/*
 * Puts the question about unsaved input into the shared confirm dialog: confirming throws the
 * input away, while closing the dialog counts as the wish to keep editing.
 */
import { useTranslations } from "#ui/environment";
import { ConfirmDialog, type LeaveQuestionProps } from "#ui/overlays";

/** Asks before typed details are thrown away. */
export function DiscardChangesDialog({ open, onKeepEditing, onDiscard }: LeaveQuestionProps) {
  const t = useTranslations("fleetMarketplaceReadiness.form");
  return (
    <ConfirmDialog
      open={open}
      title={t("discardTitle")}
      description={t("discardBody")}
      cancelLabel={t("keepEditing")}
      confirmLabel={t("discard")}
      onConfirm={onDiscard}
      onClose={onKeepEditing}
    />
  );
}

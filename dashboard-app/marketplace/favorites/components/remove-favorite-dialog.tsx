import { useTranslations } from "#ui/environment";
import { ConfirmDialog } from "#ui/overlays";

type RemoveFavoriteDialogProps = {
  /** The favourite that is about to go; without one the dialog is closed. */
  name: string | undefined;
  isRemoving: boolean;
  onRemove: () => void;
  onClose: () => void;
};

/** Asks before a favourite goes with whom the customer is connected. */
export function RemoveFavoriteDialog({ name = "", isRemoving, onRemove, onClose }: RemoveFavoriteDialogProps) {
  const t = useTranslations("favoriteProviders");
  return (
    <ConfirmDialog
      open={name !== ""}
      title={t("removeTitle", { name })}
      description={t("disconnectNotice")}
      cancelLabel={t("cancel")}
      confirmLabel={t(isRemoving ? "removing" : "remove")}
      isDestructive
      isPending={isRemoving}
      onConfirm={onRemove}
      onClose={onClose}
    />
  );
}

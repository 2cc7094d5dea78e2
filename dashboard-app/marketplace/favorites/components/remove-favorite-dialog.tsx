import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import {
  AlertDialog,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from "#ui/overlays";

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
    <AlertDialog open={name !== ""} onOpenChange={(open) => !open && onClose()}>
      <AlertDialogContent>
        <AlertDialogHeader>
          <AlertDialogTitle>{t("removeTitle", { name })}</AlertDialogTitle>
          <AlertDialogDescription>{t("disconnectNotice")}</AlertDialogDescription>
        </AlertDialogHeader>
        <AlertDialogFooter>
          <AlertDialogCancel disabled={isRemoving}>{t("cancel")}</AlertDialogCancel>
          <Button variant="destructive" disabled={isRemoving} onClick={onRemove}>
            {t(isRemoving ? "removing" : "remove")}
          </Button>
        </AlertDialogFooter>
      </AlertDialogContent>
    </AlertDialog>
  );
}

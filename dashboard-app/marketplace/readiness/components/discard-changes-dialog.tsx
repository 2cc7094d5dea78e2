/*
 * Renders a controlled question with two ways out, one callback that keeps the typed details and
 * one that gives them up. The open flag belongs to the parent, so the dialog goes away only when
 * the parent reacts to a callback.
 */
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

type DiscardChangesDialogProps = { open: boolean; onKeepEditing: () => void; onDiscard: () => void };

/** Asks before typed details are thrown away. */
export function DiscardChangesDialog({ open, onKeepEditing, onDiscard }: DiscardChangesDialogProps) {
  const t = useTranslations("fleetMarketplaceReadiness.form");
  // A closing that the dialog itself reports counts as keeping: false runs onKeepEditing, while
  // true is ignored. onDiscard runs from its own button alone.
  return (
    <AlertDialog open={open} onOpenChange={(isOpen) => isOpen || onKeepEditing()}>
      <AlertDialogContent>
        <AlertDialogHeader>
          <AlertDialogTitle>{t("discardTitle")}</AlertDialogTitle>
          <AlertDialogDescription>{t("discardBody")}</AlertDialogDescription>
        </AlertDialogHeader>
        <AlertDialogFooter>
          <Button variant="outline" size="sm" onClick={onKeepEditing}>
            {t("keepEditing")}
          </Button>
          <Button size="sm" onClick={onDiscard}>
            {t("discard")}
          </Button>
        </AlertDialogFooter>
      </AlertDialogContent>
    </AlertDialog>
  );
}
